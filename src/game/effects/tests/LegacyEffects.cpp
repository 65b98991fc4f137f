#include "effects/legacy/PlayableEffects.h"
#include "testing/Testing.h"

using namespace VuriZaz;
using namespace Platform::Testing;

struct LegacyEffects : SceneTest
{
};

TEST_F(LegacyEffects, AModelPlaysItsRoundsThenHides)
{
    const Ref<Object> object = Object::Create("Model");
    const Ref<MeshView> view = object->Add<MeshView>();
    const Ref<Effect::MeshEffectModel> model = object->Add<Effect::MeshEffectModel>();
    Effect::MeshEffectModel& one = *model;
    SetField(one, "Loop", "true");
    SetField(one, "LoopCount", "2");
    Effect::MeshEffectModel::Fields(one, [](std::string_view name, auto& field) {
        if constexpr (requires { field.front().Visibility; })
            if (name == "Frame") field.resize(4);
    });
    one.Play(0.1f);
    std::string seen;
    for (int step = 0; step < 100 && one.IsPlaying(); ++step)
    {
        if (step % 5 == 0) seen += std::to_string(one.GetCurrentFrame());
        one.OnFixedUpdate();
    }
    EXPECT_EQ(seen, "01230123");
    EXPECT_FALSE(view->Enabled());
    EXPECT_EQ(one.GetLoopCount(), 1);
}

TEST_F(LegacyEffects, MaterialsAreLentUntilThereAreTooMany)
{
    const auto source = Asset<Material>::Make();
    source->name = "ring";
    std::vector<Asset<Material>> lent;
    for (int i = 0; i < 50; ++i) lent.push_back(Effect::MaterialPool::Get(source));
    EXPECT_EQ(lent[5]->name, "ring_Pool_5");
    CapturedLog log;
    EXPECT_EQ(Effect::MaterialPool::Get(source), source);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"MaterialPool: Hit max pool size (50) for material ring"});
    lent[7]->rim = 3;
    Effect::MaterialPool::Return(lent[7]);
    EXPECT_EQ(Effect::MaterialPool::Get(source), lent[7]);
    EXPECT_EQ(lent[7]->rim, 0);
    Effect::MaterialPool::ClearPools();
}
