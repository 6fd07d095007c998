#include "core/measure/count_command.h"

#include "core/measure/count_dialog.h"
#include "core/measure/mark_tracker.h"
#include "core/services/iq_application.h"
#include "core/services/options.h"

namespace {

/// The picture at the cursor, as large as the mark will be.
class WfMeasureCountTracker : public WfMarkTracker {
public:
    /// Without a continued item the options say how large that is.
    WfMeasureCountTracker(const WfToolInput& input, const QString& imagePath, const WfQuantityDetailItem* continued)
        : WfMarkTracker(input, WfItemType::count), m_imagePath(imagePath) {
        if (continued)
            m_height = continued->value(kHeightKey);
    }

private:
    static constexpr char kHeightKey[] = "_lgheight_";

    void fillItem(WfQuantityDetailItem& item) const override {
        item.setImagePath(m_imagePath);
        item.setValue("_gtvisible_", false);
        if (m_height.isValid())
            item.setValue(kHeightKey, m_height);
    }
    void placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) override {
        part.setPosition(cursor.x, cursor.y);
    }

    QString m_imagePath;
    QVariant m_height;
};

} // namespace

bool WfMeasureCountCommand::measureFigure() {
    if (m_name.isEmpty() && !settleName())
        return false;
    OdStaticRxObject<WfMeasureCountTracker> tracker(input(), m_imagePath, continuedItem());
    const OdGePoint3d point =
        input().getPoint(tr("在要统计数量的图形旁点击左键。可以连续操作，右键或ESC完成统计。"), &tracker);
    extend(
        [this](WfQuantityDetailItem& item) {
            item.setImagePath(m_imagePath);
            item.setCategory(m_name);
        },
        [&](WfQuantityDetailItem& item) { item.createSubItem(WfItemType::count)->setPosition(point.x, point.y); });
    return true;
}

bool WfMeasureCountCommand::settleName() {
    if (const WfQuantityDetailItem* item = continuedItem()) {
        m_name = item->category();
        m_imagePath = item->imagePath();
        return true;
    }
    WfMeasureCountDialog dialog(WfMeasureCountDialog::StartMeasuring,
                                input().table().options()->value("category").toString());
    if (execDialog(dialog) != QDialog::Accepted)
        return false;
    m_name = dialog.name();
    m_imagePath = dialog.imagePath();
    return true;
}
