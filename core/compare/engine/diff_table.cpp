/*
 * Builds rows that set the values of two entities side by side, and turns them into text only when
 * a cell is read. compare() empties the table, writes the type row, then takes the properties by
 * position and after them the named values, putting a group header ahead of the rows it belongs
 * to. compareElements() instead fills the table from one list row of another table. Equality is
 * settled while a row is added and stored in it, and an unset value stands for a side that has
 * nothing to show.
 */
#include "core/compare/engine/diff_table.h"

#include "core/compare/engine/references_p.h"
#include "core/compare/engine/result.h"
#include "core/compare/engine/value_texts.h"

#include <QCoreApplication>

namespace {

using Polygon = std::vector<OdGePoint2d>;

/// Rows of single numbers are stricter than the comparison.
constexpr double kTolerance = 0.001;

QString word(const char* source) {
    // The literals passed in are marked with QT_TRANSLATE_NOOP under this same context, because
    // lupdate can't find them through a variable. A different context here would leave them
    // untranslated.
    return QCoreApplication::translate("WfEntityDiffProperties", source);
}

// Six decimals show more than kTolerance tells apart: 1 and 1.0004 read differently, though their
// row counts as equal.
QString textOf(double number) {
    return QString::number(number, 'f', 6);
}
QString textOf(const OdGePoint2d& point) {
    return QString("(%1, %2)").arg(textOf(point.x), textOf(point.y));
}
QString textOf(const OdGePoint3d& point) {
    // Only z is flattened: within 1e-10 of zero it becomes 0, so -0.00000000001 leaves no minus
    // sign in the text.
    const double z = std::abs(point.z) <= 1e-10 ? 0 : point.z;
    return QString("(%1, %2, %3)").arg(textOf(point.x), textOf(point.y), textOf(z));
}
// The dots follow even a list of one element; an empty list gives an empty text.
template <class T> QString textOf(const std::vector<T>& list) {
    return list.empty() ? QString() : textOf(list.front()) + " ...";
}
// Skips empty polygons at the front, so an empty one followed by one that starts at (1, 2) gives
// "(1.000000, 2.000000) ...".
QString textOf(const WfDiffPolygons& polygons) {
    const auto first = std::find_if(polygons.begin(), polygons.end(), [](auto& polygon) { return !polygon.empty(); });
    return first == polygons.end() ? QString() : textOf(*first);
}
// The visitor in valueText() needs an overload for the unset value too; it leaves the cell empty.
QString textOf(std::monostate) {
    return {};
}
QString textOf(bool value) {
    return value ? word(QT_TRANSLATE_NOOP("WfEntityDiffProperties", "是"))
                 : word(QT_TRANSLATE_NOOP("WfEntityDiffProperties", "否"));
}
QString textOf(int value) {
    return QString::number(value);
}
QString textOf(const WfDiffText& text) {
    return text.shown();
}
QString textOf(OdCmEntityColor color) {
    return colorText(color);
}
QString textOf(WfDiffDirection direction) {
    return textOf(direction.degrees);
}
// Takes vectors and scales, which print like points. For a point the overload above is the better
// match, so this doesn't call itself.
template <class T> QString textOf(const T& spatial) {
    return textOf(OdGePoint3d(spatial.x, spatial.y, spatial.z));
}

// Where both hold the same infinity, the difference is NaN and fails the first test, which leaves
// the answer to the second.
template <class Point> bool areClose(const Point& a, const Point& b, double distance) {
    return (a - b).length() <= distance || a == b;
}

WfDiffValue plainText(const QString& text) {
    return WfDiffText{text, false, {}};
}

/// The numbers of a point, vector or scale; no more than the value has.
std::vector<double> coordinatesOf(const WfDiffValue& value) {
    return std::visit(
        [](const auto& held) -> std::vector<double> {
            using Held = std::decay_t<decltype(held)>;
            // The branch is chosen at compile time, as held.x wouldn't compile for a bool. Every
            // other kind gives an empty list, by which addProperty() knows that there are no axes
            // to split.
            if constexpr (std::is_same_v<Held, OdGePoint2d>)
                return {held.x, held.y};
            else if constexpr (std::is_same_v<Held, OdGePoint3d> || std::is_same_v<Held, OdGeVector3d> ||
                               std::is_same_v<Held, OdGeScale3d>)
                return {held.x, held.y, held.z};
            else
                return {};
        },
        value);
}

// An int or a bool gives nothing here, so addProperty() compares it as a whole value and not
// within kTolerance.
std::optional<double> numberOf(const WfDiffValue& value) {
    if (const auto* direction = std::get_if<WfDiffDirection>(&value))
        return direction->degrees;
    const auto* number = std::get_if<double>(&value);
    return number ? std::optional(*number) : std::nullopt;
}

// Past the end there is no number: a 2D point beside a 3D one gets a Z row with one side unset.
std::optional<double> at(const std::vector<double>& list, size_t index) {
    return index < list.size() ? std::optional(list[index]) : std::nullopt;
}

/// Chinese needs no blank between words.
QString joined(const QString& word, const QString& next) {
    // Neither text may be empty, since back() and front() each read a character. A single touching
    // character from 0x80 upwards is enough to leave out the blank.
    const bool areLatin = word.back().unicode() < 0x80 && next.front().unicode() < 0x80;
    return areLatin ? word + ' ' + next : word + next;
}

// The borders between polygons are lost: one of 3 points and one of 4 become elements 1 to 7 in
// compareElements().
Polygon joined(const WfDiffPolygons& polygons) {
    Polygon points;
    for (const Polygon& polygon : polygons)
        points.insert(points.end(), polygon.begin(), polygon.end());
    return points;
}

} // namespace

