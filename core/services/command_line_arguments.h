#pragma once

#include <QList>
#include <QStringList>

/// What the program was asked to do when it was started. Switches begin with '/' or '-', in any letter case.
struct CommandLineArguments {
    QString drawing;           ///< the last one given: an absolute path, or a place to locate ("check/...")
    QStringList scripts;       ///< /b
    QStringList modules;       ///< /ld
    QStringList searchFolders; ///< /s
    bool isBatch = false;      ///< /excel=: extract the drawing's tables without showing a window
    QString batchSpreadsheet;
    QString fault; ///< What is wrong with them, so that nothing may run; empty when they are right.

    /// `arguments` begin with the program's path.
    static CommandLineArguments parse(const QStringList& arguments);

    /// Whether it makes the start a batch.
    static bool isBatchSwitch(const QString& argument);
    /// Whether scripts follow it.
    static bool isScriptSwitch(const QString& argument);

    /// What "--help" prints.
    static const char kUsage[];

    /// The console commands that do it, in order, each as finished words. Of several drawings in a row, only the last
    /// is opened; with a script or in a batch, they are a fault.
    QList<QStringList> commands() const;

private:
    QList<QStringList> m_steps; ///< Outside a batch.
};

/// Turns an address ("corbelund://..." or "file://...", percent-encoded) into what it names; any other text stays.
QString normalizeDrawingArgument(const QString& argument);

/// The finished words of the command that opens or locates `drawing`.
QStringList commandForDrawing(const QString& drawing);
