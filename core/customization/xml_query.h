#pragma once

#include <QDomElement>
#include <QList>

// A small path language for elements: steps joined by '/', each a name or a pattern with '*', optionally with a
// predicate: "MacroGroup[@Name='User']/Menu*". There is no parent step, absolute path or index.

/// In document order.
QList<QDomElement> selectNodes(const QDomNode& node, const QString& path, bool firstOnly = false);

/// Null when nothing matches.
QDomElement selectSingleNode(const QDomNode& node, const QString& path);

/// A predicate consists of @attributes, quoted texts, =, !=, not, and, or; operators apply from left to right. A text
/// runs to the last quote of its kind. What can't be read is false, with a warning.
bool evaluateNodeCondition(const QDomElement& element, const QString& predicate);
