#include "core/widgets/icon_pickers.h"

#include "core/widgets/button_group.h"
#include "core/widgets/label_button.h"
#include "core/widgets/page_panel_widget.h"

#include <QDir>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QScrollArea>
#include <QScrollBar>
#include <QVBoxLayout>

namespace {

constexpr int kCellSize = 48;
constexpr int kCellGap = 8;
constexpr int kCellPitch = kCellSize + kCellGap;

QMap<QString, QStringList> readGroup(const QDir& folder) {
    QMap<QString, QStringList> pathsByShape;
    for (const QString& name : folder.entryList(QDir::Files)) {
        const QStringList shapeAndColor = name.split('_');
        if (shapeAndColor.size() == 2)
            pathsByShape[shapeAndColor.first()] << folder.filePath(name);
    }
    return pathsByShape;
}

QScrollArea* inBlackScrollArea(QWidget* panel) {
    auto* area = new QScrollArea;
    area->setObjectName("LegendPictures");
    area->setWidget(panel);
    area->setAlignment(Qt::AlignHCenter);
    area->setMinimumWidth(panel->width() + area->verticalScrollBar()->sizeHint().width() + 2 * area->frameWidth());
    return area;
}

} // namespace

void WfIconPanelWidget::setIconPaths(const QMap<QString, QStringList>& pathsByShape) {
    m_cells.clear();
    QRect all;
    int top = kCellGap;
    for (const QStringList& paths : pathsByShape) {
        for (int column = 0; column < paths.size(); ++column) {
            const QRect cell(kCellGap + column * kCellPitch, top, kCellSize, kCellSize);
            m_cells.insert(paths[column], cell);
            all |= cell;
        }
        top += kCellPitch;
    }
    setFixedSize(all.size() + QSize(2 * kCellGap, 2 * kCellGap));
    update();
}

QRect WfIconPanelWidget::select(const QString& path) {
    m_selection = m_cells.contains(path) ? path : QString();
    update();
    return m_cells.value(path);
}

void WfIconPanelWidget::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    for (auto cell = m_cells.cbegin(); cell != m_cells.cend(); ++cell) {
        if (cell->intersects(event->rect()))
            painter.drawPixmap(*cell, QPixmap(cell.key()));
    }
    painter.setPen(QPen(Qt::white, 2));
    if (!m_selection.isEmpty())
        painter.drawRect(m_cells.value(m_selection));
}

void WfIconPanelWidget::mousePressEvent(QMouseEvent* event) {
    for (auto cell = m_cells.cbegin(); cell != m_cells.cend(); ++cell) {
        if (cell->contains(event->pos())) {
            select(cell.key());
            emit sig_path_changed(cell.key());
            return;
        }
    }
}

WfIconGroupWidget::WfIconGroupWidget(QWidget* parent) : QFrame(parent), m_pages(new WfPagePanelWidget) {
    setObjectName("CountIconComboBox");
    m_pages->setButtonSpacing(2);
    auto* layout = new QVBoxLayout(this);
    layout->setMargin(0);
    layout->addWidget(m_pages);

    const QDir catalogue(":/legend/images/legend_pics");
    for (const QString& group : catalogue.entryList(QDir::Dirs)) {
        const QMap<QString, QStringList> pathsByShape = readGroup(catalogue.filePath(group));
        if (pathsByShape.isEmpty())
            continue;
        auto* panel = new WfIconPanelWidget;
        panel->setIconPaths(pathsByShape);
        if (m_panels.isEmpty())
            panel->select(pathsByShape.first().first());
        connect(panel, &WfIconPanelWidget::sig_path_changed, this, &WfIconGroupWidget::selectIconPath);
        m_panels << panel;
        m_pages->addPage(tr("组%1").arg(group), inBlackScrollArea(panel));
    }
}

void WfIconGroupWidget::selectIconPath(const QString& path) {
    for (int page = 0; page < m_panels.size(); ++page) {
        const QRect cell = m_panels[page]->select(path);
        if (cell.isNull())
            continue;
        m_pages->setCurrentPage(page);
        auto* area = static_cast<QScrollArea*>(m_pages->pageAt(page));
        area->ensureVisible(cell.center().x(), cell.center().y(), kCellPitch / 2, kCellPitch / 2);
    }
}

QString WfIconGroupWidget::selectedIconPath() const {
    for (const WfIconPanelWidget* panel : m_panels) {
        if (!panel->selection().isEmpty())
            return panel->selection();
    }
    return {};
}

void WfIconGroupWidget::showEvent(QShowEvent*) {
    // Only now is it known how far to scroll.
    selectIconPath(selectedIconPath());
}

WfIconGroupDialog::WfIconGroupDialog(const QString& initialPath, QWidget* parent)
    : WfDialog(parent), m_group(new WfIconGroupWidget) {
    setWindowTitle(tr("样式设置"));
    m_group->selectIconPath(initialPath);

    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_group, 1);
    layout->addWidget(new WfButtonGroup(*this));
    resize(sizeHint().width(), 530);
}

WfIconLabel::WfIconLabel(QWidget* parent) : QLabel(parent) {
    setCursor(Qt::PointingHandCursor);
}

void WfIconLabel::setIconPath(const QString& path) {
    m_path = path;
    update();
}

void WfIconLabel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::gray);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    const int side = std::min(width(), height());
    painter.drawPixmap((width() - side) / 2, (height() - side) / 2, side, side, QPixmap(m_path));
}

void WfIconLabel::mouseReleaseEvent(QMouseEvent* event) {
    if (!isClickOn(*this, *event))
        return;
    // A panel may rebuild its form while the dialog is open.
    const QPointer<WfIconLabel> self(this);
    WfIconGroupDialog dialog(m_path);
    if (dialog.exec() != QDialog::Accepted || !self)
        return;
    const QString chosen = dialog.groupWidget()->selectedIconPath();
    if (chosen.isEmpty())
        return;
    setIconPath(chosen);
    emit icon_path_changed(chosen);
}
