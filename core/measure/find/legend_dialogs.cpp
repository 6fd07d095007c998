/*
 * Holds the windows in which the user gathers samples of symbols, and the small picture that shows
 * a sample. The modal dialog closes for each pick with a choice that its caller reads, and keeps
 * sample and area as members so that it can be run again. The other window stays open and only
 * emits signals; its command answers them by adding samples to the row that was asked for.
 * Pictures are rendered when they are first painted, and kept until their entities or their size
 * change.
 */
#include "core/measure/find/legend_dialogs.h"

#include "core/measure/find/entity_image.h"
#include "core/services/iq_view.h"
#include "core/view/point_formatter.h"
#include "core/widgets/button_group.h"
#include "core/widgets/label_button.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/named.h"
#include "core/widgets/theme_icon.h"

#include <QGridLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>
#include <QToolButton>

namespace {

constexpr int kPictureMargin = 8;

// The widgets get their parent only when the row joins the layout of a window.
QHBoxLayout* rowOf(std::initializer_list<QWidget*> widgets) {
    auto* row = new QHBoxLayout;
    for (QWidget* widget : widgets)
        row->addWidget(widget);
    return row;
}

} // namespace

// Only drops the old picture; the next paint event renders the new one.
void LegendImageFrame::setEntities(const OdDbObjectIdArray& entities) {
    m_entities = entities;
    m_picture = {};
    update();
}

void LegendImageFrame::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    const QRect inside = rect().adjusted(kPictureMargin, kPictureMargin, -kPictureMargin, -kPictureMargin);
    // A frame no larger than its margins has no room for an image, and a painter can't work on an
    // empty one.
    if (inside.isEmpty())
        return;
    if (m_picture.isNull()) {
        // Sized in device pixels to stay sharp on dense screens: a frame of 64 x 64 leaves 48 x 48
        // inside the margins, which makes an image of 96 x 96 at a ratio of 2. Drawing it into the
        // rectangle scales it back.
        m_picture = QImage(inside.size() * devicePixelRatioF(), QImage::Format_RGBA8888);
        m_picture.fill(Qt::black);
        renderEntitiesToImage(m_picture, m_entities);
    }
    painter.drawImage(inside, m_picture);
}

// The kept picture has the old size and would be stretched.
void LegendImageFrame::resizeEvent(QResizeEvent*) {
    m_picture = {};
}

void LegendImageFrame::mouseReleaseEvent(QMouseEvent* event) {
    emit sig_mouseClicked(event->button() == Qt::RightButton);
}

WfMeasureLegendDialog::WfMeasureLegendDialog(QWidget* parent)
    : WfDialog(parent), m_picture(named("frameLegend", new LegendImageFrame)),
      m_isLocal(named("rbIdentityRect", new QRadioButton(tr("局部区域")))),
      m_areaText(named("labelRectText", new QLabel)) {
    setWindowTitle(tr("图形识别"));
    auto* pickSample = named("btnSelectLegend", new QPushButton(tr("重新选择")));
    auto* pickArea = named("btnSelectRect", new QPushButton(tr("选择范围")));
    auto* buttons = new WfButtonGroup(*this, [this] { confirm(); });
    buttons->firstButton()->setObjectName("btnNext");
    buttons->secondButton()->setObjectName("btnCancel");
    auto* whole = named("rbIdentityPage", new QRadioButton(tr("整张图纸")));
    whole->setChecked(true);
    setAccentTextColor(pickArea);
    m_picture->setMinimumSize(0, 128);
    m_picture->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    m_areaText->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);

    auto* limits = wrappedLabel(tr("图块旋转或镜像后也能找到，但不查找其他图块和外部参照内的图块，一个阵列只算一个。"
                                   "散线只能找到平移后的副本，单独的文字不论方向都能找到。"));

    auto* sampleRow = rowOf({new QLabel(tr("第一步：选择要统计的图形"))});
    sampleRow->addStretch();
    sampleRow->addWidget(pickSample);
    auto* column = new QVBoxLayout(this);
    column->addLayout(sampleRow);
    column->addWidget(m_picture);
    column->addWidget(limits);
    column->addWidget(new QLabel(tr("第二步：选择要统计的图形区域")));
    column->addWidget(whole);
    column->addLayout(rowOf({m_isLocal, m_areaText, pickArea}));
    column->addWidget(buttons);
    // With room for each line of the wrapped text, which the least size of a dialog doesn't know.
    constexpr int kWidth = 437, kUsualHeight = 330;
    resize(kWidth, std::max(kUsualHeight, column->totalHeightForWidth(kWidth)));

    connect(pickSample, &QPushButton::clicked, this, [this] { choose(PickSample); });
    connect(pickArea, &QPushButton::clicked, this, [this] { choose(PickArea); });
    // Reacts to clicked, which setChecked() doesn't emit, so setSearchArea() can check the button
    // without asking for another pick. An area that was picked before is used again.
    connect(m_isLocal, &QRadioButton::clicked, this, [this] {
        if (!m_area.box.isValidExtents())
            choose(PickArea);
    });
}

void WfMeasureLegendDialog::setSampleEntities(const OdDbObjectIdArray& entities) {
    m_sample = entities;
    m_picture->setEntities(entities);
}

