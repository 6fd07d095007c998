#pragma once

#include "core/drawing/pick_record.h"
#include "core/measure/find/search_area.h"
#include "core/widgets/dialog.h"

#include <QFrame>
#include <QImage>

class QHBoxLayout;
class QLabel;
class QRadioButton;

/// A picture of picked entities.
class LegendImageFrame : public QFrame {
    Q_OBJECT

public:
    using QFrame::QFrame;

    void setEntities(const OdDbObjectIdArray& entities);

signals:
    void sig_mouseClicked(bool bRightButton);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    OdDbObjectIdArray m_entities;
    QImage m_picture; ///< Null until it is needed.
};

/// Shows the sample of a symbol, and asks where to search for it. To pick in the drawing it closes with a choice, and
/// is run again afterwards.
class WfMeasureLegendDialog : public WfDialog {
    Q_OBJECT

public:
    enum Choice { None, PickSample, PickArea, Recognize };

    explicit WfMeasureLegendDialog(QWidget* parent = callingWindow());

    void setSampleEntities(const OdDbObjectIdArray& entities);
    const OdDbObjectIdArray& sampleEntities() const { return m_sample; }
    /// From two corners in the view's layout.
    void setSearchArea(const IqView& view, const OdGePoint3d& first, const OdGePoint3d& second);
    WfSearchArea searchArea() const;
    Choice choice() const { return m_choice; }

private:
    void choose(Choice choice);
    void confirm();

    Choice m_choice = None;
    OdDbObjectIdArray m_sample;
    WfSearchArea m_area; ///< The last one that was picked.
    LegendImageFrame* m_picture;
    QRadioButton* m_isLocal;
    QLabel* m_areaText;
};

/// A kind of symbols that the smart recognition tells apart, with the samples that the user has picked for it.
struct WfSymbolKind {
    enum Code { Pipe = 1, Device = 2 };

    QString name;
    Code code;
    std::vector<WfPickRecords> samples;
};

/// Collects samples of several kinds of symbols while its command waits for them.
class WfMeasureLegendExDialog : public QFrame {
    Q_OBJECT

public:
    WfMeasureLegendExDialog();

    void addSample(int row, const WfPickRecords& records);
    std::vector<WfSymbolKind> kinds() const;

signals:
    void sigSampleWanted(int row);
    void sigNext();
    void sigClosed();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    struct Row {
        WfSymbolKind kind;
        QHBoxLayout* layout;
        std::vector<LegendImageFrame*> pictures; ///< One for each sample.
    };

    void addRow(const QString& name, WfSymbolKind::Code code);
    void removeSample(LegendImageFrame* picture);

    std::vector<Row> m_rows;
};
