#include "kit/ed/keywords.h"

#include "kit/base/error.h"

namespace {

bool abbreviates(const QString& text, const QString& keyword) {
    QString capitals;
    int shortestBeginning = 0;
    for (int i = 0; i < keyword.size(); ++i) {
        if (keyword[i].isUpper()) {
            capitals += keyword[i];
            shortestBeginning = i + 1;
        }
    }
    if (capitals.isEmpty())
        return false;
    return capitals.compare(text, Qt::CaseInsensitive) == 0 ||
           (text.size() >= shortestBeginning && keyword.startsWith(text, Qt::CaseInsensitive));
}

} // namespace

OdEdKeywords::OdEdKeywords(const QString& list) : m_words(list.split(u' ', Qt::SkipEmptyParts)) {}

int OdEdKeywords::match(const QString& text) const {
    if (text.isEmpty())
        return -1;
    int firstAbbreviated = -1;
    for (int i = 0; i < m_words.size(); ++i) {
        if (m_words[i].compare(text, Qt::CaseInsensitive) == 0)
            return i;
        if (firstAbbreviated < 0 && abbreviates(text, m_words[i]))
            firstAbbreviated = i;
    }
    return firstAbbreviated;
}

void OdEdKeywords::throwIfMatched(const QString& text) const {
    if (const int index = match(text); index >= 0)
        throw OdEdKeyword(index, m_words[index]);
}
