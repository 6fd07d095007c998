// The program that people start. It only finds the core library, which holds the whole application, and runs it.

#include "core/app/entry_points.h"
#include "core/services/product.h"
#include "platform/program_path.h"

#include <QLibrary>

#include <cstdio>

int main(int argc, char** argv) {
    QString firstError;
    for (const char* place : {"/WrenfelCore", "/../lib/WrenfelCore"}) {
        QLibrary library(executableFolder() + place);
        if (const QFunctionPointer mainRoutine = library.resolve("WFFunc11"))
            return reinterpret_cast<decltype(&WFFunc11)>(mainRoutine)(Product::fullVariant, argc, argv);
        if (firstError.isEmpty())
            firstError = library.errorString();
    }
    std::fprintf(stderr, "%s can't start: %s\n", Product::name, qPrintable(firstError));
    return ExitCode::failure;
}