// The text shows the corners in user coordinates, while the area is made from the corners as they
// came.
void WfMeasureLegendDialog::setSearchArea(const IqView& view, const OdGePoint3d& first, const OdGePoint3d& second) {
    const WfPointFormatter formatter(view.getDatabase());
    const auto text = [&](const OdGePoint3d& point) { return formatter.format(formatter.toUserPoint(point)); };
    m_isLocal->setChecked(true);
    m_areaText->setText(text(first) + ", " + text(second));
    m_area = WfSearchArea::between(view, first, second);
}

// A default area stands for the whole sheet. The picked one stays in m_area meanwhile, so the user
// can switch back to it.
WfSearchArea WfMeasureLegendDialog::searchArea() const {
    return m_isLocal->isChecked() ? m_area : WfSearchArea();
}

// Accepts even when the user only wants to pick, so the caller must look at choice() to know
// whether the search may begin.
void WfMeasureLegendDialog::choose(Choice choice) {
    m_choice = choice;
    accept();
}

// While something is missing, it only tells the user and leaves the dialog open.
void WfMeasureLegendDialog::confirm() {
    if (m_sample.empty())
        showInformationMessage(tr("请先选择要统计的图形。"));
    else if (m_isLocal->isChecked() && !m_area.box.isValidExtents())
        showInformationMessage(tr("请先选择范围。"));
    else
        choose(Recognize);
}

WfMeasureLegendExDialog::WfMeasureLegendExDialog() {
    setWindowTitle(tr("智能识别"));
    auto* grid = new QGridLayout(this);
    grid->setColumnStretch(1, 1);
    grid->addWidget(new QLabel(tr("名称")), 0, 0);
    grid->addWidget(new QLabel(tr("图例")), 0, 1);
    addRow(tr("腰轮流量计"), WfSymbolKind::Device);
    addRow(tr("异径管"), WfSymbolKind::Device);
    addRow(tr("阀门"), WfSymbolKind::Device);
    addRow(tr("法兰"), WfSymbolKind::Device);
    addRow(tr("管道"), WfSymbolKind::Pipe);

    // Row 0 of the grid has the headings, so the five kinds fill rows 1 to 5. The empty row 6
    // takes up the spare height, and the button goes to row 7.
    const int lastRow = int(m_rows.size()) + 1;
    grid->setRowStretch(lastRow, 1);
    auto* next = new QPushButton(tr("下一步"));
    next->setFocusPolicy(Qt::NoFocus);
    grid->addWidget(next, lastRow + 1, 0, 1, 2);
    // Does nothing until at least one kind has a sample.
    connect(next, &QPushButton::clicked, this, [this] {
        const auto hasSample = [](const Row& row) { return !row.kind.samples.empty(); };
        if (std::any_of(m_rows.begin(), m_rows.end(), hasSample))
            emit sigNext();
    });
}

void WfMeasureLegendExDialog::addRow(const QString& name, WfSymbolKind::Code code) {
    const int row = int(m_rows.size());
    auto* addButton = new QToolButton;
    addButton->setIcon(QIcon(themeIconPath("add_legend")));
    addButton->setFocusPolicy(Qt::NoFocus);
    auto* pictures = new QHBoxLayout;
    pictures->addWidget(addButton);
    pictures->addStretch();
    auto* grid = static_cast<QGridLayout*>(layout());
    // The constructor must have made the grid before it adds rows.
    grid->addWidget(new QLabel(name), row + 1, 0);
    grid->addLayout(pictures, row + 1, 1);
    m_rows.push_back({{name, code, {}}, pictures, {}});
    // Takes the index and not the address of the row, since m_rows may move its elements while it
    // grows. The same index comes back to addSample().
    connect(addButton, &QToolButton::clicked, this, [this, row] { emit sigSampleWanted(row); });
}

void WfMeasureLegendExDialog::addSample(int index, const WfPickRecords& records) {
    if (index < 0 || size_t(index) >= m_rows.size())
        return;
    Row& row = m_rows[size_t(index)];
    auto* picture = new LegendImageFrame;
    picture->setMinimumSize(64, 64);
    picture->setEntities(entitiesOf(records));
    picture->setToolTip(tr("右键点击可删除"));
    // The position equals the number of pictures, which keeps the button behind them: the third
    // picture goes to position 2 and pushes the button to 3.
    row.layout->insertWidget(int(row.pictures.size()), picture);
    row.pictures.push_back(picture);
    // Pictures and samples must grow and shrink together, because removeSample() finds a sample by
    // the position of its picture.
    row.kind.samples.push_back(records);
    // Queued, since the picture must not die in its own event.
    const auto onClick = [this, picture](bool isRight) {
        if (isRight)
            removeSample(picture);
    };
    connect(picture, &LegendImageFrame::sig_mouseClicked, this, onClick, Qt::QueuedConnection);
}

void WfMeasureLegendExDialog::removeSample(LegendImageFrame* picture) {
    for (Row& row : m_rows) {
        const auto found = std::find(row.pictures.begin(), row.pictures.end(), picture);
        if (found == row.pictures.end())
            continue;
        row.kind.samples.erase(row.kind.samples.begin() + (found - row.pictures.begin()));
        row.pictures.erase(found);
        // This also takes it out of the layout, so positions there match the list again.
        delete picture;
        return;
    }
}

// Kinds without samples are included, in the order of the rows.
std::vector<WfSymbolKind> WfMeasureLegendExDialog::kinds() const {
    std::vector<WfSymbolKind> kinds;
    for (const Row& row : m_rows)
        kinds.push_back(row.kind);
    return kinds;
}

void WfMeasureLegendExDialog::closeEvent(QCloseEvent*) {
    emit sigClosed();
}
