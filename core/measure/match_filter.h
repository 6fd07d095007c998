#pragma once

class IqView;
struct WfPickRecord;

/// The properties in which an entity has to equal a sample.
struct WfMatchCriteria {
    bool color = false;
    bool width = false; ///< Of lines, arcs and polylines; other kinds pass.
    bool linetype = false;
};

/// Has the view show, and pick, only those entities of model space that look like the sample where they stand: one
/// reference may show what another one of the same block hides. External references stay whole. The drawing is never
/// touched. It lasts until clearMatchFilter(), or until the view shows another layout.
void collectMatchingEntities(IqView& view, const WfPickRecord& sample, WfMatchCriteria criteria);
void clearMatchFilter(IqView& view);
