#pragma once

#include <QByteArray>

class OdDbDatabase;
struct ObjectData;

/// The header and every object with all its properties as UTF-8 text, ordered by handle, made to be compared with diff.
/// It tells nothing of the file's format. Fields that have their default are left out, reals have 12 digits, and a
/// reference to nothing reads like no reference.
QByteArray dumpDrawing(const OdDbDatabase& database);

/// The fields of one record, a line each.
QByteArray dumpRecord(const ObjectData& record);
