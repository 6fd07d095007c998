/*
 * Turns a table of families into the fixed list of flags and maps keys to positions in it, which
 * are also the bit numbers in m_on. The list and the hash over it are built once, on first use,
 * and then only read. Queries by key look up the position first, while the constructor and the
 * JSON functions walk the positions up to kCount, so the table must yield exactly kCount flags.
 * Files name flags by key, so positions matter only within the running program.
 */
#include "core/compare/engine/options.h"

#include <QHash>
#include <QJsonDocument>

namespace {

/// A family of flags. Suffixes stand in the order of the record; those after a '-' are off by default.
struct Family {
    const char* key;
    // Exactly one blank parts two suffixes, since split() would turn a second one into an empty
    // suffix with a key of its own. Adjacent literals are joined as they stand, so a piece that is
    // continued ends in a blank.
    const char* suffixes;
};

// Every family begins with its master flag, which is on.
constexpr Family kFamilies[] = {
    {"CmpLn", "Color Layer LineType LineTypeScale LineWeight -PlotStyle -Transparency -HyperLink -Thickness -Material"},
    {"CmpPl", "Color Layer LineType LineTypeScale LineWeight -PlotStyle -Transparency -HyperLink -Thickness -Material "
              "GlobalWidth StartWidth EndWidth Elevation -LineTypeGen"},
    {"CmpCir",
     "Color Layer LineType LineTypeScale LineWeight -PlotStyle -Transparency -HyperLink -Thickness -Material"},
    {"CmpArc",
     "Color Layer LineType LineTypeScale LineWeight -PlotStyle -Transparency -HyperLink -Thickness -Material"},
    {"CmpElp", "Color Layer LineType LineTypeScale LineWeight -PlotStyle -Transparency -HyperLink"},
    {"CmpHch", "Color Layer LineType LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink "
               "-Annotative AnnotativeScale PatternAngle PatternSpace PatternScale -PatternOriginal PatternDouble "
               "-PatternAssociative PatternBackColor PatternStyle GradientAngle -GradientShift -Elevation"},
    {"CmpBlk", "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink -Material "
               "Rotation Scale -InsertUnits -Scaling UserAttributes DynParams -Annotative"},
    {"CmpSpl", "Color Layer LineType LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink"},
    {"CmpTxt", "Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink -Thickness "
               "-Material TextStyle TextAlignment TextHeight TextRotation TextWidthFactor TextOblique TextMirrorY "
               "TextMirrorX TextAlignPosition MTextDirection -MTextLineSpacingFactor -MTextLineSpacingStyle "
               "MTextUseBackFill MTextUseBackColor MTextBackgroundColor -MTextColumnType -MTextColumnCount "
               "-MTextColumnWidth -MTextColumnHeight -MTextColumnGutterWidth MTextShowBorder -MTextDefineWidth "
               "-MTextDefineHeight"},
    {"CmpXln", "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink"},
    {"CmpRay", "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink"},
    {"CmpPt",
     "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink -Thickness -Material"},
    {"CmpRgn", "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink -Material"},
    {"CmpDim", "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink "
               "ArrowSize -LineWidth -BoundLineWidth LineColor LineStyle LineRange BoundLine1Style BoundLine2Style "
               "BoundLineFixed BoundLineFixedLength BoundLineColor BoundLineRange BoundLineOffset "
               "TextFillColor TextFrac TextColor TextHeight TextOffset TextOutAlign TextHorzAlign TextVertAlign "
               "TextStyle TextInnerAlign TextRotation TextDirection "
               "AdjustForceLine AdjustInnerLine AdjustGloblaScale AdjustType AdjustInnerText AdjustTextMove "
               "MainUnitSep MainUnitRound MainUnitSubSuffix MainUnitSubScale MainUnitUnit MainUnitPrevZero "
               "MainUnitSuffZero MainUnitFootZero MainUnitInchZero MainUnitPrecision "
               "ChangeUnitEnable ChangeUnitFormat ChangeUnitPrecision ChangeUnitRound ChangeUnitScale "
               "ChangeUnitPrevZero ChangeUnitSuffZero ChangeUnitFootZero ChangeUnitInchZero ChangeUnitPrefix "
               "ChangeUnitSuffix ChangeUnitSubScale ChangeUnitSubSuffix "
               "ErrorChangeErrorInchZero ErrorAlign ErrorShowError ErrorDownOffset ErrorUpOffset ErrorHoriz "
               "ErrorPrecision ErrorPrevZero ErrorSuffZero ErrorFootZero ErrorInchZero ErrorTextHeight "
               "ErrorChangeErrorPrecision ErrorChangeErrorPrevZero ErrorChangeErrorSuffZero ErrorChangeErrorFootZero"},
    {"CmpHlx", "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink"},
    {"CmpPl3", "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink"},
    {"CmpLd", "Color Layer LineType -LineTypeScale -LineWeight -PlotStyle -Transparency -HyperLink "
              "-TextStyle TextAlignment TextDirection TextWidth TextHeight TextRotation -TextSpacingFactor "
              "-TextSpacing -TextSpacingStyle TextAttachment TextAttachmentPoint1 TextAttachmentPoint2 TextShowBorder"},
    {"CmpWp", "-Color Layer -LineType -LineTypeScale -LineWeight -PlotStyle Transparency -HyperLink "
              "-WipeoutBrightness -WipeoutContrast -WipeoutFade -WipeoutShowImage -WipeoutShowClip "
              "-WipeoutBackTransparent"},
};

// Puts HidenEntity at 0, then each family as its master flag followed by its suffixes. CmpLn thus
// stands at 1, CmpLn_Color at 2 and, after ten suffixes, CmpPl at 12.
std::vector<WfDiffOptions::Flag> makeFlags() {
    std::vector<WfDiffOptions::Flag> flags = {{"HidenEntity", true}};
    for (const Family& family : kFamilies) {
        flags.push_back({family.key, true});
        for (const QString& suffix : QString(family.suffixes).split(' ')) {
            const bool isOff = suffix.startsWith('-');
            // isOff counts as 1 or 0 here, so mid() drops just the leading '-': "-PlotStyle"
            // becomes CmpLn_PlotStyle, off by default, while "Color" stays whole.
            flags.push_back({QString(family.key) + '_' + suffix.mid(isOff), !isOff});
        }
    }
    return flags;
}

QHash<QString, int> makePositions() {
    QHash<QString, int> positions;
    // The size before the insertion is the flag's position. A key that came twice would not make
    // the hash grow, and later positions would fall behind those in flags(), so keys must be
    // unique.
    for (const WfDiffOptions::Flag& flag : WfDiffOptions::flags())
        positions.insert(flag.key, positions.size());
    return positions;
}

} // namespace

