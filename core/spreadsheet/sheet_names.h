#pragma once

#include <QHash>
#include <QSet>
#include <QStringList>

/// Gives out names of worksheets that spreadsheets accept and that aren't taken.
class WfSheetNames {
public:
    explicit WfSheetNames(const QStringList& taken);

    /// `wanted` with `suffix`, then the same with 2, 3 and so on behind it. The first free "Sheet%1" when nothing is
    /// left of `wanted`.
    QString next(const QString& wanted, const QString& suffix = {});

private:
    bool take(const QString& name);

    QSet<QString> m_taken;           ///< Letter case doesn't count.
    QHash<QString, int> m_lastCount; ///< Of each name that was wanted.
};
