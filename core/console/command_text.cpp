/*
 * Brings lines, word lists and scripts into one form, from which a fresh stream of answers can be
 * made at any time. Typed lines and scripts go through fromText, which strips the leading marks
 * and keeps their meaning as flags.
 */
#include "core/console/command_text.h"

#include <tuple>

bool skipCancelMarks(ExStringIO& stream) {
    bool any = false;
    while (stream.skip(kCancelMark))
        any = true;
    return any;
}

CommandText CommandText::fromText(const QString& text, bool echo) {
    const ExStringIOPtr stream = ExStringIO::create(text);
    CommandText command;
    command.m_cancelsFirst = skipCancelMarks(*stream);
    while (stream->skip("'"))
        echo = false;
    // Marks count on either side of the apostrophes: "^C'line" and "'^Cline" both give "line",
    // cancelling first and without echo.
    command.m_cancelsFirst |= skipCancelMarks(*stream);
    command.m_text = stream->text();
    command.m_echo = echo;
    return command;
}

CommandText CommandText::fromTyping(const QString& text) {
    CommandText command = fromText(text, true);
    command.m_isTyped = true;
    return command;
}

CommandText CommandText::fromWords(QStringList words, bool echo) {
    CommandText command;
    // The whole first word goes, so "^C" has to stand alone in it. value(0) makes an empty list
    // harmless.
    command.m_cancelsFirst = words.value(0).startsWith(kCancelMark);
    if (command.m_cancelsFirst)
        words.removeFirst();
    command.m_words = std::move(words);
    command.m_echo = echo;
    return command;
}

CommandText CommandText::fromScript(const ScriptText& script, const QString& file) {
    CommandText command = fromText(script.text, true);
    command.m_file = file;
    command.m_lines = script.lines;
    return command;
}

QString CommandText::placeIn(const ExStringIO& stream) const {
    // Counted from the end, since what came first may be gone.
    const int line = int(m_lines.size()) - 1 - stream.linesLeft();
    // Of 5 lines with 2 left, index 5 - 1 - 2 = 2 is the third. Text that is no script has no
    // lines and gives a negative index.
    return line < 0 ? QString() : m_file + ':' + QString::number(m_lines[size_t(line)]);
}

QString CommandText::commandName() const {
    return createStream()->nextWord().toLower();
}

ExStringIOPtr CommandText::createStream() const {
    return isWords() ? ExStringIO::createFromWords(m_words) : ExStringIO::create(m_text);
}

bool CommandText::operator==(const CommandText& other) const {
    // Whether it was typed, and its place in a file, make no difference.
    return std::tie(m_text, m_words, m_echo, m_cancelsFirst) ==
           std::tie(other.m_text, other.m_words, other.m_echo, other.m_cancelsFirst);
}
