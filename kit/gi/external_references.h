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

/// Reads now what drawing the database would read: the files of the references that it uses, and theirs. Answers them
/// all, after the database itself. Raises OdEdCancel between two files when the host's progress meter says so.
std::vector<const OdDbDatabase*> odgiReadExternalDrawings(const OdDbDatabase& database);

/// Gives the database those layers of the drawings read so far that it doesn't list yet, quietly, so that they can be
/// switched. Only before it is drawn for the first time.
void odgiAddExternalLayers(OdDbDatabase& database);

/// The paths of those that are wanted, but missing or unreadable.
std::vector<OdString> odgiMissingExternalDrawings(const OdDbDatabase& database);

/// Null for a database that wasn't read as an external reference.
const ExternalDrawing* findExternalDrawing(const OdDbDatabase* database);
