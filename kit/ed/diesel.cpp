/*
 * Evaluates text in which calls such as $(+,1,2) are replaced by their values. expand() copies the
 * text until it meets a call, splitCall() finds where its parts lie, and call() looks the function
 * up and runs it; the function fetches its arguments through Arguments, which leads back to
 * expand(). No tree is built: the parts are mere ranges of the one text. A function that gives up
 * throws BadCall, which call() turns into a Failure with a position, and that ends the evaluation.
 */
#include "kit/ed/diesel.h"

#include "kit/base/numbers.h"

#include <QDateTime>
#include <QHash>
#include <QLocale>
#include <QVarLengthArray>

#include <functional>

namespace {

constexpr int kMaxDepth = 64;
constexpr int kMaxLength = 512;
constexpr int kMaxCalls = 10000; ///< "eval" can make text that calls itself more than once
constexpr int kLineLength = 80;

/// Thrown by a function that can't work with its arguments.
struct BadCall {};
struct Failure {
    int position;
};

/// A piece of the expression.
struct Range {
    int begin, end;
};
using Ranges = QVarLengthArray<Range, 8>;

// One text being evaluated, held by reference. The count of calls is shared with the evaluators
// that "eval" makes, while the depth is handed down by value.
class Evaluator {
public:
    Evaluator(const QString& text, const OdDieselService& service, int depth, int& calls)
        : service(service), m_text(text), m_depth(depth), m_calls(calls) {}

    QString run() { return expand({0, m_text.size()}, false); }
    QString argument(Range range) { return expand(range, true); }
    QString evaluateAgain(const QString& text) {
        // The new evaluator goes on from the current depth, so nested "eval" can't escape
        // kMaxDepth. A Failure in there has a position in the generated text, which means nothing
        // in the outer one, so it becomes a BadCall and the call of "eval" is reported.
        try {
            return Evaluator(text, service, m_depth, m_calls).run();
        } catch (const Failure&) {
            throw BadCall();
        }
    }

    const OdDieselService& service;

private:
    QString expand(Range range, bool isArgument);
    int splitCall(int start, Ranges& parts) const;
    QString call(int start, const Ranges& parts);

    const QString& m_text;
    int m_depth;
    int& m_calls;
};

/// The arguments of a call, evaluated when they are asked for.
class Arguments {
public:
    Arguments(Evaluator& evaluator, const Ranges& parts) : evaluator(evaluator), m_parts(parts) {}

    // Part 0 is the name, so $(+,1,2) has 3 parts and 2 arguments. Each request expands the
    // argument afresh and counts its calls again; one never asked for, like the branch that "if"
    // doesn't take, isn't evaluated.
    int size() const { return m_parts.size() - 1; }
    /// Empty beyond the last one.
    QString text(int index) const { return index < size() ? evaluator.argument(m_parts[index + 1]) : QString(); }
    double number(int index) const {
        const QString written = text(index).trimmed();
        return written.isEmpty() ? 0 : required(odParseDouble(written));
    }
    // Clamped because converting a double beyond the range of int is undefined; the fraction is
    // cut off, so -2.9 gives -2.
    int integer(int index) const { return int(std::clamp(number(index), -2e9, 2e9)); }

    template <class T> static T required(const std::optional<T>& value) { return value ? *value : throw BadCall(); }

