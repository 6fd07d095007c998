/*
 * Creates an empty drawing, metric unless --imperial is given, and saves it as kDHL_CURRENT unless
 * --version names another release.
 */
#include "kit/db/host_services.h"
#include "tools/drawing/subcommand.h"

int runNew(Arguments& arguments) {
    const auto measurement =
        arguments.takeFlag("--imperial") ? OdDbHostAppServices::kEnglish : OdDbHostAppServices::kMetric;
    const SaveArguments target(arguments);
    target.save(*hostServices().createDatabase(true, measurement), arguments.takeFiles(1).first(), OdDb::kDHL_CURRENT);
    return 0;
}
