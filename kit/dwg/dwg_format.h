#pragma once

#include "kit/db/file_format.h"

/// Reads DWG from R13 to 2018, and writes it from 2000 on.
OdDbFileFormat odDwgFormat();
