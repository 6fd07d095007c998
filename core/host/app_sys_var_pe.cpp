/*
 * Lists, reads and edits variables by name, whichever of four sources has them: the drawing, the
 * application's store, the host's registry variables or the computed ones, which can only be read.
 * Reading and editing ask the sources in this order, and the first that knows a name answers for
 * it. The check for writability has to follow the same order, or it would speak for another source
 * than the one edited. Editing prompts through the context's user input, where a keyword arrives
 * as an exception instead of a returned text.
 */
#include "core/host/computed_variables_p.h"
#include "core/host/host_services.h"
#include "core/host/sys_var_pe_p.h"
#include "core/host/xml_utils.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_application.h"
#include "core/services/refresh_events.h"
#include "core/widgets/dialog.h"
#include "kit/db/database.h"
#include "kit/db/system_variables.h"
#include "kit/ed/command_context.h"

#include <QColorDialog>
#include <QFileDialog>

namespace {

// The position of a keyword matters, as it picks the colour from the table below: "red" has index
// 6 and takes entry 5, because "dialog" has index 0 and no entry. A new colour goes into both
// lists at the same place.
constexpr char kColorKeywords[] = "dialog black white darkGray gray lightGray red green blue cyan magenta yellow "
                                  "darkRed darkGreen darkBlue darkCyan darkMagenta darkYellow transparent";
/// For the keywords after "dialog".
constexpr Qt::GlobalColor kKeywordColors[] = {
    Qt::black,     Qt::white,    Qt::darkGray, Qt::gray,        Qt::lightGray,  Qt::red,
    Qt::green,     Qt::blue,     Qt::cyan,     Qt::magenta,     Qt::yellow,     Qt::darkRed,
    Qt::darkGreen, Qt::darkBlue, Qt::darkCyan, Qt::darkMagenta, Qt::darkYellow, Qt::transparent,
};

// Null when the owner is no command context or has no drawing; callers then go on with the other
// sources.
OdDbDatabase* drawingOf(OdRxObject& owner) {
    const auto* context = odCast<OdDbCommandContext>(&owner);
    return context ? context->database() : nullptr;
}

/// The drawing's extension when it is the one to answer for `name`, else null.
OdSmartPtr<OdSysVarPE> drawingVariables(OdDbDatabase* drawing, const QString& name) {
    // The console knows better what the drawing is called, and object snaps are the same in all drawings.
    static const QStringList kOurs = {"dwgname", "dwgprefix", "dwgtitled", "osmode"};
    const OdSmartPtr<OdSysVarPE> variables = OdSysVarPE::cast(drawing);
    // Asking for the value is the test whether the drawing knows the name. A name it doesn't know
    // and one of those kept out both give null, so the later sources get their turn.
    return variables && !kOurs.contains(name.toLower()) && variables->valueToString(*drawing, name) ? variables
                                                                                                    : nullptr;
}

QString storePath(const QString& name) {
    // Names are stored in lower case, so "OSMODE" and "osmode" lead to the same path.
    return "Vars/" + name.toLower();
}

bool isInStore(const QString& name) {
    return getIqAppProps()->valueType(storePath(name)) != PropertyType::none;
}

/// The host's variables are reached through the drawing, when there is one.
std::optional<OdResBuf> hostVariable(const QString& name) {
    for (const OdRegistryVariable& variable : odRegistryVariables()) {
        // Only listed names are passed to the host services, and upper and lower case don't
        // matter.
        if (name.compare(variable.name, Qt::CaseInsensitive) == 0)
            return getHostServices()->variable(name);
    }
    return {};
}

OdSysVarPE::Value describeHostValue(const OdResBuf& value) {
    return {odFormatValue(value, nullptr), value.restype()};
}

// What a prompt needs for one type of variable: the hint shown, the keywords accepted and the
// input options.
struct Question {
    const char* hint = "";
    const char* keywords = "";
    OdEd::Options options = 0;
};

// Numbers are asked for without keywords. Texts and the types left to the default, folders among
// them, may contain spaces, which would otherwise end the input.
Question questionFor(int type) {
    switch (type) {
    case PropertyType::boolean: return {"[true/false]", "true false invert"};
    case PropertyType::angle:
    case PropertyType::distance:
    case PropertyType::real:
    case PropertyType::integer: return {};
    case PropertyType::colorRef: return {"[dialog]", kColorKeywords};
    case PropertyType::string: return {"", "", OdEd::kGstAllowSpaces};
    default: return {"[dialog]", "dialog", OdEd::kGstAllowSpaces};
    }
}

void chooseColor(const QString& path, int keywordIndex) {
    const quint32 current = getIqAppProps()->getUInt(path);
    // Red is in the lowest byte, then green, then blue: 0x00FF8000 is red 0, green 128, blue 255.
    const QColor shown(current & 0xFF, current >> 8 & 0xFF, current >> 16 & 0xFF);
    const QColor color =
        keywordIndex == 0 ? QColorDialog::getColor(shown, callingWindow()) : QColor(kKeywordColors[keywordIndex - 1]);
    // A cancelled dialog gives an invalid colour and changes nothing. The highest byte isn't part
    // of the colour and is carried over: red chosen over 0x02000000 gives 0x020000FF.
    if (color.isValid())
        getIqAppProps()->setValue(path, (current & 0xFF000000) | color.blue() << 16 | color.green() << 8 | color.red());
}

void chooseFolder(const QString& path) {
    const QString folder = QFileDialog::getExistingDirectory(callingWindow(), {}, getIqAppProps()->getString(path));
    // The dialog returns an empty text when it is cancelled, and the old folder stays.
    if (!folder.isEmpty())
        getIqAppProps()->setValue(path, folder);
}

void storeAnswer(const QString& name, const QString& answer) {
    const QString path = storePath(name);
    // Accepting the shown value neither writes nor refreshes anything.
    if (answer == getIqAppProps()->getString(path))
        return;
    // The store refuses some answers, such as a text for "osmode" that isn't a number.
    if (!getIqAppProps()->setValue(path, answer))
        throw OdError(eInvalidInput);
    // Only variables with one of these words in their path cause a refresh. Lower-case words are
    // enough, since storePath has lowered the name.
    if (path.contains("snap") || path.contains("osmode") || path.contains("background"))
        getIqApplication()->refresh(RefreshEvent::appvarChanged, name.toLower());
}

void editStoreVariable(OdDbUserIO& io, const QString& name) {
    const QString path = storePath(name);
    const int type = getIqAppProps()->valueType(path);
    const QString current = getIqAppProps()->getString(path);
    const Question question = questionFor(type);
    const QString prompt =
        OdString::format("Enter new value for %ls %ls<%ls>", {name.toUpper(), question.hint, current});
    try {
        storeAnswer(name, io.getString(prompt, question.options, current, question.keywords));
    } catch (const OdEdKeyword& keyword) {
        // The type decides what a keyword means: a colour goes by its index, a folder opens its
        // dialog, and "invert" swaps "true" and "false". What remains, such as "true", is stored
        // like typed text.
        if (type == PropertyType::colorRef)
            chooseColor(path, keyword.keywordIndex());
        else if (type == PropertyType::folder)
            chooseFolder(path);
        else if (keyword.keyword() == "invert")
            storeAnswer(name, current == "true" ? "false" : "true");
        else
            storeAnswer(name, keyword.keyword());
    }
}

} // namespace

