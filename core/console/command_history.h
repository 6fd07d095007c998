#pragma once

#include "core/console/command_names.h"

#include <array>

class QSettings;

/// What the command line is asked for. The numbers are part of the stored history.
enum class InputType { Command = 1, String, Text, Keyword, Point, Distance, Angle, Int, Real, Color };

/// The latest answers of each input type, newest first; shared by the command lines of all drawings.
class CommandHistory {
public:
    static CommandHistory& instance();

    const QStringList& entries(InputType type) const { return m_lists[indexOf(type)]; }
    void add(InputType type, const QString& text);

    void load(const QSettings& settings);
    void save(QSettings& settings) const;

private:
    static constexpr int kTypeCount = int(InputType::Color);
    static constexpr int kDefaultMaximum = 15;
    static int indexOf(InputType type) { return int(type) - 1; }

    std::array<QStringList, kTypeCount> m_lists;
    int m_maximum = kDefaultMaximum;
};
