#pragma once

#include <QByteArray>

/// A plot style table with that text, as other programs pack it.
QByteArray packedTable(const QByteArray& text, const QByteArray& kind = "CTB");
