#pragma once

#include "core/measure/symbols/symbol_search.h"

class IqView;

/// The part of the shown layout that a search is limited to.
struct WfSearchArea {
    OdGeExtents2d box;     ///< In user coordinates. Not valid: the whole drawing.
    bool crossing = false; ///< What only touches the box counts too.

    /// From two corners in the layout's world. Drawn from the right to the left it is a crossing one.
    static WfSearchArea between(const IqView& view, const OdGePoint3d& first, const OdGePoint3d& second);
};

/// Tells where things that were found in a drawing are to be seen in the layout that a view shows: in model space
/// itself, or on a sheet in each viewport. Valid until the layout or the camera changes.
class WfAreaFilter {
public:
    WfAreaFilter(const IqView& view, const WfSearchArea& area);
    ~WfAreaFilter();

    /// Keeps what is in the area, once for each viewport that shows it; the viewports follow each other.
    template <class Group> std::vector<Group> ofModel(const std::vector<Group>& groups) {
        std::vector<Group> kept;
        std::vector<bool> isKept(groups.size());
        for (size_t place = 0; place < placeCount(); ++place) {
            for (size_t i = 0; i < groups.size(); ++i) {
                if (!shows(place, groups[i]))
                    continue;
                Group& group = kept.emplace_back(groups[i]);
                group.viewIndex = viewIndexOf(place);
                group.isRepeated = isKept[i];
                isKept[i] = true;
            }
        }
        return kept;
    }

    /// Whether something that lies on the sheet itself, or in the model while that is shown, is in the area.
    bool isInArea(const OdGeExtents2d& box) const;

private:
    struct Place;

    size_t placeCount() const;
    int viewIndexOf(size_t place) const;
    bool shows(size_t place, const WfSymbolHitGroup& group);

    const IqView& m_view;
    WfSearchArea m_area;
    std::vector<Place> m_places;
};

/// The box of something that was found, in the layout that the view shows.
OdGeExtents2d boxInLayout(const IqView& view, const WfSymbolHitGroup& group);
