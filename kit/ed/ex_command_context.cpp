/*
 * Turns the raw text and points of an I/O stream into keywords, numbers, colors, strings, points,
 * angles and distances. The simple values share getValue(), which tries the default, the keywords
 * and a parser in that order and loops after a complaint. getPoint() loops over readPoint() in a
 * similar way, and getMeasure() builds angles and distances on it by catching the exceptions that
 * it asks getPoint() to raise. An accepted point becomes m_lastPoint, where later rubber bands and
 * relative measures start. The option bits decide whether an empty or wrong answer leaves as an
 * exception.
 */
#include "kit/ed/ex_command_context.h"

#include "kit/base/numbers.h"
#include "kit/db/database.h"
#include "kit/db/units_formatter.h"
#include "kit/ed/graph_tracker.h"

#include <climits>

using namespace OdEd;

namespace {

// Strips nested pairs too, so that ""a"" becomes a. The size test keeps a lone quote, which both
// starts and ends the text, from being taken for a pair. Blanks inside the quotes stay.
QString withoutQuotes(QString text) {
    text = text.trimmed();
    while (text.size() > 1 && text.startsWith(u'"') && text.endsWith(u'"'))
        text = text.mid(1, text.size() - 2);
    return text;
}

/// What an empty answer to a request for a value comes to.
template <class Value> Value defaultOrThrow(Options options, const Value& defaultValue) {
    // kInpEmptyIsDefault wins when both bits are set.
    if ((options & kInpThrowEmpty) && !(options & kInpEmptyIsDefault))
        throw OdEdEmptyInput();
    return defaultValue;
}

/// Turns the units formatter's refusal into an empty result.
template <class Unformat> std::optional<double> readable(Unformat unformat) {
    try {
        return unformat();
    } catch (const OdError& error) {
        // Only the refusal of a text counts as unreadable; other errors go on to the caller.
        if (error.code() != eInvalidInput)
            throw;
        return std::nullopt;
    }
}

// Reads as far as the digits go: "12abc" gives 12 and "abc" gives 0, so the result is never empty.
// Values beyond the range of int are clamped, 3000000000 to 2147483647.
std::optional<int> leadingInteger(const QString& text) {
    const long long value = std::strtoll(text.toLatin1().constData(), nullptr, 10);
    return int(std::clamp<long long>(value, INT_MIN, INT_MAX));
}

// The flag is needed because toUInt() also gives 0, a valid byte, for a text it can't read.
std::optional<uint8_t> parseByte(const QString& text) {
    bool ok = false;
    const uint value = text.toUInt(&ok);
    return ok && value <= 255 ? std::optional(uint8_t(value)) : std::nullopt;
}

std::optional<OdCmColor> parseColor(const QString& text) {
    // The position in the list is the color index, from "byblock" at 0 to "white" at 7, so the
    // order must stay.
    static const QStringList kNamesByIndex = {"byblock", "red", "yellow", "green", "cyan", "blue", "magenta", "white"};
    const QString name = text.toLower();
    if (name == u"bylayer")
        return OdCmColor(OdCmEntityColor::kByLayer);
    if (const int index = kNamesByIndex.indexOf(name); index >= 0)
        return OdCmColor(OdCmEntityColor::fromIndex(index));
    // An empty optional compares less than 0, so an unreadable text and "0" both go on to the
    // triple below, where a single part is refused.
    if (const auto index = parseByte(text); index > 0)
        return OdCmColor(OdCmEntityColor::fromIndex(*index));

    // value() gives an empty string for a part that is not there, which parseByte() refuses; the
    // size test then refuses a fourth part.
    const QStringList parts = text.split(u',');
    const auto red = parseByte(parts.value(0)), green = parseByte(parts.value(1)), blue = parseByte(parts.value(2));
    if (parts.size() != 3 || !red || !green || !blue)
        return std::nullopt;
    return OdCmColor(*red, *green, *blue);
}

/// Coordinates that the text leaves out are those of `point`.
std::optional<OdGePoint3d> parsePoint(const QString& text, OdGePoint3d point, const OdDbUnitsFormatter& units) {
    // The first comma must follow at least one character: "5" and ",5" are no points. A plain
    // number is thus left for getMeasure() to read as a distance or angle.
    if (text.startsWith(u'(') || text.indexOf(u',') < 1)
        return std::nullopt;
    const QStringList parts = text.split(u',');
    for (int axis = 0; axis < std::min(parts.size(), 3); ++axis) {
        const auto value = readable([&] { return units.unformatLinear(parts[axis]); });
        if (!value)
            return std::nullopt;
        // With (0,0,7) passed in, "3,4" gives (3,4,7).
        point[axis] = *value;
    }
    return point;
}

} // namespace

