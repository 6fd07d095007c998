#pragma once

#include <QObject>

class QAction;

/// What stands behind a button: a command line and the path of an icon. Either may be a DIESEL expression, which is
/// evaluated at the moment of use.
class WfMenuMacro : public QObject {
    Q_OBJECT

public:
    WfMenuMacro(const QString& command, const QString& image);

    /// The action gets the icon, and from now on runs the macro. Any number of actions can be bound.
    void bindMacroAction(QAction* action);

    /// Evaluated.
    QString macroCommand() const;
    bool hasImageExpression() const;
    /// An image that doesn't exist leaves the action's icon as it is.
    void updateMacroIcon(QAction* action) const;

signals:
    /// Commands wait for input in loops of their own, so they start only when the click has been handled.
    void delay_excute_cmd(const QString& sCmd);

private:
    void execute(QAction* action);
    void chooseViewMode(int mode);
    void do_excute_cmd(const QString& sCmd);

    const QString m_command;
    const QString m_image;
};

/// The value of a DIESEL expression for the current drawing; any other text, and any text without a console, as it is.
QString evaluatedText(const QString& text);
