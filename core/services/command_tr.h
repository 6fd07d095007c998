#pragma once

#include <QCoreApplication>

/// The translation context of the commands, for their texts outside a command class.
class WfCommandTr {
    Q_DECLARE_TR_FUNCTIONS(WfCommandTr)
};