/// What tells a distance from an angle: both are a typed number or two points.
struct ExDbCommandContext::Measure {
    // When set, one point is enough and the offset is taken from m_lastPoint; otherwise two points
    // are asked for.
    bool startsAtLastPoint;
    const char* complaint;
    // May raise eInvalidInput for a text it can't read, since getMeasure() calls it through
    // readable().
    std::function<double(const QString&)> fromText;
    // Takes the vector from the first point to the second.
    std::function<double(const OdGeVector3d&)> fromOffset;
};

ExDbCommandContext::ExDbCommandContext(OdEdBaseIO* io, OdDbDatabase* database) : m_io(io), m_database(database) {}

ExDbCommandContext::~ExDbCommandContext() = default;

OdDbDatabase* ExDbCommandContext::database() const {
    return m_database;
}

OdRxObjectPtr ExDbCommandContext::arbitraryData(const QString& name) const {
    const auto found = m_arbitraryData.find(name);
    return found == m_arbitraryData.end() ? nullptr : found->second;
}

// A null object removes the entry, so no null is stored under a name.
void ExDbCommandContext::setArbitraryData(const QString& name, OdRxObject* object) {
    if (object)
        m_arbitraryData[name] = object;
    else
        m_arbitraryData.erase(name);
}

OdDbUnitsFormatter ExDbCommandContext::formatter() const {
    return m_database ? OdDbUnitsFormatter(*m_database) : OdDbUnitsFormatter();
}

QString ExDbCommandContext::orDefault(const QString& prompt, const char* defaultPrompt) const {
    return prompt.isEmpty() ? translated(defaultPrompt) : prompt;
}

// An answer that the stream reports as finished is passed on untouched; others lose outer blanks
// and quotes.
QString ExDbCommandContext::readAnswer(const QString& prompt, Options options, OdEdStringTracker* tracker) {
    const QString answer = m_io->getString(prompt, options, tracker);
    return m_io->lastAnswerWasFinished() ? answer : withoutQuotes(answer);
}

// Returns only without kInpThrowOther, so a caller that goes on after it must ask again or give up
// the answer.
void ExDbCommandContext::rejectAnswer(const QString& answer, Options options, const char* complaint) {
    if (options & kInpThrowOther)
        throw OdEdOtherInput(answer);
    complain(translated(complaint));
}

template <class Value, class Parse>
Value ExDbCommandContext::getValue(const QString& prompt, Options options, const Value& defaultValue,
                                   const OdEdKeywords& keywords, const char* complaint, Parse parse) {
    for (;;) {
        const QString answer = readAnswer(prompt, options);
        if (answer.isEmpty())
            return defaultOrThrow(options, defaultValue);
        // Keywords come before the parser, so an answer that is both a keyword and a readable
        // value counts as the keyword.
        keywords.throwIfMatched(answer);
        if (const std::optional<Value> value = parse(answer))
            return *value;
        rejectAnswer(answer, options, complaint);
    }
}

int ExDbCommandContext::getKeyword(const QString& prompt, const OdEdKeywords& keywords, int defaultIndex,
                                   Options options) {
    // The keyword set handed on is empty, because a match has to come back as an index and not as
    // an exception. The parser does the matching instead, and a negative index means that the
    // question is repeated. Enter gives defaultIndex even with kInpThrowEmpty.
    return getValue(orDefault(prompt, "Enter an option"), options | kInpEmptyIsDefault, defaultIndex, {},
                    "Invalid option keyword.", [&](const QString& answer) {
                        const int index = keywords.match(answer);
                        return index < 0 ? std::nullopt : std::optional(index);
                    });
}

