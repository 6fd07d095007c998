/*
 * Turns lengths and angles into text by the drawing's unit settings, and typed text back into
 * numbers. Formatting scales a value to a whole count of its smallest shown unit wherever feet,
 * fractions, minutes or seconds are split off, so rounding carries into the larger units. Parsing
 * is looser than formatting: it tries the special notations whatever units are set, and falls back
 * on the settings for a bare angle. Text that fits no form raises eInvalidInput.
 */
#include "kit/db/units_formatter.h"

#include "kit/base/numbers.h"
#include "kit/db/database.h"

#include <QRegularExpression>

#include <numeric>

namespace {

// Compared with the header's lunits and aunits, so the values and their order must stay: lengths
// count from 1, angles from 0. formatLinear() also relies on Engineering to Fractional being
// adjacent.
enum LinearUnits { Scientific = 1, Decimal, Engineering, Architectural, Fractional };
enum AngularUnits { Degrees, DegreesMinutesSeconds, Gradians, Radians, Surveyors };

/// Beyond this, feet and fractions no longer fit whole numbers.
constexpr double kLargestCounted = 1e10;

QString decimalText(double value, int decimals, int zeros) {
    // Halves go away from zero, as people round, not to the even digit.
    QString text = QString::number(std::abs(value) * (1 + 4e-16), 'f', decimals);
    // Bit 8 drops trailing zeros, so 2.500 becomes 2.5 and 3.00 becomes 3. Without the test for a
    // point, 100 would shrink to 1.
    if (zeros & 8 && text.contains('.')) {
        while (text.endsWith('0'))
            text.chop(1);
        text.chop(text.endsWith('.'));
    }
    // Judged on the rounded text, so that -0.001 with two decimals gives 0.00 without a minus
    // sign.
    const bool isZero = text.toDouble() == 0;
    if (zeros & 4 && text.startsWith("0."))
        text.remove(0, 1);
    return value < 0 && !isZero ? '-' + text : text;
}

// `parts` counts pieces of 1/denominator and must not be negative. 22 parts of 8 leave 2 and 6/8,
// written "2 3/4", or "2-3/4" when asTyped. keepZero writes "0 3/4" instead of "3/4".
QString fractionText(qint64 parts, qint64 denominator, bool asTyped, bool keepZero) {
    const qint64 whole = parts / denominator, rest = parts % denominator, common = std::gcd(rest, denominator);
    if (rest == 0)
        return QString::number(whole);
    const QString fraction = QString("%1/%2").arg(rest / common).arg(denominator / common);
    return whole == 0 && !keepZero ? fraction : QString::number(whole) + (asTyped ? '-' : ' ') + fraction;
}

// The low two bits of `zeros` choose what to do with zero feet: 1 and 2 show them, 0 and 3 leave
// them out.
bool showsFeet(qint64 feet, int zeros) {
    return feet != 0 || (zeros & 3) == 1 || (zeros & 3) == 2;
}

QString feetAndInches(qint64 feet, const QString& inches, bool hasInches, int zeros, bool asTyped) {
    const bool showFeet = showsFeet(feet, zeros);
    // Zero inches appear for an odd `zeros`, and also when there are no feet to show, as the text
    // would otherwise be empty.
    const bool showInches = hasInches || !showFeet || (zeros & 1);
    const QString footText = showFeet ? QString::number(feet) + '\'' : QString();
    return footText + (showFeet && showInches && !asTyped ? "-" : "") + (showInches ? inches + '"' : QString());
}

/// Precision 0 shows degrees, 1 and 2 minutes, 3 and 4 seconds, and more their decimals.
QString sexagesimalText(double degrees, int precision) {
    const int decimals = std::max(precision - 4, 0);
    const qint64 perSecond = qRound64(std::pow(10, decimals));
    const qint64 perDegree = precision == 0 ? 1 : precision <= 2 ? 60 : 3600 * perSecond;
    // Rounding the whole angle once lets it carry: 29.9999 degrees in minutes is 1799.994, so
    // 1800, which gives 30d0' and not 29d60'.
    const qint64 count = qRound64(std::abs(degrees) * double(perDegree)), rest = count % perDegree;
    const QString text = (degrees < 0 && count > 0 ? "-" : "") + QString::number(count / perDegree) + 'd';
    if (precision <= 2)
        return precision == 0 ? text : text + QString::number(rest) + '\'';
    const double seconds = double(rest % (60 * perSecond)) / double(perSecond);
    return text + QString::number(rest / (60 * perSecond)) + '\'' + QString::number(seconds, 'f', decimals) + '"';
}

double number(const QString& text) {
    if (const std::optional<double> value = odParseDouble(QStringView(text)))
        return *value;
    throw OdError(eInvalidInput);
}

double numberOrZero(const QString& text) {
    return text.isEmpty() ? 0 : number(text);
}

// Each '#' stands for an unsigned number and adds one capture group, so groups are counted over
// parentheses and '#' alike. The pattern has to match the entire text, in either case.
QRegularExpression pattern(QString text) {
    text.replace('#', R"((\d+\.?\d*(?:e[-+]?\d+)?|\.\d+))");
    return QRegularExpression(QRegularExpression::anchoredPattern(text), QRegularExpression::CaseInsensitiveOption);
}

std::optional<double> parseSexagesimal(const QString& text) {
    static const QRegularExpression form = pattern(R"(([-+]?)#[d\x{b0}](?:#')?(?:#")?)");
    const QRegularExpressionMatch match = form.match(text);
    if (!match.hasMatch())
        return std::nullopt;
    // The sign is applied to the sum, not to the degrees alone: -12d30' is -12.5 degrees, not
    // -11.5.
    const double degrees =
        number(match.captured(2)) + numberOrZero(match.captured(3)) / 60 + numberOrZero(match.captured(4)) / 3600;
    return odToRadians(match.captured(1) == "-" ? -degrees : degrees);
}

