#include "actors/ActorView.h"
#include "actors/WeaponTrace.h"
#include "actors/tests/ActorTest.h"
#include "core/AssetManager.h"
#include "drawing/OcclusionFader.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Parts : ActorTest
{
    // Returns what the hands hold: "right:sword left:dagger".
    static std::string WeaponsInHands(const Ref<Actor>& actor)
    {
        std::string list;
        const auto add = [&](const char* hand, EnumPart part) {
            for (const auto& model : actor->GetModel(part)->Host()->Children())
                list += fmt::format("{}{}:{}", list.empty() ? "" : " ", hand, model->Name);
        };
        add("right", PART_WEAPON);
        add("left", PART_WEAPON_LEFT);
        return list;
    }
    // Begins to load the first weapon, and takes the second one meanwhile.
    static Routine AttachTwice(Ref<Actor> actor, uint32_t first, uint32_t second)
    {
        const RoutineHandle older = Start(*actor, actor->AttachWeaponAsync(first, PART_MAIN, PART_WEAPON));
        co_await actor->AttachWeaponAsync(second, PART_MAIN, PART_WEAPON);
        co_await older;
    }
    const std::string Wait = R"(<Mode Mode="MODE_GENERAL">)" + Motion("WAIT", 2) + "</Mode>";
};
}

TEST_F(Parts, WeaponsAreInCorrectHands)
{
    CreateRaces(Wait, Wait);
    const auto woman = CreateActor(MAIN_RACE_ASSASSIN_W);
    // The fan and the costume of a bow have the model of the sword.
    const auto rows = {
        std::pair(Sword, "right:sword"), {Dagger, "right:dagger left:dagger"}, {Bow, "left:bow"}, {Fan, "right:sword"},
        {BowCostume, "left:sword"},      {Dagger, "right:dagger left:dagger"}, {MissingItem, ""}};
    for (const auto& [item, hands] : rows)
    {
        woman->AttachWeapon(item, PART_MAIN, PART_WEAPON);
        EXPECT_EQ(WeaponsInHands(woman), hands) << item;
        EXPECT_EQ(woman->GetPart(PART_WEAPON), item);
    }
    for (const auto& [item, hands] : rows)
    {
        const RoutineHandle loading = Start(*woman, woman->AttachWeaponAsync(item, PART_MAIN, PART_WEAPON));
        EXPECT_TRUE(FramesUntil([&] { return !loading; }));
        EXPECT_EQ(WeaponsInHands(woman), hands) << item;
    }
    woman->AttachWeapon(Dagger, PART_MAIN, PART_WEAPON); // the right dagger is turned around
    EXPECT_NEAR(woman->GetModel(PART_WEAPON)->GetModel()->Up().y, -1, 0.001f);
    woman->MountHorse(CreateActor(Actor::HorseRace));
    woman->AttachWeapon(Fan, PART_MAIN, PART_WEAPON);
    EXPECT_EQ(WeaponsInHands(woman), "right:sword left:sword"); // riders have a fan in each hand
}

TEST_F(Parts, NewestRequestWins)
{
    CreateRaces(Wait);
    const auto actor = CreateActor();
    const RoutineHandle both = Start(*actor, AttachTwice(actor, Dagger, Sword));
    EXPECT_TRUE(FramesUntil([&] { return !both; }));
    EXPECT_EQ(WeaponsInHands(actor), "right:sword");

    const RoutineHandle gone = Start(*actor, actor->SetShapeAsync(ArmourShape, 0));
    actor->SetShape(NormalShape, 0);
    EXPECT_TRUE(FramesUntil([&] { return !gone; }));
    ASSERT_EQ(actor->GetModel(PART_MAIN)->Host()->ChildCount(), 1u);
    EXPECT_EQ(actor->GetModel(PART_MAIN)->GetModel()->Name, "body");
}

TEST_F(Parts, WeaponFollowsItsHand)
{
    CreateRaces(Wait);
    const auto actor = CreateActor(), wolfman = CreateActor(MAIN_RACE_WOLFMAN_M);
    actor->AttachWeapon(Sword, PART_MAIN, PART_WEAPON);
    wolfman->AttachWeapon(Rod, PART_MAIN, PART_WEAPON);
    actor->InterceptOnceMotion(NAME_WAIT, 0.1f);
    const auto distanceToBone = [](const Ref<Actor>& holder, const char* bone) {
        return glm::distance(holder->GetModel(PART_WEAPON)->Host()->Position(),
                             holder->FindBoneTransform(PART_MAIN, bone)->Position());
    };
    for (int i = 0; i < 100; ++i)
    {
        Frames(1, 0.02);
        ASSERT_LT(distanceToBone(actor, "equip_right_hand"), 0.001f) << i;
        ASSERT_LT(distanceToBone(wolfman, "equip_right"), 0.001f) << i;
    }
    EXPECT_GT(RightHand(actor), 0.1f);
}

