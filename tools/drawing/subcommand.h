#pragma once

// What the subcommands of the tool share. They raise OdError for whatever goes wrong; main() prints it.

#include "kit/db/database.h"

#include <QStringList>

/// The words behind the name of the subcommand. Take the options first, then the files.
class Arguments {
public:
    Arguments(QStringList words, const char* usage) : m_words(std::move(words)), m_usage(usage) {}

    bool takeFlag(const QString& name);
    /// The word that follows the option, if that is there.
    std::optional<QString> takeOption(const QString& name);
    /// Raises unless exactly so many words are left, and none of them is an option.
    QStringList takeFiles(int count);
    [[noreturn]] void refuse() const;

private:
    QStringList m_words;
    const char* m_usage;
};

OdDbHostAppServices& hostServices();

/// Of a damaged file it reads what it can, and tells on standard error what is lost.
OdDbDatabasePtr openDrawing(const QString& fileName);

/// The format by the suffix, the rest by --version and --binary. Raises for what can't be.
struct SaveArguments {
    explicit SaveArguments(Arguments& arguments);
    /// Tells on standard error what was converted or lost.
    void save(const OdDbDatabase& database, const QString& fileName, OdDb::DwgVersion usualVersion) const;

    std::optional<OdDb::DwgVersion> version;
    bool binary;
};

void print(const QByteArray& text);
/// One line on standard error.
void complain(const QString& text);

// Each returns the exit code.
int runAudit(Arguments& arguments);
int runConvert(Arguments& arguments);
int runDump(Arguments& arguments);
int runInfo(Arguments& arguments);
int runNew(Arguments& arguments);
int runPick(Arguments& arguments);
int runPicture(Arguments& arguments);
