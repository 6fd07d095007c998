/*
 * Prints the text dump of one drawing on standard output.
 */
#include "kit/db/dump.h"

#include "tools/drawing/subcommand.h"

int runDump(Arguments& arguments) {
    print(dumpDrawing(*openDrawing(arguments.takeFiles(1).first())));
    return 0;
}