/// From east, counter-clockwise.
std::optional<double> parseBearing(const QString& text) {
    static const QRegularExpression form = pattern(R"(([NS])\s*(\S+)\s*([EW]))");
    // The position in "ENWS" is the number of quarter turns from east. The size is tested because
    // an empty text would also be found, at 0.
    if (const int quarter = QString("ENWS").indexOf(text, 0, Qt::CaseInsensitive); text.size() == 1 && quarter >= 0)
        return quarter * OdPI2;
    const QRegularExpressionMatch match = form.match(text.toUpper());
    if (!match.hasMatch())
        return std::nullopt;
    const std::optional<double> sexagesimal = parseSexagesimal(match.captured(2));
    const double offset = sexagesimal ? *sexagesimal : odToRadians(number(match.captured(2)));
    const bool north = match.captured(1) == "N", east = match.captured(3) == "E";
    // The offset leans from north or south towards the second letter. N 30 E gives 90 - 30 = 60
    // degrees, N 30 W 120, S 30 W 240 and S 30 E 300.
    return (north ? OdPI2 : 3 * OdPI2) + (north == east ? -offset : offset);
}

} // namespace

OdDbUnitsFormatter::OdDbUnitsFormatter(const OdDbDatabase& database) {
    const HeaderVars& vars = database.header().vars;
    lunits = vars.lunits;
    luprec = vars.luprec;
    aunits = vars.aunits;
    auprec = vars.auprec;
    unitmode = vars.unitmode;
    dimzin = database.header().dim.dimzin;
    angbase = vars.angbase;
    angdir = vars.angdir;
}

bool OdDbUnitsFormatter::writesFeet() const {
    return lunits == Engineering || lunits == Architectural;
}

OdString OdDbUnitsFormatter::formatLinear(double length) const {
    const int precision = std::clamp(luprec, 0, 8);
    if (lunits == Scientific)
        return QString::number(length, 'E', precision);
    // Written with a negation so that NaN, which fails every comparison, also ends up here.
    // Unknown units are treated as decimal.
    if (lunits < Engineering || lunits > Fractional || !(std::abs(length) < kLargestCounted))
        return decimalText(length, precision, dimzin);

    // Precision is a number of decimals for Engineering, but a power of two for the others: 4
    // means sixteenths. The largest count, 1e10 * 1e8, still fits a qint64.
    const qint64 perInch = qRound64(std::pow(lunits == Engineering ? 10 : 2, precision));
    const qint64 parts = qRound64(std::abs(length) * double(perInch));
    const QString sign = length < 0 && parts > 0 ? "-" : "";
    if (!writesFeet())
        return sign + fractionText(parts, perInch, unitmode, false);
    // 66.5 inches in sixteenths are 1064 parts, which make 5 feet of 192 parts and 104 left over,
    // hence 5'-6 1/2".
    const qint64 feet = parts / (12 * perInch), rest = parts % (12 * perInch);
    const QString inches = lunits == Engineering ? decimalText(double(rest) / double(perInch), precision, dimzin)
                                                 : fractionText(rest, perInch, unitmode, showsFeet(feet, dimzin));
    return sign + feetAndInches(feet, inches, rest != 0, dimzin, unitmode);
}

