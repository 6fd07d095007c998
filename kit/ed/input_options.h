#pragma once

#include <cstdint>

/// The option bits of a request. Low bits mean something else for each kind of request; unknown ones are passed on.
namespace OdEd {

using Options = uint32_t;

// Every request.
inline constexpr Options kInpThrowOther = 1u << 30; ///< text that is no value leaves as OdEdOtherInput
inline constexpr Options kInpThrowEmpty = 1u << 31; ///< Enter raises OdEdEmptyInput; a right click ends the wait

// Texts and values.
inline constexpr Options kGstAllowSpaces = 0x1;    ///< the rest of the line is the answer
inline constexpr Options kInpEmptyIsDefault = 0x2; ///< values: beats kInpThrowEmpty
inline constexpr Options kGstNeverWait = 0x4;      ///< texts, as the only option: the next pending word or nothing
inline constexpr Options kGstMayBeQuoted = 0x8;    ///< with kGstAllowSpaces: a text in quotes ends with them
inline constexpr Options kInpFromLastPoint = 0x4;  ///< distances and angles
inline constexpr Options kGanOrientation = 0x100;  ///< angles: measured with ANGBASE and ANGDIR

// Points.
inline constexpr Options kGptNoLimCheck = 0x1;
inline constexpr Options kGptNoUcs = 0x2;
inline constexpr Options kGptRubberBand = 0x4;  ///< a line from the last point
inline constexpr Options kGptRectFrame = 0x8;   ///< a frame from the last point; ends with a drag, too
inline constexpr Options kGptStartsDrag = 0x10; ///< the next request will take the release
inline constexpr Options kGptOnRelease = 0x20;
inline constexpr Options kGptNoOSnap = 0x40;
inline constexpr Options kGptEntersTile = 0x80; ///< the hand goes on in the tile of model space where it gives this one
inline constexpr Options kGptMarksOnly = 0x8000;
inline constexpr Options kGptDimensionEnds = 0x10000; ///< the object snap also leads to where known lengths end

// File paths.
inline constexpr Options kGfpForOpen = 0;
inline constexpr Options kGfpForSave = 0x1;
inline constexpr Options kGfpMultiple = 0x8;

// Selections.
inline constexpr Options kSelPickLastPoint = 0x1;
inline constexpr Options kSelNoImpliedWindow = 0x2;
inline constexpr Options kSelIgnorePickfirst = 0x4;
inline constexpr Options kSelSingle = 0x8;
inline constexpr Options kSelAllowEmpty = 0x10;
inline constexpr Options kSelRemove = 0x20;
inline constexpr Options kSelLeaveHighlighted = 0x40;
inline constexpr Options kSelAllowSubents = 0x400;
inline constexpr Options kSelToggleItems = 0x20000;

// The key state.
inline constexpr uint32_t kLeftButtonIsDown = 1;
inline constexpr uint32_t kRightButtonIsDown = 2;
inline constexpr uint32_t kShiftIsDown = 4;
inline constexpr uint32_t kControlIsDown = 8;

} // namespace OdEd
