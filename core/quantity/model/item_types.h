#pragma once

#include "core/services/layout_map.h"

#include <QCoreApplication>

/// The texts of the quantity tables.
struct WfTableTr {
    Q_DECLARE_TR_FUNCTIONS(WfTableTr)
};

/// The codes are stored in files.
namespace WfItemType {
enum Code : int {
    count = 0,
    length = 1,
    area = 2,
    angle = 4,
    legend = 5,
    marker = 6,
    difference = 7,
    userRow = 8,
    linearDimension = 9,
    text = 10,
    none = 11,
};

bool exists(int type);
QString subject(int type);
/// Whether what it measures is computed with a scale.
bool isScaled(int type);
/// By its name in any language and case; else `none`.
int typeOfSubject(const QString& subject);
/// The option that holds the name of the type's mark layer.
QString defaultLayerKey(int type);
/// The style values that a new item takes from the options.
QStringList styleKeys(int type);

/// Of a mark: the style keys that say whether it has one and what it tells, and the column that it measures.
struct Label {
    const char *visibleKey, *flagsKey, *column;
};
/// Null for a type whose marks have none, or write one of their own.
const Label* label(int type);
} // namespace WfItemType
