#include "tools/drawing/subcommand.h"

int runConvert(Arguments& arguments) {
    const SaveArguments target(arguments);
    const QStringList files = arguments.takeFiles(2);
    const OdDbDatabasePtr database = openDrawing(files.first());
    // Old files may hold what their version doesn't know, and R12 is the oldest that other programs still read.
    target.save(*database, files.last(), std::max(database->originalFileVersion(), OdDb::vR12));
    return 0;
}