TEST_F(Parts, RenderersKnowShineAndVisibility)
{
    using enum MeshAppearance::Visibility;
    CreateRaces(Wait);
    const auto actor = CreateActor();
    const auto appearance = [&](EnumPart part) { return actor->GetModel(part)->GetRenderers().front()->Appearance; };
    const auto shine = [&](EnumPart part) { return appearance(part).shine; };
    const auto visibility = [&] { return appearance(PART_MAIN).visibility; };
    actor->AttachWeapon(Sword, PART_MAIN, PART_WEAPON); // its shine is 0.5
    EXPECT_EQ(shine(PART_WEAPON), 1.5f) << "1 should mark it as a weapon";
    actor->SetMaterialData(PART_MAIN, "", "", 0.5f);
    EXPECT_EQ(shine(PART_MAIN), 0.5f);
    constexpr bool IsWeapon = true;
    actor->SetMaterialData(PART_WEAPON, "", "", 0, IsWeapon);
    EXPECT_EQ(shine(PART_WEAPON), 0) << "a weapon without shine needs no mark";

    actor->SetSpawning(true);
    EXPECT_EQ(visibility(), FadingIn);
    actor->SetHiding(true);
    EXPECT_EQ(visibility(), HiddenFromAll);
    actor->SetSpawning(false);
    EXPECT_EQ(visibility(), HiddenFromAll) << "a hidden model should stay hidden";
    actor->SetIsMain(true);
    actor->SetHiding(true);
    EXPECT_EQ(visibility(), HiddenFromOthers);
    actor->SetDissolving(true);
    EXPECT_EQ(visibility(), Visible);
    EXPECT_TRUE(appearance(PART_MAIN).isDissolving) << "it should dissolve";
}

TEST_F(Parts, SkinsReplaceTextures)
{
    CreateRaces(Wait);
    const auto first = CreateActor(), second = CreateActor();
    const auto material = [](const Ref<Actor>& actor) {
        return actor->GetModel(PART_MAIN)->GetRenderers().front()->Material;
    };
    for (const auto& actor : {first, second})
        actor->SetShape(WoolShape, 0.25f);
    EXPECT_EQ(material(first)->texture->Name, "wool");
    EXPECT_EQ(material(first), material(second));
    AssetManager::ReleaseAll();
    EXPECT_TRUE(material(first)) << "actors should keep the materials that they use";
    const auto third = CreateActor();
    third->SetShape(WoolShape, 0.25f);
    EXPECT_NE(material(third), material(first)) << "released skins should not be reused";
    first->SetMaterialData(PART_MAIN, "dress/silk.png", "dress/linen.png", 0); // there is no silk.png
    EXPECT_EQ(material(first)->texture->Name, "wool");
}

TEST_F(Parts, EffectsFollowTheirBones)
{
    CreateRaces(Wait);
    const auto actor = CreateActor();
    for (int i = 0; i < 2; ++i)
        actor->AttachEffect(PART_MAIN, "equip_right_hand", "spark", {0, 1, 0});
    EXPECT_EQ(TakeEvents(), "effect:spark end:spark effect:spark"); // the second replaces the first
    ASSERT_EQ(actor->GetAttachingEffects().size(), 1u);
    actor->InterceptOnceMotion(NAME_WAIT, 0);
    RunFor(0.5);
    EXPECT_LT(glm::distance(Effects().all[0]->position,
                            actor->FindBoneTransform(PART_MAIN, "equip_right_hand")->Position() + glm::vec3(0, 1, 0)),
              0.001f);
    EXPECT_EQ(Effects().all[0]->scale, 1);
    const Ref<FadeGroup> body = actor->Host()->Get<FadeGroup>();
    body->IsPeaceful = true;
    body->MarkObstructing(/*isGiant=*/false);
    RunFor(0.01);
    EXPECT_EQ(Effects().all[0]->scale, 0) << "effects should disappear with an actor that has made room";

    const RoutineHandle later =
        Start(*actor, actor->AttachEffectAsync(PART_MAIN, "", "flash", glm::vec3(0),
                                               [](int32_t result) { RecordEvent(fmt::format("{}", result)); }));
    EXPECT_TRUE(FramesUntil([&] { return !later; }));
    EXPECT_EQ(TakeEvents(), "effect:flash 0");
    Effects().all[0]->isAlive = false;
    RunFor(0.01);
    EXPECT_EQ(TakeEvents(), "end:spark");
    Destroy(actor->Host());
    RunFor(0.01);
    EXPECT_EQ(TakeEvents(), "end:flash");
}

TEST_F(Parts, EffectObjectFollowsBoneAndIsCleared)
{
    CreateRaces(Wait);
    const auto actor = CreateActor();
    const Ref<Object> bone = Object::Create("Bone"), glow = Object::Create("Glow");
    const Ref<ActorEffect> effect = glow->Add<ActorEffect>();
    actor->KeepEffect(effect);
    effect->Attach(bone);
    bone->SetPosition({1, 2, 3});
    bone->SetRotation(glm::quat(0, 0, 1, 0));
    RunFor(0.01);
    EXPECT_EQ(glow->Position(), glm::vec3(1, 2, 3));
    EXPECT_EQ(glow->Forward(), bone->Forward());
    effect->Attach({});
    bone->SetPosition({});
    RunFor(0.01);
    EXPECT_EQ(glow->Position(), glm::vec3(1, 2, 3)) << "should stay in place once it is detached";
    actor->ClearEffects();
    EXPECT_FALSE(glow);
}

