#pragma once

#include "kit/db/records/header.h"
#include "kit/dwg/io/field_io.h"

// The small sections that are plain bytes.

namespace dwg {

void readSummaryInfo(ByteSpan section, const Dialect& dialect, SummaryInfoData& summary);
Bytes makeSummaryInfo(const HeaderData& header, const Dialect& dialect);

/// The section "Template" is the only place of MEASUREMENT.
int16_t readMeasurement(ByteSpan section);
Bytes makeTemplate(int16_t measurement, DwgVersion version);

/// A preview for versions before 2013: a bitmap without its file header. Empty if the PNG can't be read.
Bytes bitmapOfPng(const QByteArray& png);

/// Names the program that wrote the file.
Bytes makeAppInfo();
/// Repeats some header variables.
Bytes makeAuxHeader(const HeaderVars& vars, OdDbHandle seed, const FileStart& start);

} // namespace dwg
