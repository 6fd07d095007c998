#pragma once

#include "kit/db/res_buf.h"

#include <map>

/// A variable that OdDbDatabase::getSysVar() knows: one of the drawing's header, one that is derived from the drawing
/// (CVPORT, CANNOSCALE, PERSPECTIVE, CTAB ...), or a registry variable of its host services.
///
/// Records are given by name, angles in radians as kRtAngle, truth values as kDxfBool, colours as their word.
struct OdSysVar {
    std::function<OdResBuf(const OdDbDatabase&)> get;
    /// Empty when it is read-only. Raises eInvalidInput for a value of the wrong kind or out of range.
    std::function<void(OdDbDatabase&, const OdResBuf&)> set;
};

/// By upper-case name.
const std::map<OdString, OdSysVar>& odSysVars();
/// In any case; null when there is none.
const OdSysVar* odFindSysVar(const OdString& name);

/// Whole numbers in decimal, reals in the shortest exact form, points with commas, angles by the drawing's AUNITS (in
/// degrees without one), "true" and "false", colours as an index or "r,g,b", texts as they are.
OdString odFormatValue(const OdResBuf& value, const OdDbDatabase* database);
/// `value` as the type `code`. Raises eInvalidInput when it is of another kind or doesn't fit.
OdResBuf odConvertValue(const OdResBuf& value, int code);
