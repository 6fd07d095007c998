#include "kit/text/font_substitution_table.h"

#include "kit/text/font_table.h"

void WfFontSubstitutionTable::loadFontSubstitutions() {
    static constexpr std::pair<const char*, const char*> kRules[] = {
        {"complex.shx", "complex.shx"}, {"simplex.shx", "simplex.shx"}, {"hztxt.shx", "hztxt.shx"},
        {"gbcbig.shx", "hztxt.shx"},    {"gbcbig", "hztxt.shx"},        {"chineset.shx", "chineset.shx"},
        {"DFKai-SB", "chineset.shx"},   {"KaiU", "chineset.shx"},       {"Dotum", "korea.shx"},
        {"tjhan", "simplex.shx"},       {"hsg", "korea.shx"},           {"hsm", "korea.shx"},
        {"Gulim", "korea.shx"},         {"swisscl.ttf", "simplex.shx"}, {"gdt", "gdt.shx"},
        {".ttf", "hztxt.shx"}};
    for (const auto& [name, substitute] : kRules)
        addSubstitution(name, substitute);
    OdFontTable::instance();
}

OdString WfFontSubstitutionTable::rule(const OdString& name, Qt::CaseSensitivity sensitivity) const {
    for (const auto& [key, substitute] : m_rules)
        if (key.compare(name, sensitivity) == 0)
            return substitute;
    return {};
}

OdString WfFontSubstitutionTable::builtInFontPath(const OdString& name, bool exact) const {
    const OdString substitute = rule(name, exact ? Qt::CaseSensitive : Qt::CaseInsensitive);
    return substitute.isEmpty() ? QString() : OdFontTable::builtInPath(substitute);
}

OdString WfFontSubstitutionTable::substituteFont(const OdString& name, int codePage) const {
    const OdString substitute = rule(name, Qt::CaseInsensitive);
    if (!substitute.isEmpty())
        return substitute;
    return codePage == CP_ANSI_950 ? "chineset.shx" : "hztxt.shx";
}

OdString WfFontSubstitutionTable::alternateFont(const OdString& name) const {
    return substituteFont(name, CP_UNDEFINED);
}
