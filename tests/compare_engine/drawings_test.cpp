// Which entities of two drawings belong together, and what counts as a difference of blocks.

#include "core/compare/engine/kinds_p.h"
#include "kit/base/stream.h"
#include "kit/db/xdata.h"
#include "kit/gi/vectorizer_override.h"
#include "tests/compare_engine/drawing_pair.h"
#include "tests/support/paths.h"

#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

namespace {

// Leaves the layer unset, because it belongs to a drawing; insertWithAttributes() fills it in.
AttributeData attribute(const char* tag, const char* text) {
    AttributeData data;
    data.tag = tag;
    data.text = text;
    return data;
}

/// A reference with these attributes.
void insertWithAttributes(OdDbDatabase& drawing, OdDbObjectId block, std::vector<AttributeData> attributes) {
    // The reference comes first because it is passed as the owner of each attribute. Its own list
    // of attributes is then extended by hand, in the order given.
    const OdDbObjectId reference = insert(drawing, block);
    for (AttributeData& data : attributes) {
        data.layer = drawing.header().layerZero;
        const OdDbObjectId id = drawing.addObject(std::move(data), reference);
        drawing.edit<BlockReferenceData>(reference)->attributes.push_back(id);
    }
}

// Answers yes whenever it is asked, so a comparison that uses it is cancelled at its first
// question.
class CancelledMeter : public OdDbHostAppProgressMeter {
    bool isCancelled() override { return true; }
};

} // namespace

using Drawings = DrawingPairTest;

// Both drawings take the same number of objects in the same order, so the n-th entity has the same
// handle in each. The expected words follow that order, and the first line, being equal, has none.
TEST_F(Drawings, AreListedInTheOrderOfTheirHandles) {
    for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
        append(*drawing, lineFrom({0, 0, 0}, {10, 0, 0}));
        append(*drawing, RegionData());
        // The third handle is a line in one drawing and a circle in the other. Entities of
        // different types are not one modified entity but a deleted and an added one.
        if (drawing == old.get())
            append(*drawing, lineFrom({50, 0, 0}, {60, 0, 0}));
        else
            append(*drawing, CircleData());
        // The fourth line keeps its handle and ends 5 higher in the revised drawing, which makes
        // it the "modified" of the list.
        append(*drawing, lineFrom({0, 99, 0}, {10, 99, drawing == old.get() ? 0.0 : 5.0}));
    }
    append(*revised, CircleData());
    EXPECT_EQ(differences(), "unsupported deleted added modified added");

    // With lines switched off, each pair of lines is listed as "not selected", even the first,
    // which is equal and was left out before. The line at the third handle turns from "deleted" to
    // "not selected", while its circle stays "added".
    options.set("CmpLn", false);
    EXPECT_EQ(differences(), "not selected unsupported not selected added not selected added");
}

// The old line at 0 has the handle of the new line at 500, while its exact copy has another
// handle. The equal copy must win over the equal handle, so that the line at 500 is the one added
// and nothing is modified.
TEST_F(Drawings, MatchWhatWasMovedAndCopiedBack) {
    const OdDbObjectId moved = append(*old, lineFrom({0, 0, 0}, {10, 0, 0}));
    const OdDbObjectId namesake = append(*revised, lineFrom({500, 0, 0}, {510, 0, 0}));
    append(*revised, lineFrom({0, 0, 0}, {10, 0, 0}));
    // The case rests on this clash of handles; without it the test would say nothing about which
    // match goes first.
    ASSERT_EQ(moved.handle(), namesake.handle());
    const WfDiffResult result = compare();
    ASSERT_EQ(result.modelSpace.items().size(), 1u);
    EXPECT_EQ(result.modelSpace.items()[0].kind, WfDiffKind::Added);
    EXPECT_EQ(result.modelSpace.items()[0].second, namesake);
    EXPECT_TRUE(result.modelSpace.items()[0].first.isNull());
}

