/*
 * Tests the object runtime: reference counting, casts along the class tree, extensions, class
 * registration, module loading and variants. A small tree of Shape, Ring and the unrelated Painter
 * serves the first four. Class descriptors are shared by the whole process, so tests that extend
 * or register a class undo it before they end. The module tests use a fixture that is also the
 * linker's reactor and logs the order of loads and unloads.
 */
#include "kit/base/module.h"
#include "kit/base/registry.h"
#include "kit/base/variant.h"

#include <gtest/gtest.h>

namespace {

class Shape : public OdRxObject {
    OD_RX_CLASS(Shape, OdRxObject, "Shape");
    // A weak pointer to this tells whether the object still exists without holding a reference to
    // it.
    std::shared_ptr<int> life = std::make_shared<int>();
};
class Ring : public Shape {
    OD_RX_CLASS(Ring, Shape, "Ring");
};
class Painter : public OdRxObject {
    OD_RX_CLASS(Painter, OdRxObject, "Painter");
};

TEST(RxObject, TheLastReferenceDeletes) {
    OdSmartPtr<Ring> ring = odCreate<Ring>();
    const std::weak_ptr<int> life = ring->life;
    OdStaticRxObject<OdRxDictionary> registry;
    registry.putAt("a", ring);
    // From here the dictionary holds the only reference.
    ring.release();
    EXPECT_FALSE(life.expired());
    // Replacing the entry with null yields the old one as a temporary result, and by the next line
    // the ring must be gone.
    EXPECT_TRUE(registry.putAt("a", nullptr));
    EXPECT_TRUE(life.expired());
}

TEST(RxObject, CastsGiveNullAndConversionsRaise) {
    const OdRxObjectPtr ring = odCreate<Ring>(), shape = odCreate<Shape>();
    EXPECT_TRUE(Shape::cast(ring));
    EXPECT_FALSE(Ring::cast(shape));
    EXPECT_FALSE(Painter::cast(ring));
    EXPECT_FALSE(Ring::cast(nullptr));
    EXPECT_TRUE(OdSmartPtr<Ring>(ring));
    // Braces are needed, as with parentheses this statement would declare a new variable named
    // shape. A failed conversion must not leave a reference behind, hence the count of 1 below.
    EXPECT_THROW(OdSmartPtr<Ring>{shape}, OdError_NotThatKindOfClass);
    EXPECT_EQ(shape->numRefs(), 1);
}

TEST(RxClass, TheNearestExtensionAnswers) {
    // Both live on the stack, so the classes must give them up before this test returns.
    OdStaticRxObject<Painter> general, special;
    const auto ring = odCreate<Ring>();
    Shape::desc()->addX(Painter::desc(), &general);
    Ring::desc()->addX(Painter::desc(), &special);
    EXPECT_EQ(ring->queryX<Painter>().get(), &special);
    EXPECT_EQ(Ring::desc()->delX(Painter::desc()).get(), &special);
    // With the ring's own extension removed, the search climbs to the one on Shape, and a cast
    // finds it just as queryX does.
    EXPECT_EQ(Painter::cast(ring).get(), &general);
    Shape::desc()->delX(Painter::desc());
    EXPECT_FALSE(ring->queryX<Painter>());
}

TEST(RxClass, IsRegisteredOnce) {
    // Registering a second time and unregistering a second time both raise, and create() goes
    // through the function given here.
    Ring::desc()->registerClass([] { return OdRxObjectPtr(odCreate<Ring>()); });
    EXPECT_THROW(Ring::desc()->registerClass(), OdError);
    EXPECT_EQ(OdRxClass::find("Ring")->create()->isA(), Ring::desc());
    Ring::desc()->unregisterClass();
    EXPECT_THROW(Ring::desc()->unregisterClass(), OdError);
    EXPECT_FALSE(OdRxClass::find("Ring"));
}

// Runs a given function as its start-up code, so a test can make a module load others or fail.
struct ScriptedModule : OdRxModule {
    explicit ScriptedModule(std::function<void()> init) : onInit(std::move(init)) {}
    void initApp() override { onInit(); }
    std::function<void()> onInit;
};

struct Linker : testing::Test, OdRxDLinkerReactor {
    void add(const char* name, const std::function<void()>& init) {
        // The factory keeps its own copy of init, since it runs later, when the linker loads the
        // module.
        linker.addStaticModule(name, [init] { return std::make_unique<ScriptedModule>(init); });
    }
    void rxAppLoaded(OdRxModule* module) override { log += "+" + module->moduleName().toStdString(); }
    void rxAppUnloaded(const OdString& name) override { log += "-" + name.toStdString(); }

    OdRxDynamicLinker linker;
    std::string log;
};

TEST_F(Linker, ModulesLoadOnceAndEndBeforeWhatTheyNeed) {
    linker.addReactor(this);
    add("low.tx", [] {});
    // Loading from within start-up makes low a dependency of high. It is logged first because its
    // load finishes first, and the name is found without its suffix.
    add("high", [&] { linker.loadModule("low"); });
    OdRxModulePtr held = linker.loadModule("high");
    EXPECT_EQ(linker.loadModule("high").get(), held.get());
    // The pointer held by the test still counts as a use, so unloading is refused until it is
    // released.
    EXPECT_FALSE(linker.unloadModule("high"));
    held.release();
    // Unloading high frees low, which then has to go in the same call.
    EXPECT_TRUE(linker.unloadUnreferenced());
    EXPECT_EQ(log, "+low.tx+high-high-low.tx");
}

TEST_F(Linker, FailuresLeaveNothingLoaded) {
    add("broken", [] { throw OdError(eInvalidInput); });
    EXPECT_THROW(linker.loadModule("broken"), OdError);
    // This lookup gives null without raising, while false as second argument below turns a missing
    // module into an error.
    EXPECT_FALSE(linker.loadModule("Broken"));
    EXPECT_THROW(linker.loadModule("none", false), OdError_FileNotFound);
    // A source file exists but is no loadable library.
    EXPECT_THROW(linker.loadApp(__FILE__, false), OdError);
    EXPECT_TRUE(linker.loadedModuleNames().empty());
}

TEST(Variant, KeepsItsTypeAndRefusesOthers) {
    EXPECT_EQ(OdVariant("text").type(), OdVariant::kString);
    EXPECT_EQ(OdVariant(int16_t(3)).type(), OdVariant::kInt16);
    EXPECT_EQ(OdVariant(OdRxObjectPtr()).type(), OdVariant::kRxObjectPtr);
    // An integer widens to double, but a double is not cut down to an integer.
    EXPECT_EQ(OdVariant(3).getDouble(), 3);
    EXPECT_THROW(OdVariant(1.5).getInt32(), OdError);
    EXPECT_THROW(OdVariant().getString(), OdError);
}

} // namespace