TEST_F(Parts, HiddenActorIsInitializedWhenShown)
{
    const Ref<Object> host = Object::Create("Actor", {}, false);
    const Ref<Actor> actor = host->Add<Actor>();
    int events = 0;
    actor->EventInitialized.Add(*actor, [&](Ref<Actor> initialized) {
        ++events;
        EXPECT_EQ(initialized, actor);
        EXPECT_TRUE(host->Find("LocalTransform/Effects"));
    });
    EXPECT_EQ(events, 0);
    for (const bool isShown : {true, false, true})
        host->SetActive(isShown);
    EXPECT_EQ(events, 1) << "it should be initialized once";
}

TEST_F(Parts, RestoredPartStaysOffItsBone)
{
    CreateRaces(Wait);
    const auto actor = CreateActor();
    actor->SetCurrentPixelPosition({5, 0, 5});
    actor->AttachWeapon(Sword, PART_MAIN, PART_WEAPON);
    RunFor(0.1);
    const Ref<Object> holder = actor->GetModel(PART_WEAPON)->Host();
    EXPECT_NE(holder->Position(), glm::vec3(0));
    actor->RestoreModel(PART_WEAPON);
    actor->SetShape(ArmourShape, 0); // a new body takes over worn parts
    EXPECT_EQ(holder->Position(), glm::vec3(0));
    EXPECT_EQ(holder->Parent(), actor->Host());
}

TEST(WeaponTraces, PointsDisappearAfterTheirLifeTime)
{
    WeaponTrace trace;
    // Returns how many positions of the weapon are remembered after so many more seconds. A weapon at height 0 hasn't
    // appeared yet.
    const auto process = [&](double seconds, float height) {
        constexpr float WeaponLength = 2;
        Frames(1, seconds);
        trace.Process({}, glm::mat4(1), {0, height, 0}, 0, WeaponLength);
        return trace.GetShortTimePoints().size();
    };
    EXPECT_EQ(process(0, 1), 0u) << "should record nothing before SetPlaying()";
    trace.SetPlaying(true);
    EXPECT_EQ(process(0.01, 1), 1u); // remembered for 0.18 seconds
    EXPECT_EQ(process(0.01, 0), 1u) << "should record nothing without a weapon";
    EXPECT_EQ(process(0.16, 3), 2u);
    EXPECT_EQ(trace.GetLongTimePoints()[1].position, glm::vec3(0, 5, 0)) << "should be the tip";
    EXPECT_EQ(process(0.02, 4), 2u) << "the first point should be gone";
    EXPECT_EQ(trace.GetShortTimePoints()[0].position.y, 3);
    trace.SetPlaying(false);
    EXPECT_EQ(process(1, 1), 0u);
}

TEST_F(Parts, ActorViewStaysAtItsObject)
{
    RegisterComponent<ActorView>("ActorView");
    tables.Add("hero", "template",
               R"(<object name="Hero"><ActorView Race="0" Weapon="10" Motion="NAME_RUN"/></object>)");
    CreateRaces(R"(<Mode Mode="MODE_GENERAL">)" + Motion("WAIT", 2) +
                Motion("RUN", 1, R"(AccumulationPosition="0,0,-3")") + "</Mode>");
    FakeMap map;
    map.Height = 7; // ignored, because the actor isn't on the map
    const Ref<Object> host = Instantiate(Assets::LoadNow<Template>("hero"), {});
    const Ref<ActorView> view = host->Get<ActorView>();
    for (int i = 0; i < 150; ++i)
    {
        host->SetPosition({3, 2 + float(i) * 0.1f, 1}); // the actor follows
        Frames(1, 0.02);
        const Ref<Actor> hero = view->GetActor();
        ASSERT_EQ(hero->GetMotionName(), NAME_RUN) << i;
        ASSERT_LT(glm::distance(hero->Host()->Position(), host->Position()), 0.001f) << i;
        ASSERT_LT(glm::distance(hero->GetModel(PART_WEAPON)->Host()->Position(),
                                hero->FindBoneTransform(PART_MAIN, "equip_right_hand")->Position()),
                  0.001f)
            << i;
    }
    view->SetOutfit({.Race = MAIN_RACE_ASSASSIN_W, .Weapon = Bow});
    Frames(1, 0.02);
    EXPECT_EQ(host->ChildCount(), 1u);
    EXPECT_EQ(view->GetActor()->GetRace(), uint32_t(MAIN_RACE_ASSASSIN_W));
    EXPECT_EQ(WeaponsInHands(view->GetActor()), "left:bow");
    EXPECT_EQ(view->GetActor()->GetMotionName(), NAME_RUN);
}
