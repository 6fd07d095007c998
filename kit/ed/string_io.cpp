#include "kit/ed/string_io.h"

namespace {

int blankAfter(const QString& text, int position) {
    while (position < text.size() && !text[position].isSpace())
        ++position;
    return position;
}

int lineEnd(const QString& text, int position) {
    const int end = text.indexOf(u'\n', position);
    return end < 0 ? text.size() : end;
}

/// A quote or bracket that is never closed ends with its line, so that the rest of a script survives.
int closingQuoteEnd(const QString& text, int start) {
    const int limit = lineEnd(text, start);
    const int quote = text.leftRef(limit).indexOf(u'"', start + 1);
    return quote < 0 ? limit : quote + 1;
}

int closingBracketEnd(const QString& text, int start) {
    const int limit = lineEnd(text, start);
    int depth = 0;
    bool quoted = false;
    for (int i = start; i < limit; ++i) {
        if (text[i] == u'"')
            quoted = !quoted;
        else if (!quoted && text[i] == u'(')
            ++depth;
        else if (!quoted && text[i] == u')' && --depth == 0)
            return i + 1;
    }
    return limit;
}

} // namespace

ExStringIOPtr ExStringIO::create(const QString& text) {
    ExStringIOPtr stream = odCreate<ExStringIO>();
    stream->setText(text);
    return stream;
}

ExStringIOPtr ExStringIO::createFromWords(const QStringList& words) {
    ExStringIOPtr stream = odCreate<ExStringIO>();
    stream->m_words = words;
    return stream;
}

bool ExStringIO::skip(const QString& mark) {
    if (!startsWith(mark))
        return false;
    m_position += mark.size();
    skipSeparators();
    return true;
}

bool ExStringIO::isOnly(const QStringList& texts) const {
    // Each prompt of a script asks this, and scripts may be long.
    constexpr int kLongest = 80;
    return m_words.isEmpty() && m_text.size() - m_position <= kLongest &&
           texts.contains(m_text.mid(m_position).simplified(), Qt::CaseInsensitive);
}

bool ExStringIO::isAtLineStart() const {
    int start = m_position;
    while (start > 0 && m_text[start - 1].isSpace() && m_text[start - 1] != u'\n')
        --start;
    return m_position < m_text.size() && (start == 0 || m_text[start - 1] == u'\n');
}

QString ExStringIO::text() const {
    QStringList parts;
    if (m_position < m_text.size())
        parts.append(m_text.mid(m_position).trimmed());
    for (const QString& word : m_words)
        parts.append(word.isEmpty() || word.contains(u' ') ? u'"' + word + u'"' : word);
    return parts.join(u' ');
}

void ExStringIO::setText(const QString& text) {
    m_words.clear();
    m_text = text;
    m_position = 0;
    skipSeparators();
}

void ExStringIO::prepend(const QString& text) {
    m_text = text + u'\n' + m_text.mid(m_position);
    m_position = 0;
    skipSeparators();
}

QString ExStringIO::nextWord(OdEd::Options options) {
    m_lastWasFinished = m_position == m_text.size() && !m_words.isEmpty();
    if (m_lastWasFinished)
        return m_words.takeFirst();
    if (isEmpty())
        return {};

    const int end = wordEnd(options);
    const QString word = m_text.mid(m_position, end - m_position).trimmed();
    m_position = end;
    skipSeparators();
    return word == u"^J" ? QString() : word;
}

QString ExStringIO::getString(const QString&, OdEd::Options options, OdEdStringTracker*) {
    if (isEmpty() && options != OdEd::kGstNeverWait)
        throw OdEdCancel();
    return nextWord(options);
}

OdGePoint3d ExStringIO::getPoint(const QString& prompt, OdEd::Options, OdEdPointTracker*) {
    throw OdEdOtherInput(getString(prompt, 0, nullptr));
}

void ExStringIO::skipSeparators() {
    for (; m_position < m_text.size(); ++m_position) {
        const QChar next = m_text.at(m_position);
        const bool loneClosingBrace = next == u'}' && blankAfter(m_text, m_position) == m_position + 1;
        if (!next.isSpace() && next != u'{' && !loneClosingBrace)
            return;
    }
}

int ExStringIO::wordEnd(OdEd::Options options) const {
    const bool isQuoted = m_text[m_position] == u'"';
    if (options & OdEd::kGstAllowSpaces && !(isQuoted && options & OdEd::kGstMayBeQuoted))
        return lineEnd(m_text, m_position);
    if (isQuoted)
        return closingQuoteEnd(m_text, m_position);
    if (m_text[m_position] == u'(')
        return closingBracketEnd(m_text, m_position);
    return blankAfter(m_text, m_position);
}
