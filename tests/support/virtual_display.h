#pragma once

#include <QProcess>

/// A display for this process and those it starts, while it lives: no other test takes its pointer, focus or clipboard
/// away, and nothing shows on the developer's screen. An application that shall use it is made after it.
class VirtualDisplay : public QProcess {
public:
    /// Raises std::runtime_error when there is no Xvfb.
    VirtualDisplay();
    ~VirtualDisplay() override;

private:
    void setupChildProcess() override;

    const QByteArray m_outerDisplay = qgetenv("DISPLAY"), m_outerPlatform = qgetenv("QT_QPA_PLATFORM");
};
