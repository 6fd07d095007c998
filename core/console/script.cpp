#include "core/console/script.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <QStringList>
#include <QTextCodec>

namespace {

constexpr int kMaxArguments = 21;

class ScriptExpander {
    Q_DECLARE_TR_FUNCTIONS(OdqConsoleTab)

public:
    ScriptExpander(const QString& fileName, const std::function<QString()>& nextArgument)
        : m_fileName(fileName), m_nextArgument(nextArgument) {}

    /// Replaces the references in `line`; returns what is wrong with one, or an empty text.
    QString expand(QString& line) {
        static const QRegularExpression kReference("%(\\d+)");
        QRegularExpressionMatch match;
        for (int at = line.indexOf(kReference, 0, &match); at >= 0; at = line.indexOf(kReference, at, &match)) {
            const int number = match.captured(1).toInt();
            const bool isValid = number >= 1 && number <= kMaxArguments;
            QString value = isValid ? argument(number) : QString();
            // Nobody forgets the twentieth argument alone: "100%20.dwg" is a name.
            const bool isInName = at > 0 && !line[at - 1].isSpace() && line[at - 1] != u'"';
            const bool isForgotten = isValid && m_arguments.indexOf(QString()) == number - 1;
            if (value.isEmpty() && isInName && !isForgotten) {
                at = match.capturedEnd();
                continue;
            }
            if (!isValid)
                return tr("Invalid parameter value \"%1\" at \"%2\"").arg(m_fileName, line.mid(at));
            // Without it, the name of a file may well be that of another one.
            if (value.isEmpty())
                return tr("脚本\"%1\"在\"%2\"处缺少参数。").arg(m_fileName, line.mid(at));
            if (line.leftRef(at).count(u'"') % 2 == 1)
                value.remove(u'"');
            line.replace(at, match.capturedEnd() - at, value);
            at += value.size();
        }
        return {};
    }

private:
    QString argument(int number) {
        while (m_arguments.size() < number)
            m_arguments.append(m_nextArgument());
        return m_arguments[number - 1];
    }

    const QString& m_fileName;
    const std::function<QString()>& m_nextArgument;
    QStringList m_arguments;
};

/// Where a comment begins. A semicolon within a name, or in quotes, is a part of it.
int commentIn(const QString& line) {
    const auto isQuoted = [&](int at) { return line.leftRef(at).count(u'"') % 2 == 1 && line.indexOf(u'"', at) > 0; };
    int at = line.indexOf(u';');
    while (at > 0 && (!line[at - 1].isSpace() || isQuoted(at)))
        at = line.indexOf(u';', at + 1);
    return at;
}

} // namespace

ScriptText expandScript(const QByteArray& contents, const QString& fileName,
                        const std::function<QString()>& nextArgument) {
    ScriptExpander expander(fileName, nextArgument);
    QStringList lines;
    std::vector<int> numbers;
    int number = 0;
    const QTextCodec* codec = QTextCodec::codecForUtfText(contents, QTextCodec::codecForName("UTF-8"));
    for (const QString& written : codec->toUnicode(contents).split(u'\n')) {
        ++number;
        QString line = written.left(commentIn(written)).trimmed();
        if (line.isEmpty())
            continue;
        if (const QString error = expander.expand(line); !error.isEmpty())
            return {{}, {}, error};
        lines.append(line);
        numbers.push_back(number);
    }
    // Line ends stay: an answer that may hold blanks takes the rest of its line, and no more.
    return {lines.join(u'\n'), numbers, {}};
}
