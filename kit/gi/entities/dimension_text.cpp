/*
 * Builds the text of a dimension from its measurement and variables. dimensionText puts the
 * primary and alternate values that Wording makes in the place of "<>"; both go through number(),
 * which rounds, formats and sets the decimal separator. scaledDimVars prepares the variables for
 * drawing, with their sizes already multiplied.
 */
#include "kit/gi/entities/dimension_text_p.h"

#include "kit/db/dim_vars.h"
#include "kit/db/units_formatter.h"

#include <QRegularExpression>

namespace {

struct NumberFormat {
    int units, precision, zeros;
    double rounding = 0;
};

// Keeps references to the dimension and the variables, so both have to outlive it. The value is
// measured once, on construction.
class Wording {
public:
    Wording(const DimensionData& dimension, const DimVars& vars)
        : m_dimension(dimension), m_vars(vars),
          m_isAngle(dimension.is<Angular2LineDimensionData>() || dimension.is<Angular3PointDimensionData>()),
          m_value(measurementOf(dimension, vars)) {}

    QString primary() const {
        const NumberFormat tolerance{m_vars.dimlunit, m_vars.dimtdec, m_vars.dimtzin};
        // Tolerances of angles are given in degrees while the value is in radians, hence the
        // factor.
        const double unit = m_isAngle ? odToRadians(1) : 1, plus = m_vars.dimtp * unit, minus = m_vars.dimtm * unit;
        // Limits replace the value and skip DIMPOST: 10 with +0.2 and -0.1 becomes 10.2 over 9.9.
        if (m_vars.dimlim)
            return sign() + stacked(number(m_value + plus, tolerance), number(m_value - minus, tolerance));

        // A negative DIMADEC means that angles use the precision of lengths.
        const int precision = m_isAngle && m_vars.dimadec >= 0 ? m_vars.dimadec : m_vars.dimdec;
        QString text = withStackedFraction(number(m_value, {m_vars.dimlunit, precision, m_vars.dimzin, m_vars.dimrnd}));
        // Text before the "<>" takes the place of the sign. For a radius of 5, "<> mm" gives "R5
        // mm", but "rad <>" gives "rad 5".
        const bool hasPrefix = m_vars.dimpost.indexOf("<>") > 0;
        text = m_isAngle ? text : (hasPrefix ? QString() : sign()) + inPattern(m_vars.dimpost, "<>", text);
        if (!m_vars.dimtol)
            return text;
        if (plus == minus)
            return text + "%%p" + number(plus, tolerance);
        // The lower deviation is negated, so that a negative DIMTM shows with a plus.
        return text + stacked(withSign(plus, tolerance), withSign(-minus, tolerance));
    }

    QString alternate() const {
        if (!m_vars.dimalt || m_isAngle)
            return {};
        // Brings DIMALTU to the units that number() knows: 6 and 7 share the formats of 4 and 5,
        // and 8 that of 2. The remainder keeps the index inside the table.
        static constexpr int kUnits[] = {2, 1, 2, 3, 4, 5, 4, 5, 2};
        const NumberFormat format{kUnits[size_t(m_vars.dimaltu) % std::size(kUnits)], m_vars.dimaltd, m_vars.dimaltz,
                                  m_vars.dimaltrnd};
        return " [" + inPattern(m_vars.dimapost, "[]", withStackedFraction(number(m_value * m_vars.dimaltf, format))) +
               ']';
    }

private:
    /// A pattern without the place for the value is a suffix.
    static QString inPattern(QString pattern, const char* place, const QString& value) {
        return pattern.contains(place) ? pattern.replace(place, value) : value + pattern;
    }

    QString sign() const {
        if (m_dimension.is<RadialDimensionData>() || m_dimension.is<RadialLargeDimensionData>())
            return "R";
        if (m_dimension.is<ArcDimensionData>() && m_vars.dimarcsym != 2)
            return "⌒";
        return m_dimension.is<DiametricDimensionData>() ? "%%c" : "";
    }

    QString stacked(const QString& upper, const QString& lower) const {
        // The braces confine the alignment and the smaller height to the stack.
        return QString("{\\A1;\\H%1x;\\S%2^%3;}").arg(QString::number(m_vars.dimtfac), upper, lower);
    }

    QString withSign(double value, const NumberFormat& format) const {
        return (value > 0 ? "+" : value < 0 ? "-" : " ") + number(std::abs(value), format);
    }

    QString number(double value, const NumberFormat& format) const {
        constexpr double kLost = 1e-12; // In the coordinates that the value comes from. A half stays one.
        // Raises the magnitude by a trillionth, so that 2.4999999999999996 counts as 2.5 again and
        // rounds up.
        value *= 1 + kLost;
        OdDbUnitsFormatter formatter;
        formatter.lunits = format.units > 5 ? 2 : format.units;
        formatter.luprec = formatter.auprec = std::clamp(format.precision, 0, 8);
        formatter.aunits = m_vars.dimaunit;
        formatter.dimzin = m_isAngle ? m_vars.dimazin << 2 : format.zeros;
        // With a rounding of 0.25, 10.3 becomes 41 steps, which is 10.25. Angles aren't rounded
        // this way.
        if (format.rounding > 0 && !m_isAngle)
            value = std::round(value / format.rounding) * format.rounding;
        QString text = m_isAngle ? formatter.formatAngle(value).replace('d', u'°') : formatter.formatLinear(value);
        if (m_isAngle && m_vars.dimaunit == 0 && !text.contains(u'°'))
            text += u'°';
        return m_vars.dimdsep > 0 ? text.replace('.', QChar(m_vars.dimdsep)) : text;
    }

    /// The numerator over its denominator, or beside it with a slash.
    QString withStackedFraction(QString text) const {
        static const QRegularExpression kFraction(" ?(\\d+)/(\\d+)");
        if (m_vars.dimfrac > 1)
            return text;
        // The \1 and \2 remain for the replacement to fill with numerator and denominator. The
        // match includes a blank before the fraction, so "3 1/2" puts its stack directly after the
        // 3.
        const QString stack =
            QString("{\\H%1x;\\S\\1%2\\2;}").arg(QString::number(m_vars.dimtfac), m_vars.dimfrac == 1 ? "#" : "/");
        return text.replace(kFraction, stack);
    }

    const DimensionData& m_dimension;
    const DimVars& m_vars;
    const bool m_isAngle;
    const double m_value;
};

} // namespace

OdString dimensionText(const DimensionData& dimension, const DimVars& vars) {
    // A single blank suppresses the text, while an empty one stands for the measurement. Text
    // without "<>" is kept as it is.
    if (dimension.text == " ")
        return {};
    const Wording wording(dimension, vars);
    QString text = dimension.text.isEmpty() ? "<>" : dimension.text;
    return text.replace("<>", wording.primary() + wording.alternate());
}

DimVars scaledDimVars(const EntityData& entity, OdDbObjectId style) {
    DimVars vars = effectiveDimVars(entity, style);
    if (vars.dimscale > 0)
        for (double* size : {&vars.dimasz, &vars.dimexo, &vars.dimexe, &vars.dimdle, &vars.dimfxl, &vars.dimtxt,
                             &vars.dimcen, &vars.dimtsz, &vars.dimgap})
            *size *= vars.dimscale;
    // Has to follow the scaling: a fixed height of the text style holds as it is and isn't
    // multiplied.
    if (const auto* textStyle = vars.dimtxsty.data<TextStyleData>(); textStyle && textStyle->height > 0)
        vars.dimtxt = textStyle->height;
    return vars;
}
