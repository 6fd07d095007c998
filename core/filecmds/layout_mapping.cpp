#include "core/filecmds/layout_mapping.h"

#include "core/quantity/model/file_index.h"
#include "core/services/iq_application.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dialog.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"

#include <QComboBox>
#include <QCoreApplication>
#include <QFormLayout>
#include <QLabel>

namespace {

/// For each paper layout of the drawing, the layout of the data whose items it is to get.
class WfMapTableLayoutsDialog : public WfDialog {
    Q_DECLARE_TR_FUNCTIONS(WfMapTableLayoutsDialog)

public:
    WfMapTableLayoutsDialog(const WfLayoutNames& dataLayouts, const WfLayoutNames& drawingLayouts, QWidget* parent)
        : WfDialog(parent) {
        setWindowTitle(tr("加载布局数据"));
        auto* explanation = new QLabel(
            tr("当前图纸有一部分布局未能加载到翎岫数据，而在被加载的翎岫数据中，有一部分布局数据无法关联到原布局！"
               "如果想将此部分数据加载到布局上，请指定对应关系，不指定不加载。\n\n"
               "注：一般当图纸设计变更增删布局或者手动加载其他图纸的翎岫数据时会出现此种情况。"));
        explanation->setWordWrap(true);

        auto* rows = new QFormLayout;
        rows->addRow(tr("当前图纸的布局"), new QLabel(tr("要加载的数据的布局")));
        for (auto layout = drawingLayouts.begin(); layout != drawingLayouts.end(); ++layout) {
            auto* name = new QLabel(layout.value());
            name->setTextFormat(Qt::PlainText);
            rows->addRow(name, addChoice(dataLayouts, drawingLayouts, layout.key()));
        }

        auto* column = new QVBoxLayout(this);
        column->addWidget(explanation);
        column->addLayout(rows);
        column->addStretch();
        column->addWidget(new WfButtonGroup(*this, {}, tr("确定"), {}));
        resize(scaledSize(parent, {600, 400}));
    }

    /// Of two rows that choose the same data, the lower one gets them.
    WfLayoutMap layoutMap() const {
        WfLayoutMap map;
        for (auto choice = m_choices.begin(); choice != m_choices.end(); ++choice) {
            if (const WfLayoutHandle dataLayout = choice.value()->currentData().toULongLong())
                map[dataLayout] = choice.key();
        }
        return map;
    }

private:
    QComboBox* addChoice(const WfLayoutNames& dataLayouts, const WfLayoutNames& drawingLayouts,
                         WfLayoutHandle drawingLayout) {
        auto* choice = new QComboBox;
        choice->addItem(tr("不指定"), 0);
        for (auto layout = dataLayouts.begin(); layout != dataLayouts.end(); ++layout) {
            choice->addItem(layout.value(), quint64(layout.key()));
            const bool isRenumbered = isLayoutRenumbered(layout.key(), layout.value(), drawingLayouts);
            if (isRenumbered ? layout.value() == drawingLayouts[drawingLayout] : layout.key() == drawingLayout)
                choice->setCurrentIndex(choice->count() - 1);
        }
        return m_choices[drawingLayout] = choice;
    }

    QMap<WfLayoutHandle, QComboBox*> m_choices;
};

} // namespace

std::optional<WfLayoutMap> mapTableLayouts(const OdDbDatabase& database, const QJsonObject& data) {
    WfLayoutNames dataLayouts, drawingLayouts;
    QMap<WfLayoutHandle, int> counts;
    const bool mustAsk = WfQuantityFileIndex::layoutsNeedMapping(data, database, dataLayouts, counts, drawingLayouts);
    dataLayouts.remove(0);
    drawingLayouts.remove(0);
    if (mustAsk) {
        WfMapTableLayoutsDialog dialog(dataLayouts, drawingLayouts, dialogParent());
        return execQuestion(dialog) == QDialog::Accepted ? std::optional(dialog.layoutMap()) : std::nullopt;
    }
    WfLayoutMap unchanged;
    for (const WfLayoutHandle layout : drawingLayouts.keys())
        unchanged[layout] = layout;
    return unchanged;
}
