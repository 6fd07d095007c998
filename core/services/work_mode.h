#pragma once

#include <QString>

/// Whether the user follows what goes on, for as long as this object lives. Nobody may be there to click a box away
/// while a script runs, and its console ends with the program: so news and failures go to standard error, and a failure
/// into the exit code, too.
class WorkMode {
public:
    enum Mode {
        Watched,
        Script,     ///< It may still ask what only the user can decide.
        Unattended, ///< Nobody may be there: questions that guard data are refused, and a prompt ends the run.
        Batch       ///< There is no window to answer in, whatever runs.
    };

    explicit WorkMode(Mode mode);
    ~WorkMode();
    WorkMode(const WorkMode&) = delete;

    static bool isWatched();
    static bool isUnattended();
    static bool isBatch();
    /// No display shows the window, so nobody will ever be there.
    static bool isHidden();
    /// A script asks for a point by hand, so somebody is there for the rest of the run, if there is a display.
    static void expectUser();
    // These do nothing while the user watches.
    static void noteNews(const QString& text);
    static void noteFailure(const QString& text);
    /// Where a script stands, for as long as this lives: it is noted, too. An empty one changes nothing.
    class Place {
    public:
        explicit Place(const QString& text);
        ~Place();
        Place(const Place&) = delete;

    private:
        QString m_outer;
    };
    /// Whether one was noted since the program began.
    static bool hasFailed();
    /// Notes that a script was given up, and with it the "quit" at its end.
    static void noteDeadEnd();
    static bool isAtDeadEnd();

private:
    Mode m_outer;
};
