#pragma once

#include "kit/ed/base_io.h"

#include <QStringList>

class ExStringIO;
using ExStringIOPtr = OdSmartPtr<ExStringIO>;

/// Answers out of a prepared text or a list of finished words.
///
/// In a text, white space separates words. A word that begins with `"` runs to the closing quote and keeps its
/// quotes, one that begins with `(` to its closing bracket; `^J` is an empty answer; braces before a word are dropped.
/// Finished words are handed out as they are. Everything that comes from outside (file names, names out of a
/// drawing, links) must travel that way.
class ExStringIO : public OdEdBaseIO {
    OD_RX_CLASS(ExStringIO, OdEdBaseIO, "ExStringIO");

    static ExStringIOPtr create(const QString& text);
    static ExStringIOPtr createFromWords(const QStringList& words);

    bool isEmpty() const { return m_words.isEmpty() && m_position == m_text.size(); }
    /// Whether the next word is made of text and begins with `mark`.
    bool startsWith(const QString& mark) const { return m_text.midRef(m_position).startsWith(mark); }
    /// Whether one of `texts`, in any letter case and on any number of lines, is all that is left.
    bool isOnly(const QStringList& texts) const;
    /// Whether the next word is made of text and the first one of its line.
    bool isAtLineStart() const;
    /// How many lines of text come after that of the next word.
    int linesLeft() const { return m_text.midRef(m_position).count(u'\n'); }
    /// Passes over `mark` and the white space after it, when the text goes on with it.
    bool skip(const QString& mark);
    /// What is left, for showing; finished words that hold blanks are put in quotes.
    QString text() const;
    void setText(const QString& text);
    /// Makes `text` the next thing to be read.
    void prepend(const QString& text);

    /// Empty when nothing is left. With kGstAllowSpaces the word is the rest of its line.
    QString nextWord(OdEd::Options options = 0);

    /// Both raise OdEdCancel when nothing is left: nobody else could answer.
    QString getString(const QString& prompt, OdEd::Options options, OdEdStringTracker* tracker) override;
    OdGePoint3d getPoint(const QString& prompt, OdEd::Options options, OdEdPointTracker* tracker) override;
    void putString(const QString&) override {}
    bool lastAnswerWasFinished() const override { return m_lastWasFinished; }

private:
    void skipSeparators();
    int wordEnd(OdEd::Options options) const;

    QString m_text;
    int m_position = 0; ///< always at a word or at the end
    QStringList m_words;
    bool m_lastWasFinished = false;
};