// Collects from all four sources and removes duplicates at the end. That comparison heeds case, so
// the names added here are put in upper case; the drawing's are taken as they come.
QStringList OdqAppSysVarPEImpl::getNames(OdRxObject& owner, bool skipHidden) const {
    QStringList names;
    if (OdDbDatabase* drawing = drawingOf(owner))
        names = OdSysVarPE::cast(drawing)->getNames(*drawing, skipHidden);
    for (const OdRegistryVariable& variable : odRegistryVariables()) {
        // A name that is in the store too is left to the part below, where `skipHidden` applies to
        // it.
        if (!isInStore(variable.name))
            names << QString(variable.name).toUpper();
    }

    QStringList stored = getIqAppProps()->childNames("Vars", skipHidden);
    stored.sort();
    for (const QString& name : qAsConst(stored)) {
        // The store also returns deeper paths, which are no variable names.
        if (!name.contains('/') && !name.contains('\\'))
            names << name.toUpper();
    }
    const auto isListed = [&](const ComputedVariable& variable) {
        // Such a variable is listed only while it has a text to show for the present drawing.
        const bool waitsForDrawing = variable.listing == ComputedVariable::listedWithDrawing;
        return waitsForDrawing ? !variable.value(drawingOf(owner)).text.isEmpty()
                               : variable.listing == ComputedVariable::listed;
    };
    for (const ComputedVariable& variable : computedVariables()) {
        // When hidden names are wanted, all computed variables are listed, whatever their listing
        // says.
        if (!skipHidden || isListed(variable))
            names << QString(variable.name).toUpper();
    }
    names.removeDuplicates();
    return names;
}

std::optional<OdSysVarPE::Value> OdqAppSysVarPEImpl::valueToString(OdRxObject& owner, const QString& name) const {
    OdDbDatabase* drawing = drawingOf(owner);
    // From here on the first source that has the name returns, so moving one of these blocks
    // changes which value is shown.
    if (const auto variables = drawingVariables(drawing, name))
        return variables->valueToString(*drawing, name);
    if (isInStore(name))
        return Value{getIqAppProps()->getString(storePath(name)), getIqAppProps()->valueType(storePath(name))};
    if (const std::optional<OdResBuf> value = hostVariable(name))
        return describeHostValue(*value);
    // The name is lowered for this lookup, whereas the steps before deal with case themselves.
    const ComputedVariable* computed = findComputedVariable(name.toLower());
    return computed ? std::optional(computed->value(drawing)) : std::nullopt;
}

bool OdqAppSysVarPEImpl::isWritable(OdRxObject& owner, const QString& name) const {
    OdDbDatabase* drawing = drawingOf(owner);
    const auto variables = drawingVariables(drawing, name);
    // A name known only as a computed variable, or not at all, comes out as false.
    return variables ? variables->isWritable(*drawing, name) : isInStore(name) || hostVariable(name);
}

OdSysVarPE::Edit OdqAppSysVarPEImpl::editValue(OdDbCommandContext& context, const QString& name) const {
    if (const auto variables = drawingVariables(context.database(), name))
        return variables->editValue(context, name);
    if (isInStore(name)) {
        editStoreVariable(context.userIO(), name);
        // Reported as Set even if the answer was the old value or a dialog was cancelled.
        return Set;
    }
    if (std::optional<OdResBuf> value = hostVariable(name)) {
        // The prompt changes the value in place, and only an accepted one is handed to the host.
        if (!promptForValue(context.userIO(), name, *value, shownText(describeHostValue(*value))))
            return Kept;
        getHostServices()->setVariable(name, *value);
        return Set;
    }
    const ComputedVariable* computed = findComputedVariable(name.toLower());
    // No source is left to ask, which sets this case apart from a variable that exists but is
    // read-only.
    if (!computed)
        return UnknownName;
    printReadOnly(context.userIO(), name, computed->value(context.database()));
    return Kept;
}
