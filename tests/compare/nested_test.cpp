/*
 * Compares drawings whose squares are reached through block references, in the drawing itself or
 * in an external file. addBlocks() and insert() build the inner case, while the external tests
 * write the outside drawing first and then a host that refers to it. The colours at the fixture's
 * five places and the rows of the list then tell how far a difference inside a block is traced.
 */
#include "tests/compare/compare_window_test.h"

#include "tests/support/sketch.h"

/// Squares inside of block references.
class CompareNested : public CompareWindowTest {
protected:
    /// Both blocks hold a square at their origin; an extended "B" has another one above.
    static std::pair<OdDbObjectId, OdDbObjectId> addBlocks(OdDbDatabase& drawing, bool extended) {
        // The y is the middle of the square, so its lower left corner is 5 units down and left of
        // {0, y}.
        const auto addSquareTo = [&](OdDbObjectId block, double y) {
            return drawing.appendEntity(block, solidHatch({rectangle(-5, y - 5, 10, 10)}));
        };
        const auto addBlock = [&](const char* name) {
            BlockRecordData record;
            record.name = name;
            const OdDbObjectId block = drawing.addSymbol(std::move(record));
            addSquareTo(block, 0);
            return block;
        };
        const OdDbObjectId first = addBlock("A"), second = addBlock("B");
        // Erased rather than left out, so that the handles stay the same.
        const OdDbObjectId above = addSquareTo(second, 20);
        // The short circuit keeps the erase from running for the extended block.
        EXPECT_TRUE(extended || above.openObject()->erase() == eOk);
        return {first, second};
    }
    static void insert(OdDbDatabase& drawing, OdDbObjectId block, OdGePoint2d at) {
        drawing.appendEntity(drawing.getModelSpaceId(), reference(block, at));
    }
};

TEST_F(CompareNested, AReferenceIsColouredByItsOwnPairOfBlocks) {
    // At `kept` nothing changes, from `before` to `after` a reference moves, and at `added` block B has grown.
    const QString one = makeDrawing("one.dwg", 0, [](OdDbDatabase& drawing) {
        const auto [a, b] = addBlocks(drawing, false);
        insert(drawing, a, kept);
        insert(drawing, a, before);
        // Block B's own square lands at {65, -15}, the one 20 above it at {65, 5}, which is
        // `added`. Only the extended B fills that place.
        insert(drawing, b, {65, -15});
    });
    const QString two = makeDrawing("two.dwg", 0, [](OdDbDatabase& drawing) {
        const auto [a, b] = addBlocks(drawing, true);
        insert(drawing, a, kept);
        insert(drawing, a, after);
        insert(drawing, b, {65, -15});
    });
    const WfDiffViewDialog* window = compare(one, two);
    ASSERT_TRUE(window);
    const QStringList colors = colorsIn(*window);
    EXPECT_EQ(colors[0], "#808080");
    EXPECT_EQ(colors[1], "#ffff00");
    EXPECT_EQ(colors[2], "#00ffff");
    EXPECT_EQ(colors[4], "#00ff00") << "only what is new in the block";
    // One row for the reference that moved and one for the block that grew.
    EXPECT_EQ(listOf(*window).model()->rowCount(), 2);
}

TEST_F(CompareNested, WhatAnExternalReferenceShowsIsColoured) {
    const auto makeHost = [this](const char* name, const std::vector<OdGePoint2d>& squares) {
        const QString outside = makeDrawing(QString("outside-") + name, 0, [&](OdDbDatabase& drawing) {
            for (const OdGePoint2d& middle : squares)
                addSquare(drawing, middle);
        });
        return makeDrawing(name, 0, [&](OdDbDatabase& drawing) {
            BlockRecordData block;
            block.name = "outside";
            block.isXref = true;
            block.xrefPath = outside;
            // Inserted at the origin, so the squares keep the places that the fixture samples.
            insert(drawing, drawing.addSymbol(std::move(block)), {});
        });
    };
    // Neither outside drawing has a square at `deleted`, so that place stays black.
    const WfDiffViewDialog* window =
        compare(makeHost("one.dwg", {kept, before}), makeHost("two.dwg", {kept, after, added}));
    ASSERT_TRUE(window);
    // Half as bright as what belongs to the drawing itself.
    EXPECT_EQ(colorsIn(*window), QStringList({"#404040", "#808000", "#008080", "#000000", "#008000"}));
}

TEST_F(CompareNested, AnExternalReferenceThatIsMissingIsNamed) {
    const auto makeHost = [this](const char* name, const QString& outside) {
        return makeDrawing(name, 0, [&](OdDbDatabase& drawing) {
            BlockRecordData block;
            block.name = "outside";
            block.isXref = true;
            block.xrefPath = outside;
            insert(drawing, drawing.addSymbol(std::move(block)), {});
        });
    };
    const QString outside = makeDrawing("outside.dwg", 0, [](OdDbDatabase& drawing) { addSquare(drawing, kept); });
    // The window still opens after the box that names the host and the path it can't find.
    EXPECT_TRUE(compare(makeHost("one.dwg", outside), makeHost("two.dwg", "lost.dwg"), "two.dwg: lost.dwg"));
}
