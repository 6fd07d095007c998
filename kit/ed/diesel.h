#pragma once

#include "kit/db/units_formatter.h"

#include <QString>

#include <optional>

/// What DIESEL expressions may ask of the application. Every answer is empty for an unknown name.
class OdDieselService {
public:
    virtual ~OdDieselService() = default;

    virtual std::optional<QString> variable(const QString& name) const = 0;
    virtual std::optional<QString> environmentValue(const QString& name) const = 0;
    virtual std::optional<QString> documentProperty(const QString& name) const = 0;
    /// Formats the results of "rtos" and "angtos".
    virtual OdDbUnitsFormatter unitsFormatter() const = 0;
};

struct OdDieselResult {
    QString text;
    int errorColumn = 0; ///< 1-based column of the call that failed; 0 when all went well

    bool ok() const { return errorColumn == 0; }
};

/// Replaces every "$(function,argument,...)" in `expression` by its value. A value is never parsed again, except
/// by "eval". Nesting is limited to 64 calls and every result to 512 characters.
OdDieselResult odDieselEvaluate(const QString& expression, const OdDieselService& service);
