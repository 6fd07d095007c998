#pragma once

#include "kit/base/string.h"

#include <map>

/// Which built-in font answers a font name. Names are matched whole: with a path or another suffix they match no rule.
class WfFontSubstitutionTable {
public:
    /// Adds the standard rules and loads the built-in fonts.
    void loadFontSubstitutions();
    void addSubstitution(const OdString& name, const OdString& substitute) { m_rules[name] = substitute; }

    /// The path of the rule's font in ":/fonts/", or empty. Without `exact` case doesn't count.
    OdString builtInFontPath(const OdString& name, bool exact) const;
    /// The rule's font, else the Chinese one that suits the code page.
    OdString substituteFont(const OdString& name, int codePage) const;
    /// The rule's font, else "hztxt.shx".
    OdString alternateFont(const OdString& name) const;

private:
    OdString rule(const OdString& name, Qt::CaseSensitivity sensitivity) const;

    std::map<QString, OdString> m_rules;
};
