#pragma once

#include <QWidget>

class OdDbDatabase;
class QCheckBox;
class QVBoxLayout;
class WfColorLabel;
class WfOptions;
class WfQuantityMarkManager;

/// A page of the settings dialog: captions, and indented rows of controls that are bound to options. The options
/// outlive the page. A bound control has the option's key as its object name.
class WfSettingsPanel : public QWidget {
    Q_OBJECT

protected:
    explicit WfSettingsPanel(WfOptions& options);

    void addCaption(const QString& text);
    void addRow(std::initializer_list<QWidget*> controls);
    QWidget* addNote(const QString& text);

    QCheckBox* checkBox(const QString& text, const QString& key);
    WfColorLabel* swatch(const QString& key);

    WfOptions& m_options;

private:
    QVBoxLayout* m_rows;
};

class WfDrawingSettingsPanel : public WfSettingsPanel {
    Q_OBJECT

public:
    WfDrawingSettingsPanel(OdDbDatabase* drawing, WfOptions& options);
};

class WfMeasureSettingPanel : public WfSettingsPanel {
    Q_OBJECT

public:
    WfMeasureSettingPanel(WfOptions& options, WfQuantityMarkManager& marks);

signals:
    void pickTextHeightRequested();
    void pickLegendHeightRequested();

private:
    struct HeightChoice;

    void addHeightChoice(const HeightChoice& choice, WfQuantityMarkManager& marks);
    QWidget* transparencySlider();
    QWidget* labelContentBox();
    QWidget* lengthUnitBox();

    QList<QWidget*> m_manualChoices;
};

class WfSnapSettingsPanel : public WfSettingsPanel {
    Q_OBJECT

public:
    WfSnapSettingsPanel();
};