int ExDbCommandContext::getInt(const QString& prompt, Options options, int defaultValue, const OdEdKeywords& keywords) {
    // The complaint is blank because leadingInteger() accepts whatever text it is given.
    return getValue(orDefault(prompt, "Enter an integer value"), options, defaultValue, keywords, "", leadingInteger);
}

double ExDbCommandContext::getReal(const QString& prompt, Options options, double defaultValue,
                                   const OdEdKeywords& keywords) {
    return getValue(orDefault(prompt, "Enter a real value"), options, defaultValue, keywords, "Requires numeric value.",
                    [](const QString& answer) { return odParseDouble(answer); });
}

OdCmColor ExDbCommandContext::getColor(const QString& prompt, Options options, const OdCmColor& defaultValue,
                                       const OdEdKeywords& keywords) {
    return getValue(orDefault(prompt, "Enter a color"), options, defaultValue, keywords,
                    "Requires a color name, an index from 1 to 255, or red,green,blue.", parseColor);
}

QString ExDbCommandContext::getString(const QString& prompt, Options options, const QString& defaultValue,
                                      const OdEdKeywords& keywords, OdEdStringTracker* tracker) {
    QString answer = readAnswer(orDefault(prompt, "Enter a string"), options, tracker);
    if (answer.isEmpty()) {
        if (options & kInpThrowEmpty)
            throw OdEdEmptyInput();
        answer = defaultValue;
    }
    // The default passes this test as well, so a default that is a keyword acts as if it had been
    // typed.
    keywords.throwIfMatched(answer);
    return answer;
}

// Only kInpThrowEmpty is taken over from the options, as the low bits mean something else here:
// kGfpForSave has the value of kGstAllowSpaces, and kGfpMultiple that of kGstMayBeQuoted. The
// qualified call keeps to this class's getString() even where a derived class overrides it.
QString ExDbCommandContext::getFilePath(const QString& prompt, Options options, const OdEdFileRequest& file,
                                        const OdEdKeywords& keywords) {
    // A name that was cut at a blank may be that of another file.
    return ExDbCommandContext::getString(orDefault(prompt, "Enter a file name"),
                                         (options & kInpThrowEmpty) | kGstAllowSpaces | kGstMayBeQuoted,
                                         file.defaultFileName, keywords, nullptr);
}

// The frame wins when both bits are set. The tracker starts at the last point, and a null model
// merely leaves it undrawn.
OdEdPointTrackerPtr ExDbCommandContext::standardTracker(Options options) const {
    if (options & kGptRectFrame)
        return odCreate<RectFrameTracker>(m_lastPoint, trackerModel());
    if (options & kGptRubberBand)
        return odCreate<RubberBandTracker>(m_lastPoint, trackerModel());
    return nullptr;
}

OdGePoint3d ExDbCommandContext::getPoint(const QString& prompt, Options options,
                                         const std::optional<OdGePoint3d>& defaultValue, const OdEdKeywords& keywords,
                                         OdEdPointTracker* tracker) {
    for (;;) {
        const auto point = readPoint(orDefault(prompt, "Enter a point"), options, defaultValue, keywords, tracker);
        if (!point)
            continue;
        // m_lastPoint changes only once a point is accepted, so a point outside the limits doesn't
        // move the start of the next rubber band.
        if ((options & kGptNoLimCheck) || isWithinLimits(*point))
            return m_lastPoint = *point;
        complain(translated("Error: Out of limits"));
    }
}

/// One answer; nothing when the point has to be asked for again.
std::optional<OdGePoint3d> ExDbCommandContext::readPoint(const QString& prompt, Options options,
                                                         const std::optional<OdGePoint3d>& defaultValue,
                                                         const OdEdKeywords& keywords, OdEdPointTracker* tracker) {
    QString answer;
    try {
        // A point from the stream is returned as it is; only typed text, which arrives as
        // OdEdOtherInput, goes through the keywords and the parser below.
        return m_io->getPoint(prompt, options, tracker);
    } catch (const OdEdEmptyInput&) {
        if (!defaultValue)
            throw;
        return defaultValue;
    } catch (const OdEdOtherInput& other) {
        answer = other.string().trimmed();
    }

    if (answer.isEmpty()) {
        if (options & kInpThrowEmpty)
            throw OdEdEmptyInput();
        // Without a default this is empty too, which makes getPoint() ask again.
        return defaultValue;
    }
    keywords.throwIfMatched(answer);
    // The default fills in what was not typed: without one, "10,20" gets a z of 0.
    const auto point = parsePoint(answer, defaultValue.value_or(OdGePoint3d()), formatter());
    if (!point)
        rejectAnswer(answer, options, keywords.isEmpty() ? "Invalid point." : "Point or option keyword required.");
    else if (tracker)
        tracker->setValue(*point);
    return point;
}

