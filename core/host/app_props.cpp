/*
 * Answers for application variables out of a loaded XML description, except for the object snap
 * variable, which lives in the options. The typed getters all read through valueOr, which makes
 * this split for reading as setValue does for writing, so the two have to be changed together.
 * Resetting loads the description again and compares the values from before and after.
 */
#include "core/host/app_props.h"

#include "core/services/iq_application.h"
#include "core/services/options.h"
#include "core/widgets/message_boxes.h"

namespace {

/// Object snaps have one store, the option "SnapMode"; this variable is a view of it.
const QLatin1String kSnapModePath("Vars/osmode");

} // namespace

IqAppProps* getIqAppProps() {
    return findService<IqAppProps>();
}

bool OdqAppProps::loadDescription(const QString& path) {
    return load(path, true);
}

// An empty text from the description means success; any other is shown to the user and becomes
// false.
bool OdqAppProps::load(const QString& path, bool preferUserCopy) {
    const QString error = m_description.load(path, preferUserCopy);
    if (!error.isEmpty())
        showMessage(QMessageBox::Critical, tr("错误 %1").arg(getIqApplication()->applicationBaseName()), error);
    return error.isEmpty();
}

QStringList OdqAppProps::childNames(const QString& path, bool skipHidden) const {
    QString prefix = QString(path).replace('\\', '/');
    // The closing slash keeps "Vars" from matching a longer first part that merely begins the same
    // way.
    if (!prefix.isEmpty() && !prefix.endsWith('/'))
        prefix += '/';
    QStringList names;
    for (const QString& candidate : m_description.propertyPaths()) {
        // The rest of the path is returned whole, so deeper entries come along: "Vars/a/b" yields
        // "a/b" for "Vars".
        if (candidate.startsWith(prefix) && !(skipHidden && isHidden(candidate)))
            names << candidate.mid(prefix.size());
    }
    return names;
}

int OdqAppProps::valueType(const QString& path) const {
    return m_description.propertyTypeCode(path);
}

bool OdqAppProps::isHidden(const QString& path) const {
    const QDomElement element = m_description.propertyElement(path);
    // A path without an element counts as hidden, which resetAppVars relies on.
    return element.isNull() || variantToBool(element.attribute("Hidden"));
}

bool OdqAppProps::setValue(const QString& path, const QVariant& value, const QString& typeName) {
    if (path != kSnapModePath)
        return m_description.setPropertyValue(path, value, typeName);

    // The option outlives the run, so a slip of the hand must not wipe it.
    bool isNumber = false;
    // "12" is stored as 12, while "abc" returns false and leaves the option alone.
    const int modes = value.toInt(&isNumber);
    if (isNumber)
        WfOptions::instance()->setValue("SnapMode", modes);
    return isNumber;
}

QVariant OdqAppProps::valueOr(const QString& path, const QVariant& defaultValue) const {
    // The caller's default isn't used for this path.
    if (path == kSnapModePath)
        return WfOptions::instance()->value("SnapMode");
    const QVariant value = m_description.propertyDefaultValue(path);
    return value.isValid() ? value : defaultValue;
}

QString OdqAppProps::getString(const QString& path, const QString& defaultValue) const {
    return variantToString(valueOr(path, defaultValue));
}

bool OdqAppProps::getBool(const QString& path, bool defaultValue) const {
    return variantToBool(valueOr(path, defaultValue));
}

int OdqAppProps::getInt(const QString& path, int defaultValue) const {
    return variantToInt(valueOr(path, defaultValue));
}

double OdqAppProps::getDouble(const QString& path, double defaultValue) const {
    return variantToDouble(valueOr(path, defaultValue));
}

quint32 OdqAppProps::getUInt(const QString& path, quint32 defaultValue) const {
    return variantToColor(valueOr(path, defaultValue));
}

QStringList OdqAppProps::resetAppVars() {
    // The old values must be copied first, as loading replaces them. An empty result means that
    // nothing differs or that the load failed, which the user has then been told.
    QMap<QString, QString> oldValues;
    for (const QString& name : childNames("Vars", true))
        oldValues[name] = getString("Vars/" + name);
    if (!load({}, false))
        return {};

    QStringList changed;
    for (auto old = oldValues.cbegin(); old != oldValues.cend(); ++old) {
        const QString path = "Vars/" + old.key();
        // A variable that is gone after the load counts as hidden and isn't reported; a new one
        // isn't either, since only the old names are compared.
        if (!isHidden(path) && getString(path) != old.value())
            changed << old.key().toUpper();
    }
    return changed;
}
