#pragma once

#include <QString>

/// The resource path of a named icon; the name isn't checked.
inline QString themeIconPath(const QString& name) {
    return QString(":/light/images/light_theme/%1.png").arg(name);
}
