#pragma once

#include <QString>

#include <functional>

/// A script file as the text that the console runs: comments and empty lines are gone, "%1" to "%21" replaced.
struct ScriptText {
    QString text;
    QString error; ///< what to tell the user about a wrong reference; nothing may run then
};

/// `nextArgument` gives the arguments of the run one by one as they are needed, and an empty text after the last.
/// A reference to an argument that wasn't given stands for nothing.
ScriptText expandScript(const QString& contents, const QString& fileName, const std::function<QString()>& nextArgument);
