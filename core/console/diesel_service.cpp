#include "core/console/diesel_service.h"

#include "core/console/console_tab.h"
#include "core/console/variables.h"
#include "kit/db/database.h"
#include "kit/ed/diesel.h"

namespace {

class OdqDieselServiceImpl : public OdDieselService {
public:
    explicit OdqDieselServiceImpl(const OdDbCommandContext* context)
        : m_context(context), m_database(context ? context->database() : nullptr) {}

    std::optional<QString> variable(const QString& name) const override {
        const QLatin1String commandTest("iscmd(");
        if (!name.startsWith(commandTest, Qt::CaseInsensitive))
            return m_context ? variableText(*m_context, name) : std::nullopt;
        const QString command = name.mid(commandTest.size()).section(u')', 0, 0);
        if (command.isEmpty())
            return std::nullopt;
        return odedRegCmds()->lookupCmd(command) ? "1" : "0";
    }

    std::optional<QString> environmentValue(const QString& name) const override {
        const QByteArray key = name.toLocal8Bit();
        return qEnvironmentVariableIsSet(key) ? std::optional(qEnvironmentVariable(key)) : std::nullopt;
    }

    std::optional<QString> documentProperty(const QString& name) const override {
        if (!m_database)
            return std::nullopt;
        const SummaryInfoData& summary = m_database->header().summary;
        std::vector<SummaryInfoData::Pair> properties = {
            {"TITLE", summary.title},
            {"SUBJECT", summary.subject},
            {"AUTHOR", summary.author},
            {"KEYWORDS", summary.keywords},
            {"COMMENTS", summary.comments},
            {"LASTSAVEDBY", summary.lastSavedBy},
            {"REVISIONNUMBER", summary.revisionNumber},
            {"HYPERLINKBASE", m_database->header().vars.hyperlinkbase},
        };
        for (const auto& custom : summary.custom)
            properties.push_back({u'%' + custom.key, custom.value});
        for (const auto& property : properties) {
            if (property.key == name)
                return property.value;
        }
        return std::nullopt;
    }

    OdDbUnitsFormatter unitsFormatter() const override {
        return m_database ? OdDbUnitsFormatter(*m_database) : OdDbUnitsFormatter();
    }

private:
    const OdDbCommandContext* m_context;
    const OdDbDatabase* m_database;
};

void printError(OdqConsoleTab& tab, const QString& expression, int column) {
    tab.putString(OdqConsoleTab::tr("*** Diesel error at colunm %1 in next expression ***:").arg(column));
    if (column > 1)
        tab.putString(QString(column - 1, u' ') + u'v');
    tab.putString(expression);
}

} // namespace

QString evaluateDieselIn(OdqConsoleTab* tab, const QString& expression) {
    if (!expression.contains("$("))
        return expression;
    const int macro = expression.indexOf("$m=", 0, Qt::CaseInsensitive);
    const int offset = macro >= 0 ? macro + 3 : expression.startsWith("m=", Qt::CaseInsensitive) ? 2 : 0;

    const OdqDieselServiceImpl service(tab ? &tab->commandContext() : nullptr);
    const OdDieselResult result = odDieselEvaluate(expression.mid(offset), service);
    if (result.ok())
        return expression.left(std::max(macro, 0)) + result.text;
    if (tab)
        printError(*tab, expression, offset + result.errorColumn);
    return {};
}
