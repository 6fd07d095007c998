#pragma once

#include "kit/ed/base_io.h"

#include <QPointer>

class OdqConsoleTab;
struct CommandState;

/// Answers the requests of a tab's commands: from their pending input first, else by waiting for the user.
class ConsoleIoImpl : public OdEdBaseIO {
public:
    explicit ConsoleIoImpl(OdqConsoleTab* tab);

    QString getString(const QString& prompt, OdEd::Options options, OdEdStringTracker* tracker) override;
    OdGePoint3d getPoint(const QString& prompt, OdEd::Options options, OdEdPointTracker* tracker) override;
    void putString(const QString& text) override;
    uint32_t getKeyState() const override;
    bool lastAnswerWasFinished() const override { return m_lastWasFinished; }

private:
    OdqConsoleTab& tab() const;
    CommandState& beginRequest();
    QString takePendingWord(CommandState& state, OdEd::Options options);

    QPointer<OdqConsoleTab> m_tab;
    bool m_lastWasFinished = false;
};
