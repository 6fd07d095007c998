#pragma once

#include "core/properties/dialogs/property_controls.h"

#include <QFileDialog>

/// A file dialog as a part of another dialog. It stays open: each accepted file is an edit, and giving up ends the
/// dialog around it.
class OdqPropControlFileDialog : public QFileDialog, public IqPropControl {
public:
    OdqPropControlFileDialog(const WfPropertyItem& item, QWidget* parent);

    /// The file that was accepted last.
    QString value() const override { return m_file; }
    void setValue(const QString&) override {}

protected:
    void done(int result) override;

private:
    QString m_filter;
    QString m_file;
};
