#pragma once

#include "core/services/iq_view.h"

#include <QCursor>
#include <QPointer>
#include <QWidget>

/// Gives a view another cursor for as long as it lives. The view may close meanwhile.
class SaveCursor {
public:
    SaveCursor(IqView* view, const QCursor& cursor)
        : m_view(view), m_widget(view->renderWidget()), m_before(view->cursor()) {
        view->setCursor(cursor);
    }
    ~SaveCursor() {
        if (m_widget)
            m_view->setCursor(m_before);
    }
    Q_DISABLE_COPY(SaveCursor)

private:
    IqView* m_view;
    QPointer<QWidget> m_widget;
    QCursor m_before;
};
