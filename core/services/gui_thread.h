#pragma once

#include <QCoreApplication>
#include <QThread>

inline bool isGuiThread() {
    return QThread::currentThread() == QCoreApplication::instance()->thread();
}
