#pragma once

#include <QList>
#include <QStringList>

/// What the program was asked to do when it was started. Switches begin with '/' or '-', in any letter case.
struct CommandLineArguments {
    QString drawing;           ///< the last one given: an absolute path, or a place to locate ("check/...")
    QStringList scripts;       ///< /b
    QStringList views;         ///< /v, after a drawing or a script
    QStringList modules;       ///< /ld
    QStringList searchFolders; ///< /s
    bool isBatch = false;      ///< /excel=: extract the drawing's tables without showing a window
    QString batchSpreadsheet;

    /// `arguments` begin with the program's path.
    static CommandLineArguments parse(const QStringList& arguments);

    /// Whether it makes the start a batch.
    static bool isBatchSwitch(const QString& argument);

    /// What "--help" prints.
    static const char kUsage[];

    /// The console commands that do it, in order, each as finished words.
    QList<QStringList> commands() const;
};

/// Turns an address ("corbelund://..." or "file://...", percent-encoded) into what it names; any other text stays.
QString normalizeDrawingArgument(const QString& argument);

/// The finished words of the command that opens or locates `drawing`.
QStringList commandForDrawing(const QString& drawing);
