#include "platform/program_path.h"

#include <QFileInfo>

QString executableFolder() {
    return QFileInfo(QStringLiteral("/proc/self/exe")).canonicalPath();
}
