#pragma once

#include "kit/db/host_services.h"

#include <mutex>

/// Where plot style tables lie: the application variable, else the environment. GUI thread only.
QStringList plotStyleFolders();

/// Looks for the files that drawings refer to in our own folders: beside the drawing, beside the program, in those
/// given with /s, and in those that the application variables or the environment name. Safe on any thread.
class FileSearch {
public:
    using Kind = OdDbBaseHostAppServices::FindFileHint;

    FileSearch();

    /// Empty when there is no such file. Without a database, `fileBeingRead` stands for the drawing.
    QString find(const QString& name, Kind kind, const OdDbDatabase* database, const QString& fileBeingRead);

    /// Other threads can't read the application variables: they use what this call saw last on the GUI thread.
    void takeConfiguredFolders();

private:
    QStringList searchFolders(Kind kind, const QString& name);

    const QString m_programFolder;
    const QStringList m_extraSearchFolders;
    std::mutex m_mutex;
    QStringList m_supportFolders;
    QStringList m_plotStyleFolders;
};
