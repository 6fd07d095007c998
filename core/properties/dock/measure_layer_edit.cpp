#include "core/properties/dock/measure_layer_edit.h"

#include "core/services/text_conversion.h"
#include "core/widgets/value_inputs.h"
#include "kit/db/accessors/symbol_tables.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>

WfMeasureLayerEdit::WfMeasureLayerEdit(QWidget* parent, bool showCaption)
    : QFrame(parent), m_combo(new WfNameComboBox) {
    auto* layout = new QHBoxLayout(this);
    layout->setMargin(0);
    if (showCaption)
        layout->addWidget(new QLabel(tr("图层：")));
    layout->addWidget(m_combo, 1);
    connect(m_combo->lineEdit(), &QLineEdit::editingFinished, this, &WfMeasureLayerEdit::settle);
    connect(m_combo, qOverload<int>(&QComboBox::activated), this, &WfMeasureLayerEdit::settle);
}

QString WfMeasureLayerEdit::layerName() const {
    const QString name = m_combo->currentText().trimmed();
    return name.isEmpty() ? m_fallbackName : name;
}

void WfMeasureLayerEdit::setLayerNames(const QStringList& names, const QString& current, const QStringList& ofDrawing) {
    m_drawingLayers = ofDrawing;
    for (const QString& name : names)
        offer(name);
    const QString fallback = current.isEmpty() ? names.value(0) : current;
    if (fallback.isEmpty())
        return;
    m_fallbackName = fallback;
    setLayerName(fallback);
}

void WfMeasureLayerEdit::setLayerName(const QString& name) {
    offer(name);
    const QSignalBlocker blocker(m_combo);
    m_combo->setCurrentIndex(m_combo->findText(name));
    m_combo->setEditText(name);
    showBeginning();
}

/// A line edit scrolls to the end of a text that is too long for it.
void WfMeasureLayerEdit::showBeginning() {
    m_combo->lineEdit()->home(false);
}

void WfMeasureLayerEdit::showPlaceholder(const QString& text) {
    m_fallbackName.clear();
    setLayerName({});
    m_combo->lineEdit()->setPlaceholderText(text);
}

void WfMeasureLayerEdit::offer(const QString& name) {
    const QSignalBlocker blocker(m_combo);
    if (!name.isEmpty() && m_combo->findText(name) < 0)
        m_combo->addItem(name);
}

void WfMeasureLayerEdit::settle() {
    const QString name = m_combo->currentText().trimmed();
    if (name.isEmpty() || m_drawingLayers.contains(name, Qt::CaseInsensitive) ||
        !odIsValidSymbolName(toOdString(name))) {
        setLayerName(m_fallbackName);
        return;
    }
    m_fallbackName = name;
    emit sig_valueChanged();
    showBeginning();
}
