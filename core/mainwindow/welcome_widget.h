#pragma once

#include <QFrame>
#include <QIcon>

#include <vector>

/// The start page: logo, slogan and as many tiles about the features as fit. Where the product's web address is
/// configured, the last tile leads there.
class WfWelcomeWidget_V2 : public QFrame {
    Q_OBJECT

public:
    explicit WfWelcomeWidget_V2(QWidget* parent = nullptr);

    /// The places of the tiles at the present size, row by row, that of the link included.
    std::vector<QRect> tileRects() const;

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    struct Feature {
        QString title;
        QString description;
    };

    int scaled(int pixels) const;
    QSize tileSize() const;
    bool isOverLink(const QPoint& point) const;
    void paintHeader(QPainter& painter, const QRect& box) const;
    void paintFeature(QPainter& painter, const QRect& tile, const Feature& feature) const;

    const QIcon m_logo;
    const QString m_address;
    const std::vector<Feature> m_features;
};
