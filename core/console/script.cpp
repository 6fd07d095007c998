#include "core/console/script.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <QStringList>

namespace {

constexpr int kMaxArguments = 21;

class ScriptExpander {
    Q_DECLARE_TR_FUNCTIONS(OdqConsoleTab)

public:
    ScriptExpander(const QString& fileName, const std::function<QString()>& nextArgument)
        : m_fileName(fileName), m_nextArgument(nextArgument) {}

    /// Replaces the references in `line`; returns what is wrong with one, or an empty text.
    QString expand(QString& line) {
        static const QRegularExpression kDigits("(\\d+)");
        for (int at = line.indexOf(u'%'); at >= 0; at = line.indexOf(u'%', at)) {
            const QRegularExpressionMatch match = kDigits.match(line, at + 1);
            if (!match.hasMatch())
                return tr("Syntax error in file \"%1\" at \"%2\"").arg(m_fileName, line.mid(at));
            const int number = match.captured().toInt();
            if (number < 1 || number > kMaxArguments)
                return tr("Invalid parameter value \"%1\" at \"%2\"").arg(m_fileName, line.mid(at));

            QString value = argument(number);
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

} // namespace

ScriptText expandScript(const QString& contents, const QString& fileName,
                        const std::function<QString()>& nextArgument) {
    ScriptExpander expander(fileName, nextArgument);
    QStringList lines;
    for (const QString& written : contents.split(u'\n')) {
        QString line = written.left(written.indexOf(u';')).trimmed();
        if (line.isEmpty())
            continue;
        if (const QString error = expander.expand(line); !error.isEmpty())
            return {{}, error};
        lines.append(line);
    }
    // Line ends stay: an answer that may hold blanks takes the rest of its line, and no more.
    return {lines.join(u'\n'), {}};
}