TEST_F(Drawings, LeaveNeighboursToTheirOwnPartners) {
    // All of these lie within the tolerance of each other, and are moved a little.
    revised = makeRenumberedDrawing();
    // Each line starts 0.01 from its own partner but only about 0.022 from the next one's, and at
    // most about 0.081 from the farthest. If two old lines claimed the same new one, the leftovers
    // would appear as deleted and added.
    for (int i = 0; i < 5; ++i) {
        append(*old, lineFrom({i * 0.02, 0, 0}, {10, 0, 0}));
        append(*revised, lineFrom({i * 0.02, 0.01, 0}, {10, 0, 0}));
    }
    EXPECT_EQ(differences(), "");
}

TEST_F(Drawings, ShowHiddenEntitiesAsAbsentWhenAsked) {
    // The two texts are the expected differences: "compared" with the option HidenEntity on,
    // "absent" with it off.
    struct Case {
        const char* layer;
        bool isOldHidden, isNewHidden;
        const char *compared, *absent;
    };
    // An entity hidden on one side is taken as lacking there: hidden in the old drawing gives
    // "added", hidden in the new one gives "deleted". Hidden on both sides it is listed as
    // "hidden".
    const Case cases[] = {{"A", true, false, "", "added"},
                          {"A", false, true, "", "deleted"},
                          {"A", true, true, "", "hidden"},
                          {"0", false, true, "", "deleted"}};
    for (const Case& sample : cases) {
        // Fresh drawings for each case keep the layers and references of the case before out of
        // the result.
        old = makeDrawing();
        revised = makeDrawing();
        for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
            OdDbObjectId layer = drawing->header().layerZero;
            // Layer "0" is already in a new drawing and is taken from the header; another layer
            // has to be added first.
            if (strcmp(sample.layer, "0") != 0) {
                LayerData record;
                record.name = sample.layer;
                layer = drawing->addSymbol(std::move(record));
            }
            drawing->edit<LayerData>(layer)->off = drawing == old.get() ? sample.isOldHidden : sample.isNewHidden;
            // On layer "0" the layer of the reference decides.
            const OdDbObjectId block = addBlock(*drawing, "B");
            append(*drawing, CircleData(), block);
            drawing->edit<BlockReferenceData>(insert(*drawing, block))->layer = layer;
        }
        options.set("HidenEntity", true);
        // The two sides differ only in whether the layer is off, and with hidden entities compared
        // like others that is no difference.
        EXPECT_EQ(differences(), sample.compared) << sample.layer;
        options.set("HidenEntity", false);
        EXPECT_EQ(differences(), sample.absent) << sample.layer << sample.isOldHidden << sample.isNewHidden;
    }
}

TEST_F(Drawings, TellBlocksByTheirContents) {
    // The first reference goes from block A to block B; the second stays, and so do both blocks.
    for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
        const OdDbObjectId a = addBlock(*drawing, "*U1"), b = addBlock(*drawing, "*U2");
        append(*drawing, CircleData(), a);
        append(*drawing, lineFrom({0, 0, 0}, {10, 0, 0}), b);
        // This reference has the same handle and position on both sides, so only what its block
        // holds, a circle or a line, can tell the two apart.
        insert(*drawing, drawing == old.get() ? a : b);
        insert(*drawing, a, {100, 0, 0});
        insert(*drawing, b, {200, 0, 0});
    }
    EXPECT_EQ(differences(), "modified");
}

TEST_F(Drawings, DontCareForTheNumbersOfAnonymousBlocks) {
    revised = makeRenumberedDrawing();
    for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
        // The blocks differ in number and in handle, so neither can serve to pair them; what they
        // hold has to.
        const OdDbObjectId block = addBlock(*drawing, drawing == old.get() ? "*U12" : "*U15");
        append(*drawing, CircleData(), block);
        // Two identical texts lie in the block, so equal members have to pair off one to one for
        // the result to stay empty.
        append(*drawing, TextData(), block);
        append(*drawing, TextData(), block);
        insert(*drawing, block);
    }
    EXPECT_EQ(differences(), "");
}

TEST_F(Drawings, SeeThroughHandlesThatCoincideByChance) {
    // The new file has the same two lines in another order, and a little rounded.
    for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
        const OdDbObjectId block = addBlock(*drawing, "B");
        // The old block has its lines at 0 and 50, the new one at 50 + 1e-9 and 1e-9. Equal
        // handles thus join lines that lie 50 apart, and the right partners are equal only within
        // a tolerance, not bit by bit.
        const double first = drawing == old.get() ? 0 : 50 + 1e-9, second = drawing == old.get() ? 50 : 1e-9;
        append(*drawing, lineFrom({first, 0, 0}, {first + 10, 0, 0}), block);
        append(*drawing, lineFrom({second, 0, 0}, {second + 10, 0, 0}), block);
        insert(*drawing, block);
    }
    EXPECT_EQ(differences(), "");
}

