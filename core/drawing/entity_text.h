#pragma once

#include <QString>

class OdDbEntity;

/// A text of a drawing as people read it: without format codes, and with its %% codes as characters. `extraCleanup`
/// also takes out the braces of paragraphs.
QString normalizeText(const QString& text, bool extraCleanup);

/// The first readable text of an entity; empty when it has none. Block references are looked into only below the
/// top, as they stand in dimensions.
QString entityText(const OdDbEntity& entity, unsigned depth = 0);
