#pragma once

#include "core/widgets/dialog.h"
#include "kit/ge/point.h"

class OdDbDatabase;
class QComboBox;
class QLineEdit;
class QRadioButton;

/// Whether the target of "translate_drawing" is picked or typed. It leaves the keyboard to the view.
class WfTranslateDrawingOptionDialog : public QWidget {
    Q_OBJECT

public:
    WfTranslateDrawingOptionDialog();

    bool isManualInput() const;

signals:
    void sigModeChanged();
    void sigClosed();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    QRadioButton* m_picked;
};

/// Asks for the target's coordinates.
class WfInputCoordDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfInputCoordDialog(OdDbDatabase* database, QWidget* parent = callingWindow());

    /// In world coordinates, once it was accepted.
    const OdGePoint3d& point() const { return m_point; }

private:
    void confirm();

    OdDbDatabase* m_database;
    QComboBox* m_system;
    QLineEdit *m_x, *m_y;
    OdGePoint3d m_point;
};