TEST_F(Drawings, SeeTheBasePointOfABlock) {
    for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
        const OdDbObjectId block = addBlock(*drawing, "B");
        append(*drawing, CircleData(), block);
        // The circle and the insertion point are alike in both drawings, but a base point of 5
        // shifts everything the reference draws by -5 in X.
        drawing->edit<BlockRecordData>(block)->basePoint.x = drawing == old.get() ? 0 : 5;
        insert(*drawing, block);
    }
    EXPECT_EQ(differences(), "modified");
}

TEST_F(Drawings, HoldAttributesOfOneNameAgainstEachOther) {
    // The block defines the tag N twice and LOOSE not at all, so a tag alone doesn't identify an
    // attribute, and an attribute may have no definition.
    const auto fill = [](OdDbDatabase& drawing, std::vector<AttributeData> attributes) {
        const OdDbObjectId block = addBlock(drawing, "B");
        AttributeDefinitionData definition;
        definition.tag = "N";
        append(drawing, definition, block);
        append(drawing, definition, block);
        insertWithAttributes(drawing, block, std::move(attributes));
    };
    // The two values of N have to be held against each other in turn, 1 with 1 and 2 with 2. A
    // search that always took the first N would find 2 against 1.
    fill(*old, {attribute("N", "1"), attribute("N", "2"), attribute("LOOSE", "3")});
    fill(*revised, {attribute("N", "1"), attribute("N", "2"), attribute("LOOSE", "3")});
    EXPECT_EQ(differences(), "");

    // The drawing is replaced because fill() adds the block anew, and a second call on the same
    // drawing would leave two references in it.
    revised = makeDrawing();
    // Only the attribute without a definition changes, from 3 to 4, and it counts all the same.
    fill(*revised, {attribute("N", "1"), attribute("N", "2"), attribute("LOOSE", "4")});
    EXPECT_EQ(differences(), "modified");
    // With attributes left out of the comparison, the references have nothing else that differs.
    options.set("CmpBlk_UserAttributes", false);
    EXPECT_EQ(differences(), "");
}

TEST_F(Drawings, SurviveRingsAndMissingBlocks) {
    for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
        const OdDbObjectId a = addBlock(*drawing, "A"), b = addBlock(*drawing, "B");
        // A holds B and B holds A, so a walk through nested blocks has to notice where it has
        // been, or it would never end.
        insert(*drawing, b, {}, a);
        insert(*drawing, a, {}, b);
        insert(*drawing, a);
        // A reference with a null block is legal input here; being alike on both sides, it gives
        // no difference.
        insert(*drawing, {});
        // The circle lies in B, while model space refers to A. The change has to be found one
        // level down, through the ring, and makes one reference "modified".
        if (drawing == revised.get())
            append(*drawing, CircleData(), b);
    }
    EXPECT_EQ(differences(), "modified");
}

