/*
 * Declares the service that finds application variables by paths such as "Vars/osmode". The public
 * loading and the reset share one private loader, and the typed getters share one private reader.
 */
#pragma once

#include "core/host/xml_utils.h"
#include "core/services/iq_app_props.h"

#include <QObject>

/// The application-variable service; owned by the application object.
class OdqAppProps final : public QObject, public IqAppProps {
    Q_OBJECT
    Q_INTERFACES(IqAppProps)

public:
    /// On failure the user is told, and the description loaded before stays.
    bool loadDescription(const QString& path);

    QStringList childNames(const QString& path, bool skipHidden) const override;
    int valueType(const QString& path) const override;
    // True also for a path that doesn't exist.
    bool isHidden(const QString& path) const override;
    bool setValue(const QString& path, const QVariant& value, const QString& typeName = {}) override;

    QString getString(const QString& path, const QString& defaultValue = {}) const override;
    bool getBool(const QString& path, bool defaultValue = false) const override;
    int getInt(const QString& path, int defaultValue = 0) const override;
    double getDouble(const QString& path, double defaultValue = 0) const override;
    quint32 getUInt(const QString& path, quint32 defaultValue = 0) const override;

    // Returns the names in upper case of visible variables whose text has changed.
    QStringList resetAppVars() override;

private:
    bool load(const QString& path, bool preferUserCopy);
    // The single place where a default stands in for a missing value.
    QVariant valueOr(const QString& path, const QVariant& defaultValue) const;

    OdqXmlUtils m_description;
};