    Evaluator& evaluator;

private:
    const Ranges& m_parts;
};

QString numberText(double value) {
    // This is where a division by zero ends up.
    if (!std::isfinite(value))
        throw BadCall();
    // Minus zero equals 0 too, and becomes a plain 0.
    return odFormatDouble(value == 0 ? 0 : value);
}

template <class Operation> QString arithmetic(const Arguments& arguments) {
    // Works from the left: $(-,10,3,2) gives 5, and a single argument keeps its value, so $(-,5)
    // is 5.
    double value = arguments.number(0);
    for (int i = 1; i < arguments.size(); ++i)
        value = Operation()(value, arguments.number(i));
    return numberText(value);
}

template <class Operation> QString bitwise(const Arguments& arguments) {
    int value = arguments.integer(0);
    for (int i = 1; i < arguments.size(); ++i)
        value = Operation()(value, arguments.integer(i));
    return QString::number(value);
}

template <class Comparison> QString compare(const Arguments& arguments) {
    // Compares numbers, so $(=,1.0,1) gives 1 where "eq", which compares text, gives 0.
    return QString::number(Comparison()(arguments.number(0), arguments.number(1)));
}

QString substring(const Arguments& arguments) {
    // Counts whole code points, so that a surrogate pair isn't cut in two. $(substr,abcdef,2,3)
    // gives bcd. Without a length, kMaxLength is enough because no expanded argument is longer.
    const QVector<uint> characters = arguments.text(0).toUcs4();
    const int start = arguments.integer(1);
    const int length = arguments.size() > 2 ? arguments.integer(2) : kMaxLength;
    if (start < 1 || length < 0)
        throw BadCall();
    const QVector<uint> part = characters.mid(start - 1, length);
    return QString::fromUcs4(part.constData(), part.size());
}

QString nth(const Arguments& arguments) {
    const int index = arguments.integer(0);
    // $(nth,1,a,b,c) gives b: argument 0 is the index itself, hence the + 1, which can't overflow
    // since integer() stops at 2e9. Past the last item the text is empty.
    return index >= 0 ? arguments.text(index + 1) : throw BadCall();
}

/// Takes the optional arguments "mode" and "precision" of "rtos" and "angtos".
void overrideFormat(const Arguments& arguments, int firstMode, int& mode, int& precision) {
    if (arguments.size() > 1)
        mode = arguments.integer(1);
    if (arguments.size() > 2)
        precision = arguments.integer(2);
    // Also checks the values the formatter came with. Modes run from 1 to 5 for "rtos" and from 0
    // to 4 for "angtos".
    if (mode < firstMode || mode > firstMode + 4 || precision < 0 || precision > 16)
        throw BadCall();
}

QString linearText(const Arguments& arguments) {
    OdDbUnitsFormatter units = arguments.evaluator.service.unitsFormatter();
    overrideFormat(arguments, 1, units.lunits, units.luprec);
    return units.formatLinear(arguments.number(0));
}

QString angleText(const Arguments& arguments) {
    OdDbUnitsFormatter units = arguments.evaluator.service.unitsFormatter();
    overrideFormat(arguments, 0, units.aunits, units.auprec);
    return units.formatAngle(arguments.number(0));
}

/// A Julian day with the time as its fraction; 0 is now.
QDateTime timeOf(double julian) {
    if (julian == 0)
        return QDateTime::currentDateTime();
    if (julian < 1 || julian > 1e7)
        throw BadCall();
    // In UTC no change of the clock can shift the time: 2451545.75 gives 18:00 on 1 January 2000.
    const QDateTime midnight(QDate::fromJulianDay(qint64(julian)), QTime(0, 0), Qt::UTC);
    return midnight.addMSecs(qRound64((julian - std::floor(julian)) * 86400e3));
}

QString timeText(const Arguments& arguments) {
    // A longer code stands before those that it begins with. A null format is one of the hours.
    static const std::pair<const char*, const char*> kCodes[] = {
        {"DDDD", "dddd"}, {"DDD", "ddd"},  {"DD", "dd"},    {"D", "d"},      {"MONTH", "MMMM"}, {"MON", "MMM"},
        {"MO", "MM"},     {"MM", "mm"},    {"MSEC", "zzz"}, {"M", "M"},      {"YYYY", "yyyy"},  {"YY", "yy"},
        {"SS", "ss"},     {"AM/PM", "AP"}, {"am/pm", "ap"}, {"HH", nullptr}, {"H", nullptr}};
    const QDateTime time = timeOf(arguments.number(0));
    const QString picture = arguments.text(1);
    // Worked out here because each code is formatted alone, where Qt wouldn't see an am/pm
    // elsewhere in the picture. On the 12-hour clock 0 becomes 12 and 13 becomes 1.
    const int hour =
        picture.contains("am/pm", Qt::CaseInsensitive) ? (time.time().hour() + 11) % 12 + 1 : time.time().hour();
    QString text;
    for (int at = 0; at < picture.size();) {
        const auto code = std::find_if(std::begin(kCodes), std::end(kCodes),
                                       [&](const auto& entry) { return picture.midRef(at).startsWith(entry.first); });
        if (code == std::end(kCodes)) {
            text += picture[at++];
            continue;
        }
        // The width pads without cutting: at 9 o'clock HH gives 09, and at 10 o'clock H gives 10.
        const int width = int(qstrlen(code->first));
        text += code->second ? QLocale::c().toString(time, code->second)
                             : QString::number(hour).rightJustified(width, u'0');
        at += width;
    }
    return text;
}

struct Function {
    int fewest, most;
    QString (*evaluate)(const Arguments&);
};

const Function* findFunction(const QString& name) {
    constexpr int kAny = std::numeric_limits<int>::max();
    using A = const Arguments&;
    static const QHash<QString, Function> kFunctions = {
        {"+", {1, kAny, arithmetic<std::plus<>>}},
        {"-", {1, kAny, arithmetic<std::minus<>>}},
        {"*", {1, kAny, arithmetic<std::multiplies<>>}},
        {"/", {1, kAny, arithmetic<std::divides<>>}},
        {"=", {2, 2, compare<std::equal_to<>>}},
        {"!=", {2, 2, compare<std::not_equal_to<>>}},
        {"<", {2, 2, compare<std::less<>>}},
        {">", {2, 2, compare<std::greater<>>}},
        {"<=", {2, 2, compare<std::less_equal<>>}},
        {">=", {2, 2, compare<std::greater_equal<>>}},
        {"and", {1, kAny, bitwise<std::bit_and<>>}},
        {"or", {1, kAny, bitwise<std::bit_or<>>}},
        {"xor", {1, kAny, bitwise<std::bit_xor<>>}},
        {"fix", {1, 1, [](A a) { return numberText(std::trunc(a.number(0))); }}},
        {"if", {2, 3, [](A a) { return a.text(a.number(0) != 0 ? 1 : 2); }}},
        {"eq", {2, 2, [](A a) { return QString::number(a.text(0) == a.text(1)); }}},
        {"eval", {1, 1, [](A a) { return a.evaluator.evaluateAgain(a.text(0)); }}},
        {"index", {2, 2, [](A a) { return a.text(1).split(u',').value(a.integer(0)); }}},
        {"nth", {2, kAny, nth}},
        {"strlen", {1, 1, [](A a) { return QString::number(a.text(0).toUcs4().size()); }}},
        {"substr", {2, 3, substring}},
        {"upper", {1, 1, [](A a) { return a.text(0).toUpper(); }}},
        {"linelen", {0, 0, [](A) { return QString::number(kLineLength); }}},
        {"getvar", {1, 1, [](A a) { return a.required(a.evaluator.service.variable(a.text(0).trimmed())); }}},
        {"getenv", {1, 1, [](A a) { return a.evaluator.service.environmentValue(a.text(0).trimmed()).value_or(""); }}},
        {"docprop", {1, 1, [](A a) { return a.required(a.evaluator.service.documentProperty(a.text(0).trimmed())); }}},
        {"rtos", {1, 3, linearText}},
        {"angtos", {1, 3, angleText}},
        {"edtime", {2, 2, timeText}},
    };
    // The keys above are in lower case, so names match in any letter case. The table never
    // changes, which keeps the returned pointer valid.
    const auto found = kFunctions.find(name.trimmed().toLower());
    return found == kFunctions.end() ? nullptr : &*found;
}

/// Inside an argument, quotes protect what they enclose and are dropped; two of them there stand for one.
QString Evaluator::expand(Range range, bool isArgument) {
    QString result;
    bool quoted = false;
    for (int at = range.begin; at < range.end;) {
        const int start = at;
        const QChar current = m_text[at++];
        const QChar next = at < range.end ? m_text[at] : QChar();
        // As an argument, "a,""b""" gives a,"b". A $( between quotes stays text, which is how
        // "eval" can be given a call to run later. Outside an argument quotes are ordinary
        // characters and protect nothing.
        if (isArgument && current == u'"') {
            if (quoted && next == u'"')
                result += m_text[at++];
            else
                quoted = !quoted;
        } else if (!quoted && current == u'$' && next == u'(') {
            Ranges parts;
            at = splitCall(start, parts);
            result += call(start, parts);
        } else {
            result += current;
        }
        if (result.size() > kMaxLength)
            throw Failure{start};
    }
    return result;
}

/// Finds the name and the arguments of the call at `start`; returns the position after it.
int Evaluator::splitCall(int start, Ranges& parts) const {
    int begin = start + 2;
    int depth = 0;
    bool quoted = false;
    // Searches up to the end of the text rather than of the argument in hand. The outer call has
    // already counted these parentheses, so a nested call ends inside its argument.
    for (int at = begin; at < m_text.size(); ++at) {
        const QChar current = m_text[at];
        if (current == u'"')
            quoted = !quoted;
        // A doubled quote switches twice and so changes nothing.
        if (quoted)
            continue;
        // A comma separates only at depth 0: $(if,$(=,1,1),a) has the parts if, $(=,1,1) and a.
        if (depth == 0 && (current == u',' || current == u')')) {
            parts.append({std::exchange(begin, at + 1), at});
            if (current == u')')
                return at + 1;
        } else if (current == u'(' || current == u')') {
            depth += current == u'(' ? 1 : -1;
        }
    }
    throw Failure{start};
}

QString Evaluator::call(int start, const Ranges& parts) {
    // The depth isn't restored when something throws, as a Failure ends this evaluator for good.
    if (++m_depth > kMaxDepth || ++m_calls > kMaxCalls)
        throw Failure{start};
    const Function* function = findFunction(argument(parts[0]));
    const Arguments arguments(*this, parts);
    if (!function || arguments.size() < function->fewest || arguments.size() > function->most)
        throw Failure{start};
    try {
        const QString value = function->evaluate(arguments);
        --m_depth;
        return value;
    } catch (const BadCall&) {
        // A Failure from a nested call passes by this handler, so the innermost failing call of
        // this text is reported.
        throw Failure{start};
    }
}

} // namespace

OdDieselResult odDieselEvaluate(const QString& expression, const OdDieselService& service) {
    int calls = 0;
    try {
        return {Evaluator(expression, service, 0, calls).run()};
    } catch (const Failure& failure) {
        // Positions in the result count from 1, those in a Failure from 0.
        return {{}, failure.position + 1};
    }
}
