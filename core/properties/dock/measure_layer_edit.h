#pragma once

#include <QFrame>

class QComboBox;

/// An editable list of layer names for marks. A name that is no valid layer name, or is one of the drawing's own
/// layers, gives way to the fallback name, which is the last acceptable one.
class WfMeasureLayerEdit : public QFrame {
    Q_OBJECT

public:
    explicit WfMeasureLayerEdit(QWidget* parent = nullptr, bool showCaption = false);

    /// Trimmed; the fallback name while nothing is entered.
    QString layerName() const;
    /// Adds the missing names. `current`, or else the first name, is shown and becomes the fallback name. The layers
    /// of the drawing are told here, since another one may be in front by the time that the user leaves the field.
    void setLayerNames(const QStringList& names, const QString& current, const QStringList& ofDrawing);
    /// Keeps the fallback name.
    void setLayerName(const QString& name);
    /// Shows a hint in place of a name, and drops the fallback name.
    void showPlaceholder(const QString& text);

signals:
    /// The user settled on an acceptable name.
    void sig_valueChanged();

private:
    void offer(const QString& name);
    void settle();
    void showBeginning();

    QComboBox* m_combo;
    QString m_fallbackName;
    QStringList m_drawingLayers;
};