// Only kByColor shows its parts. Two colours with different indexes both read "ByIndex", so equal
// texts don't prove equal colours.
QString colorText(OdCmEntityColor color) {
    switch (color.colorMethod()) {
    case OdCmEntityColor::kByLayer: return "ByLayer";
    case OdCmEntityColor::kByBlock: return "ByBlock";
    case OdCmEntityColor::kByColor: return QString("(%1,%2,%3)").arg(color.red()).arg(color.green()).arg(color.blue());
    case OdCmEntityColor::kByACI: return "ByIndex";
    case OdCmEntityColor::kByPen: return "Pen";
    case OdCmEntityColor::kForeground: return "Foreground";
    case OdCmEntityColor::kByDgnIndex: return "DgnIndex";
    default: return "None";
    }
}

void WfEntityDiffProperties::compare(const WfEntityPropertySet& first, const WfEntityPropertySet& second) {
    m_rows.clear();
    // Set before the early return, so that it also holds for two empty sets, which leave the table
    // without rows.
    m_oneSideMissing = first.isEmpty() || second.isEmpty();
    if (first.isEmpty() && second.isEmpty())
        return;
    const QString firstType = diffTypeName(first.entity()), secondType = diffTypeName(second.entity());
    addRow(word(QT_TRANSLATE_NOOP("WfEntityDiffProperties", "CAD图形类型")), plainText(firstType),
           plainText(secondType), firstType == secondType);
    // Sets of different kinds can't be matched by position, so the table ends with the type row.
    // m_oneSideMissing is tested first because a missing entity has no kind to read.
    if (!m_oneSideMissing && first.entity().data()->kind != second.entity().data()->kind)
        return;

    const WfEntityPropertySet& present = first.isEmpty() ? second : first;
    // Relies on two sets of one kind listing the same properties in the same order: position i is
    // read from both, while title, group and flags come from `present`.
    for (size_t i = 0; i < present.properties().size(); ++i) {
        const WfEntityPropertySet::Property& property = present.properties()[i];
        // An entity that only the second side has goes by isShownIfAdded; one that the first side
        // has, alone or in a pair, goes by isShown.
        if (first.isEmpty() ? !property.isShownIfAdded : !property.isShown)
            continue;
        addProperty(property, first.isEmpty() ? WfDiffValue() : first.properties()[i].value,
                    second.isEmpty() ? WfDiffValue() : second.properties()[i].value);
    }
    addNamedValues(first, second);
}

