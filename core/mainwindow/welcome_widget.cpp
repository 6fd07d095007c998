#include "core/mainwindow/welcome_widget.h"

#include "core/services/addresses.h"
#include "core/services/appearance.h"
#include "core/widgets/dpi_adaptation.h"

#include <QDesktopServices>
#include <QMouseEvent>
#include <QPainter>
#include <QUrl>

namespace {

constexpr int kTileWidth = 220;
constexpr int kGap = 12; ///< between tiles, and inside them
constexpr int kPanelMargin = 28;
constexpr int kHeaderHeight = 116;
constexpr int kFooterHeight = 60;
constexpr int kLogoSide = 64;
constexpr int kCornerRadius = 8;

constexpr QRgb kTitleColor = 0x1F2937;
constexpr QRgb kTextColor = 0x5B6575;
constexpr QRgb kLineColor = 0xE3E7ED;
constexpr QRgb kTileColor = 0xF8FAFC;

QFont boldFont(QFont font, double factor) {
    font.setBold(true);
    font.setPointSizeF(font.pointSizeF() * factor);
    return font;
}

QFont titleFont(const QFont& base) {
    return boldFont(base, 10.0 / 9);
}

void paintCard(QPainter& painter, const QRect& box, const QColor& color) {
    painter.setPen(QColor(kLineColor));
    painter.setBrush(color);
    painter.drawRoundedRect(QRectF(box).adjusted(0.5, 0.5, -0.5, -0.5), kCornerRadius, kCornerRadius);
}

void paintText(QPainter& painter, const QRect& box, int flags, const QFont& font, const QColor& color,
               const QString& text) {
    painter.setFont(font);
    painter.setPen(color);
    painter.drawText(box, flags | Qt::TextWordWrap, text);
}

} // namespace

WfWelcomeWidget_V2::WfWelcomeWidget_V2(QWidget* parent)
    : QFrame(parent), m_logo(":/Wrenfel_64_tr.png"), m_address(configuredAddress("product")),
      m_features{
          {tr("快速打开"), tr("大图纸也能很快打开。")},
          {tr("文字完整"), tr("自带矢量字库，缺少字体的图纸也能显示文字和符号。")},
          {tr("显示准确"), tr("填充、线宽和线型按图纸原样显示。")},
          {tr("底图灰显"), tr("把图纸显示为灰色，标注更醒目，便于核对。")},
          {tr("测量工具"), tr("测量个数、长度、多段线长度、面积和角度。")},
          {tr("拾取图形"), tr("直接拾取图纸中的线和面，也可以自己绘制。")},
          {tr("图形识别"), tr("按样例查找相同图形并统计数量。")},
          {tr("表达式列"), tr("用表达式由测量值计算新的列。")},
          {tr("工程量表"), tr("测量结果集中在表格中，选中一行即可在图纸上找到对应标注。")},
          {tr("分类汇总"), tr("按所选的列分组，自动得到汇总表。")},
          {tr("导出表格"), tr("测量和汇总结果可以导出为Excel文件。")},
          {tr("独立保存"), tr("测量数据单独存放，不改动图纸文件。")},
          {tr("图层控制"), tr("选中图形即可隐藏它所在的图层。")},
          {tr("分解图形"), tr("分解块参照和填充，可一次处理多个。")},
          {tr("标注样式"), tr("可设置标注的颜色、透明度、线型、线宽和内容。")},
      } {
    setMinimumSize(100, 100);
    setMouseTracking(true);
}

int WfWelcomeWidget_V2::scaled(int pixels) const {
    return qRound(pixels * dpiScale(this));
}

QSize WfWelcomeWidget_V2::tileSize() const {
    const QRect room(0, 0, scaled(kTileWidth - 2 * kGap), 1000);
    int textHeight = 0;
    for (const Feature& feature : m_features)
        textHeight =
            std::max(textHeight, fontMetrics().boundingRect(room, Qt::TextWordWrap, feature.description).height());
    return {scaled(kTileWidth), QFontMetrics(titleFont(font())).height() + textHeight + scaled(2 * kGap + kGap / 3)};
}

