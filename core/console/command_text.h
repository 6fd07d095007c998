#pragma once

#include "core/console/script.h"
#include "kit/ed/string_io.h"

/// Something to run, in either of its forms: a line as a person writes it, or one command with finished answers.
class CommandText {
public:
    CommandText() = default;
    static CommandText fromText(const QString& text, bool echo);
    /// Of somebody who goes on in the command line when it has run.
    static CommandText fromTyping(const QString& text);
    static CommandText fromWords(QStringList words, bool echo);
    static CommandText fromScript(const ScriptText& script, const QString& file);

    bool isEmpty() const { return m_text.isEmpty() && m_words.isEmpty(); }
    bool isWords() const { return !m_words.isEmpty(); }
    bool echo() const { return m_echo; }
    bool isTyped() const { return m_isTyped; }
    /// It began with "^C".
    bool cancelsFirst() const { return m_cancelsFirst; }
    /// The first word, in lower case.
    QString commandName() const;
    /// Without the leading "^C" and apostrophes. For showing only.
    QString text() const { return createStream()->text(); }
    ExStringIOPtr createStream() const;
    /// "FILE:LINE" of what comes next in a stream that was made of a script; else empty.
    QString placeIn(const ExStringIO& stream) const;

    bool operator==(const CommandText& other) const;

private:
    QString m_text;
    QStringList m_words;
    bool m_echo = false;
    bool m_cancelsFirst = false;
    bool m_isTyped = false;
    QString m_file;
    std::vector<int> m_lines; ///< In the file, by those of the text.
};

inline constexpr char kCancelMark[] = "^C";

/// Passes over every "^C" that the stream begins with; false when there is none.
bool skipCancelMarks(ExStringIO& stream);

/// The reason of an OdEdCancel by which running commands make way; it carries what is to run once they have ended.
class OdErrorExecuteCommandAfterCancelContext : public OdErrorContext {
public:
    explicit OdErrorExecuteCommandAfterCancelContext(CommandText command)
        : OdErrorContext(eExtendedError, command.text()), m_command(std::move(command)) {}

    /// Empty when nothing follows.
    const CommandText& command() const { return m_command; }

private:
    CommandText m_command;
};