void WfEntityDiffProperties::addNamedValues(const WfEntityPropertySet& first, const WfEntityPropertySet& second) {
    using NamedValue = WfEntityPropertySet::NamedValue;
    // Tells two kinds of absence apart: an entity without this name says so in words, while a
    // missing entity leaves the cell unset.
    const auto valueOn = [](const WfEntityPropertySet& side, const WfDiffText* value) {
        return value            ? WfDiffValue(*value)
               : side.isEmpty() ? WfDiffValue()
                                : plainText(word(QT_TRANSLATE_NOOP("WfEntityDiffProperties", "无此属性")));
    };
    // Equality goes by identity() and not by the shown text. A name that only one side has is
    // never equal.
    const auto add = [&](const NamedValue& named, const WfDiffText* one, const WfDiffText* other) {
        addHeader(diffWord(named.group));
        addRow(named.name, valueOn(first, one), valueOn(second, other),
               one && other && one->identity() == other->identity());
    };
    const std::vector<NamedValue>&ours = first.namedValues(), &theirs = second.namedValues();
    for (size_t i = 0; i < ours.size(); ++i)
        add(ours[i], &ours[i].value, WfDiffTr::partnerOf(ours, i, theirs));
    // What has a partner already got its row in the first pass and would be listed twice without
    // this test.
    for (size_t i = 0; i < theirs.size(); ++i) {
        if (!WfDiffTr::partnerOf(theirs, i, ours))
            add(theirs[i], nullptr, &theirs[i].value);
    }
}

void WfEntityDiffProperties::addProperty(const WfEntityPropertySet::Property& property, const WfDiffValue& first,
                                         const WfDiffValue& second) {
    // Comes before addHeader(), so that a group whose values are all unset leaves no lone header.
    if (!hasValue(first) && !hasValue(second))
        return;
    addHeader(diffWord(property.group));
    const QString title = diffWord(property.title);
    const std::vector<double> ours = coordinatesOf(first), theirs = coordinatesOf(second);
    // One side with coordinates is enough to split the row by axis; the other side's cells then
    // stay unset.
    if (ours.empty() && theirs.empty()) {
        const std::optional<double> one = numberOf(first), other = numberOf(second);
        if (!one && !other)
            return addRow(title, first, second, isSameValue(first, second));
        // The kind is read from a side that has a number, since the other may be unset.
        const bool isDirection = std::holds_alternative<WfDiffDirection>(one ? first : second);
        return addNumber(title, one, other, isDirection);
    }
    static constexpr const char* kAxes[] = {QT_TRANSLATE_NOOP("WfEntityDiffProperties", "X"),
                                            QT_TRANSLATE_NOOP("WfEntityDiffProperties", "Y"),
                                            QT_TRANSLATE_NOOP("WfEntityDiffProperties", "Z")};
    // This property has the axis letter in front: a title "Size" would give "X Size" here and
    // "Size X" elsewhere.
    constexpr int kReferenceScale = 78;
    for (size_t axis = 0; axis < std::max(ours.size(), theirs.size()); ++axis) {
        const QString letter = word(kAxes[axis]);
        addNumber(property.id == kReferenceScale ? joined(letter, title) : joined(title, letter), at(ours, axis),
                  at(theirs, axis));
    }
}

