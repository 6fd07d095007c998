#pragma once

#include <QPointer>
#include <QWidget>

/// Gives the keys to the window that a dialog belongs to when it closes. The window system may think of another one,
/// and takes a while.
class DialogReturn {
public:
    void closeDialog(const QWidget& dialog);
    /// After the key that has closed a dialog. Some window managers choose the main window, and take what was asked for
    /// at the press of the key for older than that. What has come up since then keeps the keys.
    void endKey();
    /// The user has gone on, by a key or a click.
    void forget() { m_window = nullptr; }

private:
    QPointer<QWidget> m_window; ///< To which the keys went.
};
