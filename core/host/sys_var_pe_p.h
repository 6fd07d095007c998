#pragma once

#include "core/host/sys_var_pe.h"

/// The variables of a drawing; the owner is the database.
class OdDbSysVarPEImpl : public OdSysVarPE {
    OD_RX_CLASS(OdDbSysVarPEImpl, OdSysVarPE, "OdDbSysVarPEImpl");

    QStringList getNames(OdRxObject& owner, bool skipHidden) const override;
    std::optional<Value> valueToString(OdRxObject& owner, const QString& name) const override;
    bool isWritable(OdRxObject& owner, const QString& name) const override;
    Edit editValue(OdDbCommandContext& context, const QString& name) const override;
};

/// The drawing's variables, then the application variables, then the computed ones; the owner is the command context.
class OdqAppSysVarPEImpl : public OdSysVarPE {
    OD_RX_CLASS(OdqAppSysVarPEImpl, OdSysVarPE, "OdqAppSysVarPEImpl");

    QStringList getNames(OdRxObject& owner, bool skipHidden) const override;
    std::optional<Value> valueToString(OdRxObject& owner, const QString& name) const override;
    bool isWritable(OdRxObject& owner, const QString& name) const override;
    Edit editValue(OdDbCommandContext& context, const QString& name) const override;
};

/// The value as prompts and messages show it: texts in quotes.
QString shownText(const OdSysVarPE::Value& value);
void printReadOnly(OdDbUserIO& io, const QString& name, const OdSysVarPE::Value& value);
