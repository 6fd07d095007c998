/*
 * Cuts and fills text in single passes from left to right.
 */
#include "kit/base/string.h"

OdString OdString::untilNull() const {
    // Without a null character indexOf() gives -1, and left(-1) is the whole text.
    return left(indexOf(QChar(0)));
}

OdString OdString::format(const QString& pattern, std::initializer_list<QString> arguments) {
    OdString result;
    auto argument = arguments.begin();
    for (int i = 0; i < pattern.size(); ++i) {
        const QStringView rest = QStringView(pattern).mid(i);
        if (rest.startsWith(u"%ls")) {
            // A placeholder with no argument left vanishes from the result; surplus arguments are
            // ignored.
            if (argument != arguments.end())
                result += *argument++;
            i += 2;
            continue;
        }
        result += pattern[i];
        if (rest.startsWith(u"%%"))
            ++i;
    }
    return result;
}
