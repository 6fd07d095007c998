#pragma once

/// Makes the modules of the core library known to the kit's dynamic linker.
void installStaticModuleTable();
