#pragma once

#include <QStringList>
#include <QVariant>

/// The application variables ("Vars/snap") and options ("Options/Display/PaperColor") that resources/oda_qt_props.xml
/// describes. Values last for one run. Reads are hash lookups and answer the default for an absent path. GUI thread
/// only.
class IqAppProps {
public:
    /// All paths below `path`, at any depth, relative to it and in the order of the description.
    virtual QStringList childNames(const QString& path, bool skipHidden) const = 0;
    /// A `PropertyType`; `PropertyType::none` for an absent path.
    virtual int valueType(const QString& path) const = 0;
    /// Also true for an absent path.
    virtual bool isHidden(const QString& path) const = 0;
    /// With a type name, an absent path is created as a hidden variable; without, it fails.
    virtual bool setValue(const QString& path, const QVariant& value, const QString& typeName = {}) = 0;

    virtual QString getString(const QString& path, const QString& defaultValue = {}) const = 0;
    virtual bool getBool(const QString& path, bool defaultValue = false) const = 0;
    virtual int getInt(const QString& path, int defaultValue = 0) const = 0;
    virtual double getDouble(const QString& path, double defaultValue = 0) const = 0;
    /// For colours: red is the low byte.
    virtual quint32 getUInt(const QString& path, quint32 defaultValue = 0) const = 0;

    /// Puts all variables back to their defaults; answers the upper-case names of the visible ones that changed.
    virtual QStringList resetAppVars() = 0;

protected:
    ~IqAppProps() = default;
};

Q_DECLARE_INTERFACE(IqAppProps, "oda.IqAppProps")

IqAppProps* getIqAppProps();
