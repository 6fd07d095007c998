// Lists, checks and rewrites drawings from the command line.

#include "kit/runtime/runtime.h"
#include "tools/drawing/subcommand.h"

#include <QCoreApplication>

#include <clocale>

namespace {

// The usage serves three ends: its first word is what run() compares, --help prints it whole, and
// Arguments shows it when the words don't fit.
struct Subcommand {
    const char* usage; ///< Begins with the name.
    const char* purpose;
    int (*run)(Arguments&);
};

// The options named here are only text for the user. Each run function takes its own from
// Arguments, so a new option needs a change in both places.
constexpr Subcommand kSubcommands[] = {
    {"info FILE", "what a drawing holds, as JSON", runInfo},
    {"dump FILE", "every object with all its properties, made for diff", runDump},
    {"audit FILE", "the faults of a drawing; exit code 1 if it has any", runAudit},
    {"convert IN OUT [--version R9|R10|R12|R13|R14|2000|2004|2007|2010|2013|2018] [--binary]",
     "writes it as DWG or DXF, by the suffix of OUT", runConvert},
    {"new OUT [--imperial] [--version VERSION] [--binary]", "writes an empty drawing", runNew},
    {"picture FILE OUT.png [--layout NAME] [--size WxH] [--window x0,y0,x1,y1 | --saved-view] [--background RRGGBB] "
     "[--gray] "
     "[--no-fills] [--no-weights] [--opengl]",
     "model space or a layout, seen from above or as it was saved", runPicture},
    {"pick FILE x,y [--aperture N] [--layout NAME] [--size WxH] [--window x0,y0,x1,y1]",
     "what lies within N pixels (10) of a point of the drawing in that picture, nearest first", runPick},
};

int run(QStringList words) {
    if (words.isEmpty() || words.first() == "--help") {
        for (const Subcommand& subcommand : kSubcommands)
            print(QByteArray("drawing ") + subcommand.usage + "\n    " + subcommand.purpose + '\n');
        // The bool becomes the exit code: a call without words prints the help but gives 1, while
        // --help gives 0.
        return words.isEmpty();
    }
    const QString name = words.takeFirst();
    for (const Subcommand& subcommand : kSubcommands) {
        // The usage is cut at its first space, so "info FILE" answers to "info", and a shortened
        // "inf" finds nothing.
        if (QString(subcommand.usage).section(' ', 0, 0) == name) {
            Arguments arguments(words, subcommand.usage);
            return subcommand.run(arguments);
        }
    }
    throw OdError(eInvalidInput, "There is no subcommand \"" + name + "\"; try --help");
}

} // namespace

int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    // On Unix, QCoreApplication sets the locale of the user, which may write decimals with a
    // comma. This must come after it, so that the C functions keep to the point.
    std::setlocale(LC_NUMERIC, "C");
    odInitialize();
    try {
        return run(application.arguments().mid(1));
    } catch (const OdError& error) {
        complain(error.description());
    } catch (const std::exception& error) {
        complain(error.what());
    }
    return 1;
}