TEST_F(Drawings, ColourEntitiesByWhereTheyStand) {
    // The block of the first reference changes; the second is moved and keeps its block; the third is new.
    std::vector<OdDbObjectId> parts, references;
    for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
        // Clearing at the start of each pass leaves the ids of the revised drawing, the last one
        // filled. Parts 0 and 1 then lie in block A, parts 2 and 3 in block B, and references 0
        // and 1 show A and B.
        parts.clear();
        references.clear();
        for (const char* name : {"A", "B"}) {
            const OdDbObjectId block = addBlock(*drawing, name);
            parts.push_back(append(*drawing, lineFrom({0, 0, 0}, {10, 0, 0}), block));
            parts.push_back(append(*drawing, lineFrom({0, 9, 0}, {10, 9, 0}), block));
            references.push_back(insert(*drawing, block, {0, 0, 0}));
        }
    }
    revised->edit<LineData>(parts[1])->end.x = 30;
    revised->edit<BlockReferenceData>(references[1])->position.x = 40;
    // The new reference shows block A again, so part 0 is now seen through two references, with a
    // different answer for each.
    references.push_back(insert(*revised, references[0].data<BlockReferenceData>()->block, {900, 0, 0}));

    const WfDiffResult result = compare();
    const auto kindIn = [&](size_t reference, size_t part) {
        // The path names the reference through which the part is seen. It is needed because a part
        // of a block has no single kind of its own.
        const OdGiEntityPath container{references[reference]};
        return result.kindOf({parts[part], &container});
    };
    EXPECT_EQ(kindIn(0, 0), WfDiffKind::Same);
    // Only part 1 of block A was edited, its end going from 10 to 30; part 0 beside it stays
    // "same" under the same reference.
    EXPECT_EQ(kindIn(0, 1), WfDiffKind::Modified);
    // Part 2 itself is unchanged, but its reference moved by 40, and with it the place where the
    // part is drawn.
    EXPECT_EQ(kindIn(1, 2), WfDiffKind::Modified);
    EXPECT_EQ(kindIn(2, 0), WfDiffKind::Added);
    EXPECT_EQ(result.kindOf({references[2]}), WfDiffKind::Added);
}

/// Each drawing refers to its own "plan.dwg", and that one to "detail.dwg", which refers back to it.
TEST_F(Drawings, DifferByWhatTheirExternalReferencesHold) {
    // Fields left out of a case keep these defaults. So {30} is a plan whose line ends at 30, with
    // the detail at 10, no shifted base and the file present, and "modified" is expected.
    const struct {
        double planEnd = 10, detailEnd = 10, insertionBase = 0;
        bool isMissing = false;
        const char* differences = "modified";
    } cases[] = {{10, 10, 0, false, ""}, {30}, {10, 30}, {10, 10, 5}, {10, 10, 0, true}};
    for (const auto& revision : cases) {
        const QTemporaryDir folder;
        const auto refer = [](OdDbDatabase& drawing, const QString& file) {
            BlockRecordData block;
            block.name = "outside";
            block.isXref = true;
            block.xrefPath = file;
            insert(drawing, drawing.addSymbol(std::move(block)));
        };
        // Writes a file with one line from the origin to "end", the given insertion base, and a
        // reference to the other file. That other file need not exist yet, since only its path is
        // entered.
        const auto save = [&](const QString& file, const QString& other, double end, double base) {
            const OdDbDatabasePtr drawing = makeDrawing();
            append(*drawing, lineFrom({}, {end, 0, 0}));
            drawing->editHeader()->model.insbase.x = base;
            refer(*drawing, other);
            drawing->writeFile(odCreateFile(file), {});
        };
        old = makeDrawing();
        revised = makeDrawing();
        for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
            const bool isOld = drawing == old.get();
            // The paths differ between the drawings in each case, and the first case still expects
            // no difference; what the files hold counts, not what they are called.
            const QString plan = folder.filePath(isOld ? "old-plan.dwg" : "new-plan.dwg");
            const QString detail = folder.filePath(isOld ? "old-detail.dwg" : "new-detail.dwg");
            // The old side has the values 10, 10 and 0 throughout; only the new side follows the
            // case.
            save(detail, plan, isOld ? 10 : revision.detailEnd, 0);
            // For the missing file the plan is simply not written, while the drawing still refers
            // to its path.
            if (isOld || !revision.isMissing)
                save(plan, detail, isOld ? 10 : revision.planEnd, isOld ? 0 : revision.insertionBase);
            refer(*drawing, plan);
        }
        EXPECT_EQ(differences(), revision.differences) << &revision - cases;
    }
}