void WfEntityDiffProperties::compareElements(const WfEntityDiffProperties& table, int row) {
    // A copy and not a reference, so that the row outlives m_rows.clear() even if `table` is this
    // object.
    const Row list = table.row(row);
    m_rows.clear();
    m_oneSideMissing = !hasValue(list.first) || !hasValue(list.second);
    // Carries the name of the list in both columns. It is marked as a header, so its false isEqual
    // doesn't stand for a difference.
    m_rows.push_back({word(QT_TRANSLATE_NOOP("WfEntityDiffProperties", "序号")), plainText(list.name),
                      plainText(list.name), false, true});
    const auto addElements = [this](const auto& first, const auto& second) {
        // The longer list sets the number of rows: with 3 and 5 elements, rows 4 and 5 have an
        // unset first side and count as different.
        for (size_t i = 0; i < std::max(first.size(), second.size()); ++i) {
            const WfDiffValue one = i < first.size() ? WfDiffValue(first[i]) : WfDiffValue();
            const WfDiffValue other = i < second.size() ? WfDiffValue(second[i]) : WfDiffValue();
            // The hasValue() tests must stay in front, as they keep first[i] and second[i] from
            // being read past the end.
            addRow(QString::number(i + 1), one, other,
                   hasValue(one) && hasValue(other) && areClose(first[i], second[i], kTolerance));
        }
    };
    // Called once for each list type, and does nothing for a type that neither side holds. `none`
    // names the type and also serves as the empty list of a side without one.
    const auto add = [&](auto none) {
        using List = decltype(none);
        const auto *first = std::get_if<List>(&list.first), *second = std::get_if<List>(&list.second);
        if (!first && !second)
            return;
        if constexpr (std::is_same_v<List, WfDiffPolygons>)
            addElements(joined(first ? *first : none), joined(second ? *second : none));
        else
            addElements(first ? *first : none, second ? *second : none);
    };
    add(std::vector<double>());
    add(std::vector<OdGePoint2d>());
    add(std::vector<OdGePoint3d>());
    add(WfDiffPolygons());
}

bool WfEntityDiffProperties::isList(int row) const {
    const auto isListValue = [](const WfDiffValue& value) {
        return std::holds_alternative<std::vector<double>>(value) ||
               std::holds_alternative<std::vector<OdGePoint2d>>(value) ||
               std::holds_alternative<std::vector<OdGePoint3d>>(value) || std::holds_alternative<WfDiffPolygons>(value);
    };
    // Either side will do, because the other may be unset.
    return isListValue(this->row(row).first) || isListValue(this->row(row).second);
}

QString WfEntityDiffProperties::valueText(int row, Column column) const {
    const Row& cells = this->row(row);
    return column == Name ? cells.name
                          : std::visit([](const auto& value) { return textOf(value); },
                                       column == First ? cells.first : cells.second);
}

std::optional<OdCmEntityColor> WfEntityDiffProperties::color(int row, Column column) const {
    const Row& cells = this->row(row);
    // For Name this looks at the second cell, so the test of the column below is what keeps a
    // colour out of the names.
    const auto* color = std::get_if<OdCmEntityColor>(column == First ? &cells.first : &cells.second);
    return color && column != Name ? std::optional(*color) : std::nullopt;
}

// Callers ask for the header ahead of each row, and only the first call for a name adds it.
void WfEntityDiffProperties::addHeader(const QString& name) {
    if (std::none_of(m_rows.begin(), m_rows.end(), [&](const Row& row) { return row.name == name; }))
        m_rows.push_back({name, {}, {}, false, true});
}

void WfEntityDiffProperties::addRow(const QString& name, WfDiffValue first, WfDiffValue second, bool isEqual) {
    m_rows.push_back({name, std::move(first), std::move(second), isEqual, false});
}

void WfEntityDiffProperties::addNumber(const QString& name, std::optional<double> first, std::optional<double> second,
                                       bool isDirection) {
    const auto asValue = [](std::optional<double> number) { return number ? WfDiffValue(*number) : WfDiffValue(); };
    // Directions are compared round the circle: 359.9995 and 0.0002 differ by 359.9993, which
    // std::remainder turns into -0.0007, within the tolerance. A number missing on either side
    // makes the row unequal.
    const bool isEqual =
        first && second &&
        areClose(isDirection ? std::remainder(*first - *second, 360) : *first - *second, 0, kTolerance);
    addRow(name, asValue(first), asValue(second), isEqual);
}
