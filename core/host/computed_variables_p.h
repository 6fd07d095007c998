#pragma once

#include "core/host/sys_var_pe.h"

#include <vector>

class OdDbDatabase;

/// A read-only system variable that tells the state of the program. Menus and the ribbon read them in their conditions.
struct ComputedVariable {
    enum Listing { listed, listedWithDrawing, hidden };

    const char* name; ///< in lower case
    Listing listing;
    /// The drawing is null when none is open.
    OdSysVarPE::Value (*value)(OdDbDatabase* drawing);
};

/// In the order in which they are listed.
const std::vector<ComputedVariable>& computedVariables();
const ComputedVariable* findComputedVariable(const QString& lowerCaseName);
