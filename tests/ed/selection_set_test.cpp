/*
 * Applies the same 5000 random changes to a selection set and to a simple model, and compares the
 * two after each step. The model keeps the objects in the order of selection and, for each, the
 * chosen subentity indexes. The fixed seed makes a failure repeatable.
 */
#include "kit/ed/selection_set.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

TEST(SelectionSet, AgreesWithASimpleModelUnderRandomChanges) {
    OdDbStub stubs[6];
    OdDbObjectIdArray order;
    // An id with an empty set stands for an object that was selected without a subentity.
    std::unordered_map<OdDbObjectId, std::set<int64_t>> parts;
    const auto forget = [&](OdDbObjectId id) {
        order.erase(std::remove(order.begin(), order.end(), id), order.end());
        parts.erase(id);
    };

    OdStaticRxObject<OdDbSelectionSet> set(nullptr);
    std::mt19937 random(1);
    for (int step = 0; step < 5000; ++step) {
        const OdDbObjectId id(&stubs[random() % 6]);
        const OdDbFullSubentPath path{{id, OdDbObjectId(&stubs[0])}, 2, int64_t(random() % 3)};
        const int action = random() % 4;
        // Only an id that is new to parts joins order, so selecting an object again keeps its
        // place.
        if (action < 2 && parts.try_emplace(id).second)
            order.push_back(id);
        if (action == 0) {
            set.append(id);
        } else if (action == 1) {
            set.append(path);
            parts[id].insert(path.subentIndex);
        } else if (action == 2) {
            set.remove(id);
            forget(id);
        } else {
            set.remove(path);
            // erase yields 0 for a path that wasn't selected, so an object chosen as a whole
            // stays. Losing its last path drops the object.
            if (parts.count(id) && parts[id].erase(path.subentIndex) && parts[id].empty())
                forget(id);
        }
        ASSERT_EQ(set.objectIdArray(), order);
        for (const OdDbSelectionSet::Member& member : set.members())
            ASSERT_EQ(member.paths.size(), parts[member.id].size());
        // count comes first because parts[id] would insert an unknown id into the model.
        ASSERT_EQ(set.isMember(path), parts.count(id) && parts[id].count(path.subentIndex));
    }
    // The set is both the source and the target here, so it shrinks while it is being read. The
    // empty path after it must add nothing.
    set.remove(set);
    set.append(OdDbFullSubentPath());
    EXPECT_TRUE(set.isEmpty());
}

} // namespace