// Built by the first call, even when several threads make it at once. The list never changes
// afterwards, so references into it stay good.
const std::vector<WfDiffOptions::Flag>& WfDiffOptions::flags() {
    static const std::vector<Flag> all = makeFlags();
    return all;
}

int WfDiffOptions::find(const QString& key) {
    static const QHash<QString, int> positions = makePositions();
    return positions.value(key, -1);
}

int WfDiffOptions::find(const QString& family, const QString& suffix) {
    return find(suffix.isEmpty() ? family : family + '_' + suffix);
}

WfDiffOptions::WfDiffOptions() {
    for (size_t flag = 0; flag < kCount; ++flag)
        m_on.set(flag, flags()[flag].isOnByDefault);
}

bool WfDiffOptions::isOn(const QString& key) const {
    const int flag = find(key);
    // The check comes first because a bitset throws out_of_range for -1 turned into a size_t.
    return flag >= 0 && isOn(flag);
}

// A key that isn't in the table changes nothing.
void WfDiffOptions::set(const QString& key, bool on) {
    if (const int flag = find(key); flag >= 0)
        set(flag, on);
}

// QJsonObject keeps its keys sorted, so their order is not that of flags(); fromJson() looks up
// each key and doesn't depend on it.
QJsonObject WfDiffOptions::toJson() const {
    QJsonObject object;
    for (size_t flag = 0; flag < kCount; ++flag)
        object.insert(flags()[flag].key, isOn(int(flag)));
    return object;
}

// Every flag is overwritten, so no default set by the constructor survives: a missing key turns
// off even a flag that is on by default.
WfDiffOptions WfDiffOptions::fromJson(const QJsonObject& object) {
    WfDiffOptions options;
    for (size_t flag = 0; flag < kCount; ++flag)
        options.set(int(flag), object.value(flags()[flag].key).toBool());
    return options;
}

QByteArray WfDiffOptions::toFile() const {
    return QJsonDocument(QJsonObject{{"options", toJson()}}).toJson();
}

// Contents that don't parse, and a missing or empty "options" object, all end as an empty object
// and give the defaults. A single entry is enough to leave that path: {"options": {"CmpLn": true}}
// switches on CmpLn and nothing else, since fromJson() reads the rest as false.
WfDiffOptions WfDiffOptions::fromFile(const QByteArray& contents) {
    const QJsonObject flags = QJsonDocument::fromJson(contents).object().value("options").toObject();
    return flags.isEmpty() ? WfDiffOptions() : fromJson(flags);
}