std::vector<QRect> WfWelcomeWidget_V2::tileRects() const {
    const QSize tile = tileSize();
    const QSize step = tile + QSize(scaled(kGap), scaled(kGap));
    const QSize room = size() - QSize(scaled(2 * kPanelMargin), scaled(kHeaderHeight + kFooterHeight));
    // Only full rows: four by four with the link, five by three without.
    const bool hasLink = !m_address.isEmpty();
    const int columns = std::min(hasLink ? 4 : 5, room.width() / step.width());
    if (columns <= 0)
        return {};
    const int rows = std::min((int(m_features.size()) + hasLink) / columns, room.height() / step.height());

    const QPoint corner(scaled(kPanelMargin + kGap / 2) + (room.width() - columns * step.width()) / 2,
                        scaled(kHeaderHeight + kGap / 2) + (room.height() - rows * step.height()) / 2);
    std::vector<QRect> tiles;
    for (int i = 0; i < rows * columns; ++i)
        tiles.emplace_back(corner + QPoint(i % columns * step.width(), i / columns * step.height()), tile);
    return tiles;
}

void WfWelcomeWidget_V2::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), colorByIndex(UiColor::startPageBackground));
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    const std::vector<QRect> tiles = tileRects();
    if (tiles.empty()) {
        // A low window at a large scale shows at least whose page it is.
        if (width() > scaled(kTileWidth + 2 * kPanelMargin))
            paintHeader(painter, rect());
        return;
    }

    const QRect grid = tiles.front() | tiles.back();
    const QRect header(grid.left(), grid.top() - scaled(kHeaderHeight), grid.width(), scaled(kHeaderHeight));
    const QRect footer(grid.left(), grid.bottom() + 1, grid.width(), scaled(kFooterHeight));
    paintCard(painter, (header | footer).adjusted(-scaled(kPanelMargin), 0, scaled(kPanelMargin), 0),
              colorByIndex(UiColor::startPagePanel));
    paintHeader(painter, header);
    paintText(painter, footer, Qt::AlignCenter, font(), kTextColor, tr("看得清，量得准，存得住"));

    for (size_t i = 0; i < tiles.size(); ++i) {
        paintCard(painter, tiles[i], kTileColor);
        if (i + 1 < tiles.size() || m_address.isEmpty())
            paintFeature(painter, tiles[i], m_features[i]);
        else
            paintText(painter, tiles[i], Qt::AlignCenter, font(), colorByIndex(UiColor::startPageText), tr("查看更多"));
    }
}

void WfWelcomeWidget_V2::paintHeader(QPainter& painter, const QRect& box) const {
    const QString slogan = tr("翎岫：打开图纸，量出结果");
    const int side = scaled(kLogoSide);
    const int indent = side + scaled(kGap);
    const bool isNarrow = box.width() < scaled(2 * kTileWidth);
    const QFont sloganFont = isNarrow ? titleFont(font()) : boldFont(font(), 1.8);
    const int spare = box.width() - indent - QFontMetrics(sloganFont).horizontalAdvance(slogan);
    const int left = std::max(0, spare / 2);
    m_logo.paint(&painter, {box.left() + left, box.center().y() - side / 2, side, side});
    paintText(painter, box.adjusted(left + indent, 0, 0, 0), Qt::AlignVCenter, sloganFont, kTitleColor, slogan);
}

void WfWelcomeWidget_V2::paintFeature(QPainter& painter, const QRect& tile, const Feature& feature) const {
    const QRect box = tile - QMargins(1, 1, 1, 1) * scaled(kGap);
    paintText(painter, box, Qt::AlignTop, titleFont(font()), kTitleColor, feature.title);
    const int titleHeight = painter.fontMetrics().height() + scaled(kGap / 3);
    paintText(painter, box.adjusted(0, titleHeight, 0, scaled(kGap)), Qt::AlignTop, font(), kTextColor,
              feature.description);
}

bool WfWelcomeWidget_V2::isOverLink(const QPoint& point) const {
    if (m_address.isEmpty())
        return false;
    const std::vector<QRect> tiles = tileRects();
    return !tiles.empty() && tiles.back().contains(point);
}

void WfWelcomeWidget_V2::mouseMoveEvent(QMouseEvent* event) {
    setCursor(isOverLink(event->pos()) ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void WfWelcomeWidget_V2::mousePressEvent(QMouseEvent* event) {
    if (isOverLink(event->pos()))
        QDesktopServices::openUrl(QUrl(m_address));
}
