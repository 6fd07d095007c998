#pragma once

#include "kit/base/color.h"
#include "kit/base/smart_ptr.h"
#include "kit/ed/input_options.h"
#include "kit/ed/keywords.h"
#include "kit/ge/point.h"

#include <optional>

class OdDbSelectionSet;
class OdEdPointTracker;
class OdEdSSetTracker;
class OdEdStringTracker;
using OdDbSelectionSetPtr = OdSmartPtr<OdDbSelectionSet>;

/// What a file dialog needs to know.
struct OdEdFileRequest {
    QString caption; ///< empty for the prompt
    QString defaultExtension;
    QString defaultFileName;
    QString filter;                   ///< "Script (*.scr)|*.scr||"
    OdString* chosenFilter = nullptr; ///< receives what the user picked in a dialog for saving
};

/// How a command talks to its user. Every request raises OdEdKeyword for one of its keywords and OdEdCancel when the
/// user gives up; Enter gives the default or, with kInpThrowEmpty, OdEdEmptyInput. Prompts need no colon.
class OdEdUserIO {
public:
    /// The index of the chosen keyword. Enter gives `defaultIndex`, whatever the options.
    virtual int getKeyword(const QString& prompt, const OdEdKeywords& keywords, int defaultIndex = -1,
                           OdEd::Options options = 0) = 0;
    /// The digits that the answer begins with; 0 when there are none.
    virtual int getInt(const QString& prompt, OdEd::Options options = 0, int defaultValue = 0,
                       const OdEdKeywords& keywords = {}) = 0;
    virtual double getReal(const QString& prompt, OdEd::Options options = 0, double defaultValue = 0,
                           const OdEdKeywords& keywords = {}) = 0;
    /// Without the quotes around it. A default that is a keyword arrives as OdEdKeyword too.
    virtual QString getString(const QString& prompt, OdEd::Options options = 0, const QString& defaultValue = {},
                              const OdEdKeywords& keywords = {}, OdEdStringTracker* tracker = nullptr) = 0;
    virtual OdCmColor getColor(const QString& prompt, OdEd::Options options = 0, const OdCmColor& defaultValue = {},
                               const OdEdKeywords& keywords = {}) = 0;
    virtual QString getFilePath(const QString& prompt, OdEd::Options options, const OdEdFileRequest& file,
                                const OdEdKeywords& keywords = {}) = 0;
    virtual void putString(const QString& text) = 0;
    virtual uint32_t getKeyState() const = 0;

    /// getString() for callers to whom a keyword is an answer like any other.
    QString getStringOrKeyword(const QString& prompt, OdEd::Options options, const QString& defaultValue,
                               const OdEdKeywords& keywords);

protected:
    ~OdEdUserIO() = default;
};

/// The requests that concern a drawing.
class OdDbUserIO : public OdEdUserIO {
public:
    /// In world coordinates; it becomes the last point.
    virtual OdGePoint3d getPoint(const QString& prompt, OdEd::Options options = 0,
                                 const std::optional<OdGePoint3d>& defaultValue = {}, const OdEdKeywords& keywords = {},
                                 OdEdPointTracker* tracker = nullptr) = 0;
    /// In radians: a number in the drawing's units, or the direction between two points.
    virtual double getAngle(const QString& prompt, OdEd::Options options = 0, double defaultValue = 0,
                            const OdEdKeywords& keywords = {}, OdEdPointTracker* tracker = nullptr) = 0;
    /// A number in the drawing's units, or the distance between two points.
    virtual double getDist(const QString& prompt, OdEd::Options options = 0, double defaultValue = 0,
                           const OdEdKeywords& keywords = {}, OdEdPointTracker* tracker = nullptr) = 0;
    virtual OdDbSelectionSetPtr select(const QString& prompt = {}, OdEd::Options options = 0,
                                       const OdDbSelectionSet* defaultSet = nullptr, const OdEdKeywords& keywords = {},
                                       OdEdSSetTracker* tracker = nullptr) = 0;

    /// Where rubber lines and frames start.
    virtual OdGePoint3d getLASTPOINT() const = 0;
    /// What was selected before the command started; the next select() takes it.
    virtual OdDbSelectionSetPtr pickfirst() const = 0;
    virtual void setPickfirst(OdDbSelectionSet* set) = 0;

protected:
    ~OdDbUserIO() = default;
};
