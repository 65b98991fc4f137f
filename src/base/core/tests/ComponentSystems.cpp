#include "core/ComponentSystem.h"
#include "core/UpdateManager.h"
#include "testing/Fakes.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct Spark final : Component
{
    std::string name;
};

struct Sparks final : ComponentSystem<Spark, Sparks>
{
    void UpdateComponent(Spark& spark)
    {
        RecordEvent(spark.name);
        if (spark.name == "wet") throw std::runtime_error("It does not burn");
    }
};
struct Smoke final : ComponentSystemHS<Spark, Smoke>
{
    void UpdateComponent(Spark& spark)
    {
        RecordEvent(spark.name);
        if (unregistersAll) Unregister(spark);
        if (spark.name == "wet") throw std::runtime_error("It does not burn");
    }
    void LateUpdateComponent(Spark& spark) { RecordEvent("late-" + spark.name); }
    bool unregistersAll = false;
};

struct ComponentSystems : SceneTest
{
    Ref<Spark> CreateSpark(const std::string& name)
    {
        Ref<Spark> spark = Object::Create(name)->Add<Spark>();
        spark->name = name;
        return spark;
    }
    Ref<Object> host = Object::Create("Systems");
};
}

TEST_F(ComponentSystems, ComponentsStepInOrderDespiteFailures)
{
    host->Add<Sparks>();
    const Ref<Spark> a = CreateSpark("a"), wet = CreateSpark("wet"), c = CreateSpark("c");
    for (const auto& spark : {a, wet, c, a})
        Sparks::Instance().Register(spark);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "a wet c a");
    EXPECT_EQ(log.Take().size(), 1u) << "the failure of \"wet\" is logged";
    Sparks::Instance().Unregister(a);
    Destroy(wet->Host());
    Frames(1);
    EXPECT_EQ(TakeEvents(), "c a");
}

TEST_F(ComponentSystems, UnorderedSystemUnregistersAfterLateUpdate)
{
    RecordedCrash crash;
    host->Add<Smoke>();
    const Ref<Spark> a = CreateSpark("a"), wet = CreateSpark("wet");
    Smoke::Instance().Register(a);
    Smoke::Instance().Register(a); // has no effect
    Smoke::Instance().unregistersAll = true;
    Frames(2);
    EXPECT_EQ(TakeEvents(), "a late-a");
    Smoke::Instance().Register(wet);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "wet report:std::runtime_error: It does not burn late-wet");
}

namespace
{
struct Clockwork final : UpdateableBehaviour
{
    void OnUpdate(float time) override { RecordEvent(fmt::format("{}:{}", Host()->Name, time)); }
    void OnEnabled() override { RecordEvent("enabled"); }
    void Initialize() override { RecordEvent("initialized"); }
    void OnDisabled() override { RecordEvent("disabled"); }
    void OnFinalize() override { RecordEvent("gone"); }
};
}

TEST_F(ComponentSystems, ScreenPartsUpdateWhileShown)
{
    host->Add<UpdateManager>();
    const Ref<Object> second = Object::Create("Second");
    second->Add<UpdateManager>();
    EXPECT_FALSE(second) << "a second manager destroys its own object";

    const Ref<Object> a = Object::Create("a"), b = Object::Create("b");
    a->Add<Clockwork>();
    b->Add<Clockwork>();
    Frames(1, 0.25);
    EXPECT_EQ(TakeEvents(), "enabled enabled initialized initialized a:0.25 b:0.25");
    a->SetActive(false);
    Frames(1, 0.25);
    a->SetActive(true);
    Frames(1, 0.25);
    EXPECT_EQ(TakeEvents(), "disabled b:0.25 enabled b:0.25 a:0.25") << "a part that is shown again is updated last";
    Destroy(b);
    Frames(1, 0.25);
    EXPECT_EQ(TakeEvents(), "a:0.25 disabled gone");
}