/// Each of these has no properties that are compared.
TEST_F(Drawings, AreHeldAgainstEachOtherByWhatTheyDraw) {
    using Make = OdDbObjectId (*)(OdDbDatabase&, OdDbObjectId, double);
    // Each maker adds one entity to the given block, or to model space when the id is null, and
    // lets "shift" change what it draws.
    const std::pair<const char*, Make> kinds[] = {
        {"old polyline",
         [](OdDbDatabase& drawing, OdDbObjectId space, double shift) {
             const OdDbObjectId polyline = append(drawing, Polyline2dData(), space);
             for (const double x : {0.0, 100 + shift}) {
                 Vertex2dData vertex;
                 vertex.layer = drawing.header().layerZero;
                 vertex.position = {x, 0, 0};
                 // The vertices are objects owned by the polyline, so it has to be in the drawing
                 // before them. Each id is then entered in its list, which sets their order.
                 const OdDbObjectId id = drawing.addObject(std::move(vertex), polyline);
                 drawing.edit<Polyline2dData>(polyline)->vertices.push_back(id);
             }
             return polyline;
         }},
        {"face",
         [](OdDbDatabase& drawing, OdDbObjectId space, double shift) {
             FaceData face;
             face.corners = {OdGePoint3d(), {10, 0, 0}, {10, 10 + shift, 0}, {0, 10, 0}};
             return append(drawing, face, space);
         }},
        {"tolerance",
         [](OdDbDatabase& drawing, OdDbObjectId space, double shift) {
             ToleranceData tolerance;
             tolerance.text = "0.1";
             tolerance.location = {shift, 0, 0};
             return append(drawing, tolerance, space);
         }},
        {"array",
         [](OdDbDatabase& drawing, OdDbObjectId space, double shift) {
             MInsertBlockData array;
             array.block = addBlock(drawing, "*U1");
             append(drawing, CircleData(), array.block);
             array.columns = 3;
             // The shift adds up over the columns: with 0.05 the third one moves by about 0.1, and
             // that still has to count as equal.
             array.columnSpacing = 50 + shift;
             return append(drawing, array, space);
         }},
        {"table",
         [](OdDbDatabase& drawing, OdDbObjectId space, double shift) {
             TableData table;
             table.block = addBlock(drawing, "*T1");
             TextData cell;
             // A text can't be shifted by a little, so 0.05 leaves it at 40W and only the shift of
             // 5 turns it into 60W.
             cell.text = shift > 0.1 ? "60W" : "40W";
             append(drawing, cell, table.block);
             return append(drawing, table, space);
         }},
    };
    for (const auto& [name, make] : kinds) {
        for (const bool inBlock : {false, true}) {
            for (const double shift : {0.0, 0.05, 5.0}) {
                old = makeDrawing();
                // Without a shift the entities get other handles, so they have to be matched by
                // their drawing alone. With a shift the handles agree, and the size of the change
                // decides.
                revised = shift == 0 ? makeRenumberedDrawing() : makeDrawing();
                for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
                    // A null id makes append() fall back on model space, so one call serves both
                    // cases.
                    const OdDbObjectId block = inBlock ? addBlock(*drawing, "Door") : OdDbObjectId();
                    make(*drawing, block, drawing == old.get() ? 0 : shift);
                    if (inBlock)
                        insert(*drawing, block);
                }
                // Shifts of 0 and 0.05 are no difference and 5 is one. Inside a block the answer
                // is a single word as well, given for the reference.
                EXPECT_EQ(differences(), shift > 1 ? "modified" : "") << name << inBlock << shift;
            }
        }
    }
}

TEST_F(Drawings, DontCareForTheCaseOfNames) {
    for (OdDbDatabase* drawing : {old.get(), revised.get()}) {
        const bool isOld = drawing == old.get();
        LayerData layer;
        // The umlaut makes sure that upper and lower case are matched beyond ASCII.
        layer.name = isOld ? "Wände" : "WÄNDE";
        LinetypeData linetype;
        linetype.name = isOld ? "Dashed" : "DASHED";
        TextStyleData style;
        style.name = isOld ? "Titles" : "TITLES";
        TextData text;
        text.text = "Hall";
        text.layer = drawing->addSymbol(std::move(layer));
        text.linetype = drawing->addSymbol(std::move(linetype));
        text.style = drawing->addSymbol(std::move(style));
        append(*drawing, text);
        const OdDbObjectId block = addBlock(*drawing, isOld ? "Door" : "DOOR");
        append(*drawing, text, block);
        insert(*drawing, block);
    }
    // Switches on the comparison of line types for texts, so that "Dashed" against "DASHED" is put
    // to the test too.
    options.set("CmpTxt_LineType", true);
    EXPECT_EQ(differences(), "");
    // What a text says does depend on case. The first entity of model space is the text appended
    // before the reference; the one in the block keeps "Hall", so a single word is expected.
    revised->edit<TextData>(revised->getModelSpaceId().data<BlockRecordData>()->entities.front())->text = "HALL";
    EXPECT_EQ(differences(), "modified");
}

