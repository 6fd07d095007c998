#include "kit/db/audit.h"

#include "kit/db/host_services.h"
#include "tools/drawing/subcommand.h"

namespace {

class PrintingAudit : public OdDbAuditInfo {
public:
    void printError(const OdString& name, const OdString& value, const OdString& validation,
                    const OdString& defaultValue) override {
        print(QString(name + ": " + value + "; " + validation + "; " + defaultValue + '\n').toUtf8());
    }
    void printInfo(const OdString& text) override { print(text.toUtf8() + '\n'); }
};

} // namespace

int runAudit(Arguments& arguments) {
    PrintingAudit audit;
    hostServices().readFile(arguments.takeFiles(1).first(), &audit);
    return audit.numErrors() > 0;
}
