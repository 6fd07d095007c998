#pragma once

#include <QPointer>
#include <QScreen>
#include <QWidget>

#include <vector>

/// The scale of the screen that shows the widget's window; 1 is 96 dots per inch, or a screen that Qt scales itself.
double dpiScale(const QWidget* widget);
QSize scaledSize(const QWidget* widget, QSize size);
/// `size`, or as much of it as a window with its frame can have on the widget's screen.
QSize fittedToScreen(const QWidget* widget, QSize size);

/// Records the sizes of a window and of some of its descendants when it is first shown, and from then on keeps their
/// minimum sizes proportional to the scale of that screen. Owned by the window.
class WfAdaptationHandler : public QObject {
    Q_OBJECT

public:
    /// Descendants that inherit one of `classNames` are adapted.
    explicit WfAdaptationHandler(QWidget* window, const QStringList& classNames = {});

signals:
    void dpiScaleChanged(double scale);

public slots:
    void OnScreenLogicalDotsChanged(double dotsPerInch);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct Record {
        QPointer<QWidget> widget;
        QSize size;
    };

    void adaptChildren(const QString& className);
    void recordWidget(QWidget* widget);
    void attachToScreen(QScreen* screen);
    void rescale(double scale);

    QStringList m_classNames;
    QPointer<QScreen> m_screen;
    std::vector<Record> m_records;
};
