#pragma once

#include <QByteArray>
#include <QString>

#include <functional>
#include <vector>

/// A script file as the text that the console runs: comments and empty lines are gone, "%1" to "%21" replaced. A '%'
/// without digits right behind it is a plain one. So is one within a name, unless its argument or the one before was
/// given, and a ';' behind anything but a blank.
struct ScriptText {
    QString text;
    std::vector<int> lines; ///< Where those of the text stand in the file, counted from 1.
    QString error;          ///< what to tell the user about a wrong reference; nothing may run then
};

/// `contents` are in UTF-8, or in UTF-16 with its mark. `nextArgument` gives the arguments of the run one by one as
/// they are needed, and an empty text after the last. One that is referred to and wasn't given is an error.
ScriptText expandScript(const QByteArray& contents, const QString& fileName,
                        const std::function<QString()>& nextArgument);
