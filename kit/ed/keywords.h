#pragma once

#include <QStringList>

/// The keywords that a request accepts besides its value. The capitals of a keyword are its abbreviation:
/// "ALl" takes "al", "sEttings" takes "e" and "se", "true" needs the whole word.
class OdEdKeywords {
public:
    OdEdKeywords() = default;
    /// A blank-separated list.
    OdEdKeywords(const QString& list);
    OdEdKeywords(const char* list) : OdEdKeywords(QString::fromUtf8(list)) {}
    /// For keywords that may hold blanks, such as names out of a drawing.
    OdEdKeywords(QStringList words) : m_words(std::move(words)) {}

    bool isEmpty() const { return m_words.isEmpty(); }
    const QStringList& words() const { return m_words; }

    /// The index of the keyword that `text` stands for, or -1. An equal keyword wins, then the first one.
    int match(const QString& text) const;
    /// Throws OdEdKeyword when `text` stands for a keyword.
    void throwIfMatched(const QString& text) const;

private:
    QStringList m_words;
};
