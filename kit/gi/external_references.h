#pragma once

#include "kit/db/database.h"

#include <unordered_map>

/// A drawing that was read because another one refers to it. It lives as long as the outermost host.
struct ExternalDrawing {
    OdDbDatabasePtr database;
    OdString name;                                             ///< Of the first reference to it.
    std::unordered_map<OdDbObjectId, OdDbObjectId> hostLayers; ///< The host's layers "reference|name", by its own.

    OdDbObjectId layerInHost(OdDbObjectId layer) const {
        const auto found = hostLayers.find(layer);
        return found == hostLayers.end() ? layer : found->second;
    }
};

/// The model space that the block of an external reference stands for, read when it is first asked for; each file is
/// read once for a host. Null for one that is unloaded, missing, unreadable or the host itself. Thread-safe.
OdDbObjectId odgiExternalModelSpace(OdDbObjectId block);

/// The database and, behind it, all drawings that drawing it would read: those of the references that it uses, and
/// theirs. Raises OdEdCancel between two files when the host's progress meter says so.
std::vector<const OdDbDatabase*> odgiWithExternalDrawings(const OdDbDatabase& database);

/// Reads these drawings now. Those of their layers that the database doesn't list yet are added to it, quietly, so that
/// they can be switched. To be called before it is drawn.
void odgiReadExternalDrawings(OdDbDatabase& database);

/// The paths of those that are wanted, but missing or unreadable.
std::vector<OdString> odgiMissingExternalDrawings(const OdDbDatabase& database);

/// Null for a database that wasn't read as an external reference.
const ExternalDrawing* findExternalDrawing(const OdDbDatabase* database);
