#pragma once

class QString;

/// Opens the file's folder in the desktop's file manager, with the file selected where that can be had. Returns at
/// once.
void showInFileManager(const QString& path);
