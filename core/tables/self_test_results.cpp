/*
 * Turns self-test results into JSON and back, and lists what differs between two runs. Results map
 * a drawing to its frames, and a frame is a rectangle with the rectangles of its tables. Writing
 * and reading share one text form of a rectangle. The comparison works on copies: it strikes out
 * the tables that both runs found, drops the frames this leaves empty, and writes the rest as
 * lines. Rectangles are matched with some leeway, so the rounding in the text does no harm.
 */
#include "core/tables/recognition/geometry.h"
#include "core/tables/self_test.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

using Rects = std::vector<OdGeExtents2d>;
using Frames = std::vector<WfSelfTestFrame>;

// Gives the lower corner, then width and height, with six decimals: from (1, 2) to (4.5, 6) is
// "1.000000, 2.000000, 3.500000, 4.000000". rectOfText relies on this order.
QString rectText(const OdGeExtents2d& rect) {
    const auto number = [](double value) { return QString("%1").arg(value, 6, 'f', 6); };
    return QStringList{number(rect.minPoint().x), number(rect.minPoint().y), number(widthOf(rect)),
                       number(heightOf(rect))}
        .join(", ");
}

/// Empty for a text that holds fewer than four numbers.
OdGeExtents2d rectOfText(const QString& text) {
    const QStringList numbers = text.split(',', Qt::SkipEmptyParts);
    if (numbers.size() < 4)
        return {};
    // A part that is no number counts as 0, and parts after the fourth are ignored.
    const OdGePoint2d corner(numbers[0].trimmed().toDouble(), numbers[1].trimmed().toDouble());
    return {corner, corner + OdGeVector2d(numbers[2].trimmed().toDouble(), numbers[3].trimmed().toDouble())};
}

// The leeway of 1 keeps this from being transitive: widths 0, 0.8 and 1.6 match their neighbours,
// but the first does not match the last. Results can therefore depend on the order of the
// rectangles.
bool matches(const OdGeExtents2d& a, const OdGeExtents2d& b) {
    return pointsNear(a.minPoint(), b.minPoint(), 1) && isWithin(widthOf(a), widthOf(b), 1) &&
           isWithin(heightOf(a), heightOf(b), 1);
}

Frames::iterator findMatching(Frames& frames, const OdGeExtents2d& rect) {
    return std::find_if(frames.begin(), frames.end(), [&](const auto& frame) { return matches(frame.rect, rect); });
}

void removeCommonTables(Rects& first, Rects& second) {
    // Going backwards keeps the indexes still to come valid after an erase. A table in `second` is
    // used up by its match, so duplicates count: {A, A, B} against {A} leaves {A, B} and nothing.
    for (size_t i = first.size(); i-- > 0;) {
        const auto same =
            std::find_if(second.begin(), second.end(), [&](const auto& rect) { return matches(first[i], rect); });
        if (same == second.end())
            continue;
        second.erase(same);
        first.erase(first.begin() + long(i));
    }
}

void dropEmptyFrames(Frames& frames) {
    const auto isEmpty = [](const WfSelfTestFrame& frame) { return frame.tables.empty(); };
    frames.erase(std::remove_if(frames.begin(), frames.end(), isEmpty), frames.end());
}

// Empty frames are dropped after the loop, because it still walks through one list and searches
// the other. Frames that had no tables to begin with go too, so a bare frame found by one run
// alone is no difference.
void removeCommon(Frames& baseline, Frames& current) {
    for (WfSelfTestFrame& frame : baseline) {
        if (const auto same = findMatching(current, frame.rect); same != current.end())
            removeCommonTables(frame.tables, same->tables);
    }
    dropEmptyFrames(baseline);
    dropEmptyFrames(current);
}

void addTables(const char* mark, const Rects& tables, QStringList& lines) {
    for (const OdGeExtents2d& table : tables)
        lines << mark + rectText(table);
}

// `current` is a copy because matched frames are taken out of it. What remains for the second loop
// has no partner in the baseline.
QStringList differencesOf(const Frames& baseline, Frames current) {
    constexpr char kOnlyBefore[] = "  --Table:", kOnlyNow[] = "  ++Table:";
    QStringList lines;
    for (const WfSelfTestFrame& frame : baseline) {
        lines << "Frame";
        addTables(kOnlyBefore, frame.tables, lines);
        // Tables lost and gained in the same frame come under one heading.
        if (const auto same = findMatching(current, frame.rect); same != current.end()) {
            addTables(kOnlyNow, same->tables, lines);
            current.erase(same);
        }
    }
    for (const WfSelfTestFrame& frame : current) {
        lines << "Frame";
        addTables(kOnlyNow, frame.tables, lines);
    }
    return lines;
}

} // namespace

QByteArray selfTestResultsJson(const WfSelfTestResults& results) {
    QJsonArray drawings;
    for (auto drawing = results.begin(); drawing != results.end(); ++drawing) {
        QJsonArray frames;
        for (const WfSelfTestFrame& frame : *drawing) {
            QJsonArray tables;
            for (const OdGeExtents2d& table : frame.tables)
                tables.append(QJsonObject{{"Rect", rectText(table)}});
            frames.append(QJsonObject{{"Rect", rectText(frame.rect)}, {"Tables", tables}});
        }
        drawings.append(QJsonObject{{"File", drawing.key()}, {"Frames", frames}});
    }
    return QJsonDocument(drawings).toJson();
}

WfSelfTestResults readSelfTestResults(const QByteArray& json) {
    WfSelfTestResults results;
    // Text that is not valid JSON gives an empty array, and so empty results. Of two entries with
    // the same file name the later one wins.
    for (const QJsonValue drawing : QJsonDocument::fromJson(json).array()) {
        Frames frames;
        for (const QJsonValue frame : drawing["Frames"].toArray()) {
            Rects tables;
            for (const QJsonValue table : frame["Tables"].toArray())
                tables.push_back(rectOfText(table["Rect"].toString()));
            frames.push_back({rectOfText(frame["Rect"].toString()), tables});
        }
        results[drawing["File"].toString()] = frames;
    }
    return results;
}

// Both arguments are taken by value, since the tables in common are erased from them.
QStringList diffSelfTestResults(WfSelfTestResults baseline, WfSelfTestResults current) {
    for (auto drawing = baseline.begin(); drawing != baseline.end(); ++drawing) {
        if (current.contains(drawing.key()))
            removeCommon(*drawing, current[drawing.key()]);
    }
    QStringList drawings = baseline.keys();
    for (const QString& drawing : current.keys()) {
        if (!baseline.contains(drawing))
            drawings << drawing;
    }
    QStringList lines;
    for (const QString& drawing : drawings) {
        // For a drawing that one run lacks, the brackets add an empty entry, so the frames of the
        // other run are listed in full as lost or new.
        if (const QStringList differences = differencesOf(baseline[drawing], current[drawing]); !differences.isEmpty())
            lines << drawing << differences;
    }
    return lines;
}
