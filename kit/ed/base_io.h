#pragma once

#include "kit/base/rx_object.h"
#include "kit/ed/input_options.h"
#include "kit/ge/point.h"

class OdEdPointTracker;
class OdEdStringTracker;

/// Where a command context gets raw answers from and sends messages to: a console, or a prepared text.
class OdEdBaseIO : public OdRxObject {
    OD_RX_CLASS(OdEdBaseIO, OdRxObject, "OdEdBaseIO");

    /// The next answer as it was written, quotes included.
    virtual QString getString(const QString& prompt, OdEd::Options options, OdEdStringTracker* tracker) = 0;
    /// A picked point; typed text leaves as OdEdOtherInput.
    virtual OdGePoint3d getPoint(const QString& prompt, OdEd::Options options, OdEdPointTracker* tracker) = 0;
    virtual void putString(const QString& text) = 0;
    virtual uint32_t getKeyState() const { return 0; }
    /// Whether the last answer was a finished word, in which no character has a special meaning.
    virtual bool lastAnswerWasFinished() const { return false; }
};

using OdEdBaseIOPtr = OdSmartPtr<OdEdBaseIO>;
