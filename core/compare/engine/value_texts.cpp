#include "core/compare/engine/value_texts.h"

#include <QCoreApplication>

QString diffWord(const char* source) {
    return *source ? QCoreApplication::translate("WfDiffTr", source) : QString();
}
