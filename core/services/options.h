#pragma once

#include <QJsonObject>
#include <QObject>
#include <QTimer>
#include <QVariant>

/// Settings and mark styles by key. There is one record of the user's defaults, and one in each quantity document;
/// application-wide keys always go to the first, whichever record is asked. options.cpp lists the keys. GUI thread
/// only.
class WfOptions : public QObject {
    Q_OBJECT

public:
    /// The record of a document.
    explicit WfOptions(QObject* parent = nullptr);

    /// The user's defaults, read from the settings on first use. Changes are stored shortly after they are made.
    static WfOptions* instance();
    /// Stores and deletes the user's defaults.
    static void destroyInstance();
    static QString appVersion();
    static QVariant defaultValue(const QString& key);
    /// `value` as the key's type; invalid when it is nothing of the kind.
    static QVariant typedValue(const QString& key, QVariant value);
    /// As settings and files hold it: colours as texts.
    static QVariant storedForm(const QVariant& value);

    /// For this record, in place of the key's usual one.
    void setDefault(const QString& key, const QVariant& value) { m_defaults.insert(key, value); }

    /// Sheets are a hundred times smaller than the model, so the heights of texts and pictures, and whether these are
    /// automatic, have a value of their own for them. Which one the keys mean from now on.
    void useHeightsOfSheets(bool isOn) { m_isForSheets = isOn; }

    /// The key's value or its default; invalid when it has neither.
    QVariant value(const QString& key) const;
    /// Converts to the key's type; a value that doesn't convert changes nothing.
    void setValue(const QString& key, const QVariant& value);
    bool contains(const QString& key) const { return value(key).isValid(); }
    /// Whether it was set, be it to the default.
    bool isSet(const QString& key) const;
    /// Back to the default.
    void remove(const QString& key);

    /// What a document saves: the values that differ from the usual defaults, what was chosen where the document has a
    /// default of its own, and the default layers. The record of the user's defaults writes the settings instead and
    /// answers an empty object.
    QJsonObject toJson() const;
    /// Takes over the document options in `json`; other keys are ignored.
    void fromJson(const QJsonObject& json);
    /// The same, and those that `json` lacks go back to their defaults.
    void replaceWith(const QJsonObject& json);

signals:
    /// Emitted by the record that holds the key, for every `setValue` and `remove`.
    void sigOptionChanged(const QString& sOpt, const QVariant& valOpt);

private:
    void readSettings();
    void writeSettings() const;

    QString ownKey(const QString& key) const;
    QVariant ownDefault(const QString& key) const { return m_defaults.value(key, defaultValue(key)); }

    QVariantHash m_values, m_defaults;
    bool m_isForSheets = false;
    QTimer m_saveTimer;
};

bool isEnglishUi();