// Without a database or with LIMCHECK off, every point passes. Only x and y are compared, and the
// tolerance lets a point on the border pass in spite of rounding.
bool ExDbCommandContext::isWithinLimits(const OdGePoint3d& point) const {
    if (!m_database || !m_database->getSysVar("LIMCHECK").getBool())
        return true;
    const OdGePoint2d low = m_database->getSysVar("LIMMIN").getPoint2d();
    const OdGePoint2d high = m_database->getSysVar("LIMMAX").getPoint2d();
    const double slack = OdGeContext::gTol.equalPoint();
    return point.x >= low.x - slack && point.x <= high.x + slack && point.y >= low.y - slack &&
           point.y <= high.y + slack;
}

double ExDbCommandContext::getAngle(const QString& prompt, Options options, double defaultValue,
                                    const OdEdKeywords& keywords, OdEdPointTracker* tracker) {
    // The lambda below holds this by reference, so it must live until getMeasure() returns.
    const OdDbUnitsFormatter units = formatter();
    const Measure angle{bool(options & kInpFromLastPoint), "Requires a valid angle or a point.",
                        [&](const QString& text) {
                            return options & kGanOrientation ? units.unformatOrientation(text)
                                                             : units.unformatAngle(text);
                        },
                        [](const OdGeVector3d& offset) { return odNormalizeAngle(std::atan2(offset.y, offset.x)); }};
    return getMeasure(orDefault(prompt, "Enter an angle"), options, defaultValue, keywords, tracker, angle);
}

double ExDbCommandContext::getDist(const QString& prompt, Options options, double defaultValue,
                                   const OdEdKeywords& keywords, OdEdPointTracker* tracker) {
    const Measure distance{bool(options & kInpFromLastPoint), "Requires a numeric distance or a point.",
                           [&](const QString& text) { return formatter().unformatLinear(text); },
                           [](const OdGeVector3d& offset) { return offset.length(); }};
    return getMeasure(orDefault(prompt, "Enter a distance"), options, defaultValue, keywords, tracker, distance);
}

double ExDbCommandContext::getMeasure(const QString& prompt, Options options, double defaultValue,
                                      const OdEdKeywords& keywords, OdEdPointTracker* tracker, const Measure& measure) {
    // Both throw bits are set whatever the caller asked for, so that getPoint() hands empty and
    // unreadable answers to the handlers below, which then apply the caller's own options.
    const Options firstOptions = kGptNoLimCheck | kInpThrowEmpty | kInpThrowOther;
    // A copy, because getPoint() overwrites m_lastPoint; subtracting the member itself could give
    // a zero offset.
    OdGePoint3d from = m_lastPoint;
    for (;;) {
        try {
            if (measure.startsAtLastPoint)
                return measure.fromOffset(getPoint(prompt, firstOptions | kGptRubberBand, {}, keywords, tracker) -
                                          from);
            from = getPoint(prompt, firstOptions, {}, keywords, tracker);
            break;
        } catch (const OdEdEmptyInput&) {
            return defaultOrThrow(options, defaultValue);
        } catch (const OdEdOtherInput& other) {
            // "3,4" has already been taken as a point, whereas "5" arrives here and is read as a
            // number.
            if (const auto value = readable([&] { return measure.fromText(other.string()); }))
                return *value;
            rejectAnswer(other.string(), options, measure.complaint);
        }
    }
    // The first point is now m_lastPoint, so the rubber band starts there. The throw bits are
    // gone: a wrong text is asked for again inside getPoint(), and a plain number is no longer
    // accepted.
    return measure.fromOffset(
        getPoint(translated("Specify second point"), kGptNoLimCheck | kGptRubberBand, {}, {}, tracker) - from);
}