TEST_F(Drawings, GiveNoResultWhenCancelled) {
    append(*old, CircleData());
    CancelledMeter meter;
    // A cancelled run leaves by an exception, so no half-finished result can be taken for a
    // complete one.
    EXPECT_THROW(WfDrawingComparer(*old, *revised, options).run(&meter), OdEdCancel);
}

TEST_F(Drawings, EqualThemselves) {
    for (const QString& file : sampleFiles({"*.dwg", "*.dxf"})) {
        try {
            // Reading the file twice gives two separate databases, so equality can't come from
            // comparing an object with itself.
            old = services.readFile(file);
            revised = services.readFile(file);
        } catch (const OdError&) {
            continue; // Damaged on purpose.
        }
        // Unsupported entities are listed even when nothing changed. Taking the word out leaves
        // just the spaces between, which trimmed() removes.
        EXPECT_EQ(differences().remove("unsupported").trimmed(), "") << qPrintable(file);
    }
}

/// A revision of a real drawing by known edits of some 35 sorts, with the same handles and with others.
TEST_F(Drawings, DifferByTheEditsOfARevision) {
    SKIP_WITHOUT_SAMPLES();
    const QTemporaryDir folder;
    for (const QStringList& handles : {QStringList(), QStringList{"--renumber"}}) {
        QStringList arguments = {sharedPath("tools/drawings/make_revision.py"),
                                 sharedPath("samples/versions/sample_AC1032_ascii.dxf"), folder.path()};
        // A tool that can't be started or crashes gives a negative code, so this test for nonzero
        // covers those cases as well as an error of the script.
        if (QProcess::execute("/usr/bin/python3", arguments + handles) != 0)
            GTEST_SKIP() << "the tool that makes revisions doesn't run";
        old = services.readFile(folder.filePath("old.dxf"));
        revised = services.readFile(folder.filePath("new.dxf"));
        QStringList lines;
        const WfDiffResult result = compare();
        for (const WfDiffItem& item : result.modelSpace.items()) {
            // The array is indexed by the kind, and the line is built in the form of the tool's
            // list: the kind, then the handles in upper-case hex. A null side adds nothing, so an
            // added entity has one handle and a modified one has two.
            QString line = std::array{"", "added", "deleted", "modified", "", "", "unsupported"}[size_t(item.kind)];
            for (const OdDbObjectId id : {item.first, item.second})
                line += id.isNull() ? "" : ' ' + QString::number(id.handle(), 16).toUpper();
            lines << line;
        }
        // Only this side is sorted. The tool's list is used in the order of its file, so it has to
        // be sorted in the same way.
        lines.sort();
        QFile file(folder.filePath("truth.txt"));
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        // The tool lists kinds without comparable properties, too, though it leaves them alone.
        const auto isCompared = [&](const QString& line) {
            // The first handle of a line belongs to the old drawing, except for an added entity,
            // which exists in the revised one only.
            const OdDbDatabase& drawing = line.startsWith("added") ? *revised : *old;
            const OdDbHandle handle = line.section(' ', 1, 1).toULongLong(nullptr, 16);
            return WfDiffTr::comparedKind(drawing.getOdDbObjectId(handle).data()->kind) != nullptr;
        };
        QStringList truth = QString(file.readAll()).split('\n', Qt::SkipEmptyParts), others;
        // The partition has to be stable, since both lists are compared in order afterwards. The
        // lines moved to the back are kept in "others" before they are cut off; those of the tool
        // are dropped.
        const auto end = std::stable_partition(lines.begin(), lines.end(), isCompared);
        std::copy(end, lines.end(), std::back_inserter(others));
        lines.erase(end, lines.end());
        truth.erase(std::stable_partition(truth.begin(), truth.end(), isCompared), truth.end());
        EXPECT_EQ(lines, truth);
        EXPECT_LE(others.size(), 2) << "only one of them draws nothing";
    }
}
