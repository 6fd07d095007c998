#pragma once

#include <QMap>
#include <QStringList>

/// For each lower-case command name the groups that define it, the one whose command is visible first.
using CommandNames = QMap<QString, QStringList>;
