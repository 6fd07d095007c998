/*
 * Makes worksheet names by blanking forbidden characters, cutting to length and counting up until
 * a name is free. A name counts as taken from the moment it is given out.
 */
#include "core/spreadsheet/sheet_names.h"

#include "core/spreadsheet/cell_text.h"

namespace {

constexpr int kLongest = 31;

// Cuts again while the end is an apostrophe, which a worksheet name can't end with, or the first
// half of a split surrogate pair.
QString shortened(const QString& text, int length) {
    const QString start = text.left(length);
    return start.endsWith(u'\'') || (!start.isEmpty() && start.back().isHighSurrogate()) ? shortened(start, length - 1)
                                                                                         : start;
}

/// Blanks stand for what a name can't hold.
QString allowedName(QString name) {
    name = storableText(name);
    for (QChar& sign : name) {
        if (sign < ' ' || QStringLiteral("[]:*?/\\\x7F").contains(sign))
            sign = ' ';
    }
    while (name.startsWith(u'\''))
        name.remove(0, 1);
    return name;
}

} // namespace

WfSheetNames::WfSheetNames(const QStringList& taken) {
    for (const QString& name : taken)
        take(name);
}

bool WfSheetNames::take(const QString& name) {
    const int count = m_taken.size();
    // The set grows just when the name is new, which tells whether it was free.
    return m_taken.insert(name.toCaseFolded()), m_taken.size() > count;
}

QString WfSheetNames::next(const QString& wanted, const QString& suffix) {
    constexpr int kLongestBase = 27;
    const QString base = shortened(allowedName(wanted), kLongestBase);
    const bool isNamed = !base.trimmed().isEmpty();
    // The count goes on from the last request, so a second "Plan" tries "Plan2" at once. Requests
    // with nothing usable share the empty key.
    int& count = m_lastCount[isNamed ? (base + suffix).toCaseFolded() : QString()];
    for (;;) {
        const QString number = ++count == 1 && isNamed ? QString() : QString::number(count);
        const QString name =
            isNamed ? shortened(base, kLongest - suffix.size() - number.size()) + suffix + number : "Sheet" + number;
        if (take(name))
            return name;
    }
}
