#include "kit/base/file_stamp.h"

#include <filesystem>

bool odIsSameFile(const QString& a, const QString& b) {
    const auto native = [](const QString& name) {
        return std::filesystem::path(QFile::encodeName(name).toStdString());
    };
    std::error_code missing;
    return std::filesystem::equivalent(native(a), native(b), missing);
}