std::array<OdString, 3> OdDbUnitsFormatter::formatPoint(const OdGePoint3d& point) const {
    return {formatLinear(point.x), formatLinear(point.y), formatLinear(point.z)};
}

OdString OdDbUnitsFormatter::formatAngle(double radians) const {
    const int precision = std::clamp(auprec, 0, 8);
    if (aunits == Gradians)
        return decimalText(radians / OdPI * 200, precision, dimzin) + 'g';
    if (aunits == Radians)
        return decimalText(radians, precision, dimzin) + 'r';
    // The limit keeps the count in sexagesimalText() within a qint64 at the highest precision.
    // Larger angles are written as decimal degrees.
    if ((aunits == DegreesMinutesSeconds || aunits == Surveyors) && std::abs(radians) < 1e6)
        return sexagesimalText(odToDegrees(radians), precision);
    return decimalText(odToDegrees(radians), precision, dimzin);
}

double OdDbUnitsFormatter::unformatLinear(const OdString& input) const {
    const QString text = input.trimmed();
    if (const std::optional<double> plain = odParseDouble(QStringView(text)))
        return *plain;
    // Takes both 5'-6 1/2" and 5'6-1/2", which give 5 * 12 + 6 + 0.5 = 66.5. The enum below
    // numbers the groups and must follow the pattern.
    static const QRegularExpression form = pattern(R"re(([-+]?)(?:#'[- ]?)?(?:(?:#[- ])?(\d+)/(\d+)|#)?"?)re");
    enum { Sign = 1, Feet, WholeInches, Numerator, Denominator, Inches };
    const QRegularExpressionMatch match = form.match(text);
    // Every part is optional, so an empty text or a lone sign matches too; those capture nothing
    // from Feet on.
    if (!match.hasMatch() || match.lastCapturedIndex() < Feet)
        throw OdError(eInvalidInput);
    double inches = 12 * numberOrZero(match.captured(Feet)) + numberOrZero(match.captured(WholeInches)) +
                    numberOrZero(match.captured(Inches));
    if (match.capturedLength(Numerator) > 0)
        inches += number(match.captured(Numerator)) / number(match.captured(Denominator));
    // A zero denominator ends up here as infinity or NaN.
    if (!std::isfinite(inches))
        throw OdError(eInvalidInput);
    return match.captured(Sign) == "-" ? -inches : inches;
}

double OdDbUnitsFormatter::unformatAngle(const OdString& input) const {
    const QString text = input.trimmed();
    if (const std::optional<double> angle = parseSexagesimal(text))
        return *angle;
    if (const std::optional<double> bearing = parseBearing(text))
        return *bearing;
    const bool inGradians = text.endsWith('g', Qt::CaseInsensitive),
               inRadians = text.endsWith('r', Qt::CaseInsensitive);
    const double value = number(inGradians || inRadians ? text.chopped(1) : text);
    // A suffix overrides the drawing's units. A bare number counts as degrees unless these are
    // gradians or radians.
    const int units = inGradians ? Gradians : inRadians ? Radians : aunits;
    return units == Gradians ? value / 200 * OdPI : units == Radians ? value : odToRadians(value);
}

double OdDbUnitsFormatter::unformatOrientation(const OdString& text) const {
    // A bearing is already absolute, so angbase and angdir don't apply to it. It has to be tried
    // first, since unformatAngle() accepts bearings as well.
    if (const std::optional<double> bearing = parseBearing(text.trimmed()))
        return odNormalizeAngle(*bearing);
    const double angle = unformatAngle(text);
    // With angbase at 90 degrees and angdir set, an input of 30 turns clockwise from there to 60.
    return odNormalizeAngle(angdir ? angbase - angle : angbase + angle);
}
