#pragma once

#include "kit/db/file_format.h"

/// DXF, as text and binary, from R9 to 2018.
OdDbFileFormat odDxfFormat();
