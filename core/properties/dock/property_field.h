#pragma once

#include "core/properties/dock/property_source.h"

#include <QObject>

#include <optional>

class QWidget;

/// Joins an editor to one property of any number of sources. It is a child of its editor, and dies with it.
class WfPropertyField : public QObject {
    Q_OBJECT

public:
    QWidget* editor() const;
    const QString& key() const { return m_key; }
    /// The keyboard focus is in a text of the editor, which a reload would overwrite.
    bool isTextEditing() const;
    /// So is its list, which a reload would fill anew under the hand.
    bool isListOpen() const;

    /// These two get at least one source.
    virtual void load(const WfPropertySources& sources) = 0;
    /// False when the entry was a formula that a source refused.
    virtual bool store(const WfPropertySources& sources);

signals:
    /// Some editors send it during load() too.
    void sigEdited();
    void sigReloadWanted();
    /// What was entered is no value for it, and was dropped.
    void sigEntryRefused();

protected:
    WfPropertyField(const QString& key, QWidget* editor);

    /// Whether the sources disagree.
    bool isMixed(const WfPropertySources& sources) const;
    /// What store() writes into every source; nothing when the user has changed nothing.
    virtual std::optional<QVariant> takeEntry() { return {}; }

private:
    QString m_key;
};

/// What fields show where their sources disagree. It is never written.
QString mixedValueText();

/// Null for a key that can't be edited. The caller gives the editor a parent.
WfPropertyField* createPropertyField(const WfQuantityDetailTable& table, const QString& key);
