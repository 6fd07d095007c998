#pragma once

#include <QString>

/// Whether the publisher has signed this file as the installer of this version. `publisherKey` is an Ed25519 key of 32
/// bytes. The README tells how a signature is made.
bool isSignedInstaller(const QString& path, int versionNumber, const QByteArray& publisherKey);
