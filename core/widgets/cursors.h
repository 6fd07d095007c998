#pragma once

#include <QCursor>
#include <QPixmap>

/// The cursor for picking points and objects.
inline QCursor crossCursor() {
    const QPixmap cross(":/images/cursor/cross.png");
    return cross.isNull() ? QCursor(Qt::CrossCursor) : QCursor(cross);
}

/// The cursor of the free-hand marker.
inline QCursor penCursor() {
    const QPixmap pen(":/images/cursor/pen.png");
    return pen.isNull() ? QCursor(Qt::CrossCursor) : QCursor(pen);
}

inline QCursor orbitCursor(double scale) {
    const QPixmap globe(":/images/view_orb.png");
    return globe.isNull() ? QCursor(Qt::SizeAllCursor) : QCursor(globe.scaled(globe.size() * scale));
}
