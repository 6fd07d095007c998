#include "core/console/prompt.h"

#include <QCoreApplication>

namespace {

QString link(const QString& answer, const QString& shown) {
    return QStringLiteral("<a href=\"%1\">%2</a>").arg(answer.toHtmlEscaped(), shown.toHtmlEscaped());
}

QString optionListHtml(const QString& list, const OdEdKeywords& keywords) {
    QStringList options = list.split(u'/', Qt::SkipEmptyParts);
    for (QString& option : options) {
        const QString keyword = matchKeyword(keywords, option);
        option = keyword.isEmpty() ? option.toHtmlEscaped() : link(keyword, option);
    }
    return u'[' + options.join(u'/') + u']';
}

QString optionListsHtml(const QString& text, const OdEdKeywords& keywords) {
    QString html;
    int done = 0;
    for (;;) {
        const int open = text.indexOf(u'[', done);
        const int close = open < 0 ? -1 : text.indexOf(u']', open);
        if (close < 0)
            return html + text.mid(done).toHtmlEscaped();
        html += text.mid(done, open - done).toHtmlEscaped();
        html += optionListHtml(text.mid(open + 1, close - open - 1), keywords);
        done = close + 1;
    }
}

} // namespace

QString commandPromptText() {
    return QCoreApplication::translate("OdqConsoleTab", "命令");
}

QString promptLine(const QString& text) {
    QString line = text.trimmed();
    if (line.size() > 1 && line.endsWith(u':'))
        line.chop(1);
    const bool isSentence = !line.isEmpty() && QStringView(u".!?。！？").contains(line.back()); // not translated
    return line + (isSentence ? " " : ": ");
}

QString promptHtml(const QString& line, const OdEdKeywords& keywords) {
    const int open = line.indexOf(u'<');
    const int close = line.lastIndexOf(u'>');
    if (open < 0 || close <= open + 1)
        return optionListsHtml(line, keywords);

    const QString shown = line.mid(open + 1, close - open - 1);
    const QString keyword = matchKeyword(keywords, shown);
    return optionListsHtml(line.left(open), keywords) + "&lt;" + link(keyword.isEmpty() ? shown : keyword, shown) +
           "&gt;" + optionListsHtml(line.mid(close + 1), keywords);
}

QString matchKeyword(const OdEdKeywords& keywords, const QString& option) {
    QString found;
    for (const QString& keyword : keywords.words()) {
        if (!option.contains(keyword, Qt::CaseInsensitive))
            continue;
        found = keyword;
        if (keyword.size() == option.size())
            break;
    }
    return found;
}
