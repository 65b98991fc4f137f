#include "actors/ActorView.h"
#include "actors/WeaponTrace.h"
#include "actors/tests/ActorTest.h"
#include "core/AssetManager.h"
#include "drawing/InSight.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Parts : ActorTest
{
    // Returns which hands hold something, and what they hold.
    static std::string Held(const Ref<Actor>& actor)
    {
        std::string all;
        for (const EnumPart hand : {PART_WEAPON, PART_WEAPON_LEFT})
            for (const auto& model : actor->GetModel(hand)->Host()->Children())
                all +=
                    fmt::format("{}{}:{}", all.empty() ? "" : " ", hand == PART_WEAPON ? "right" : "left", model->Name);
        return all;
    }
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
    Use(Wait, Wait);
    const auto woman = Make(MAIN_RACE_ASSASSIN_W);
    const auto rows = {
        std::pair(10u, "right:sword"), {20u, "right:dagger left:dagger"}, {30u, "left:bow"}, {40u, "right:sword"},
        {60u, "left:sword"},           {20u, "right:dagger left:dagger"}, {99u, ""}};
    for (const auto& [item, hands] : rows)
    {
        woman->AttachWeapon(item, PART_MAIN, PART_WEAPON);
        EXPECT_EQ(Held(woman), hands) << item;
        EXPECT_EQ(woman->GetPart(PART_WEAPON), item);
    }
    for (const auto& [item, hands] : rows)
    {
        const RoutineHandle loading = Start(*woman, woman->AttachWeaponAsync(item, PART_MAIN, PART_WEAPON));
        EXPECT_TRUE(FramesUntil([&] { return !loading; }));
        EXPECT_EQ(Held(woman), hands) << item;
    }
    woman->AttachWeapon(20, PART_MAIN, PART_WEAPON); // the right dagger is turned around
    EXPECT_NEAR(woman->GetModel(PART_WEAPON)->GetModel()->Up().y, -1, 0.001f);
    woman->MountHorse(Make(Actor::HorseRace));
    woman->AttachWeapon(40, PART_MAIN, PART_WEAPON);
    EXPECT_EQ(Held(woman), "right:sword left:sword");
}

TEST_F(Parts, NewestRequestWins)
{
    Use(Wait);
    const auto actor = Make();
    const RoutineHandle both = Start(*actor, AttachTwice(actor, 20, 10));
    EXPECT_TRUE(FramesUntil([&] { return !both; }));
    EXPECT_EQ(Held(actor), "right:sword");

    const RoutineHandle gone = Start(*actor, actor->SetShapeAsync(2, 0));
    actor->SetShape(0, 0);
    EXPECT_TRUE(FramesUntil([&] { return !gone; }));
    ASSERT_EQ(actor->GetModel(PART_MAIN)->Host()->ChildCount(), 1u);
    EXPECT_EQ(actor->GetModel(PART_MAIN)->GetModel()->Name, "body");
}

TEST_F(Parts, WeaponFollowsItsHand)
{
    Use(Wait);
    const auto actor = Make(), wolfman = Make(MAIN_RACE_WOLFMAN_M);
    actor->AttachWeapon(10, PART_MAIN, PART_WEAPON);
    wolfman->AttachWeapon(50, PART_MAIN, PART_WEAPON); // a rod
    actor->InterceptOnceMotion(NAME_WAIT, 0.1f, 0, 1);
    for (int i = 0; i < 100; ++i)
    {
        Frames(1, 0.02);
        const auto distance = [](const Ref<Actor>& who, const char* bone) {
            return glm::distance(who->GetModel(PART_WEAPON)->Host()->Position(),
                                 who->FindBoneTransform(PART_MAIN, bone)->Position());
        };
        ASSERT_LT(distance(actor, "equip_right_hand"), 0.001f) << i;
        ASSERT_LT(distance(wolfman, "equip_right"), 0.001f) << i;
    }
    EXPECT_GT(RightHand(actor), 0.1f);
}

TEST_F(Parts, LookIsSetOnRenderers)
{
    Use(Wait);
    const auto actor = Make();
    const auto look = [&](EnumPart part) { return actor->GetModel(part)->GetRenderers().front()->Look; };
    actor->AttachWeapon(10, PART_MAIN, PART_WEAPON); // its shine is 0.5
    EXPECT_EQ(look(PART_WEAPON).z, 1.5f);
    actor->SetMaterialData(PART_MAIN, "", "", 0.5f, false);
    EXPECT_EQ(look(PART_MAIN).z, 0.5f);
    actor->SetMaterialData(PART_WEAPON, "", "", 0, true);
    EXPECT_EQ(look(PART_WEAPON).z, 0);

    actor->SetSpawning(true);
    EXPECT_EQ(look(PART_MAIN).y, 1);
    actor->SetHiding(true);
    EXPECT_EQ(look(PART_MAIN).y, 2);
    actor->SetSpawning(false); // a hidden model stays hidden
    EXPECT_EQ(look(PART_MAIN).y, 2);
    actor->SetIsMain(true);
    actor->SetHiding(true);
    EXPECT_EQ(look(PART_MAIN).y, 3);
    actor->SetDissolving(true);
    EXPECT_EQ(look(PART_MAIN).x, 1);
    EXPECT_EQ(look(PART_MAIN).y, 0);
}

TEST_F(Parts, SkinsReplaceTextures)
{
    Use(Wait);
    const auto first = Make(), second = Make();
    const auto material = [](const Ref<Actor>& actor) {
        return actor->GetModel(PART_MAIN)->GetRenderers().front()->Material;
    };
    for (const auto& actor : {first, second})
        actor->SetShape(3, 0.25f);
    EXPECT_EQ(material(first)->texture->Name, "wool");
    EXPECT_EQ(material(first), material(second));
    AssetManager::ReleaseAll();
    EXPECT_TRUE(material(first)); // actors keep what they wear
    const auto third = Make();
    third->SetShape(3, 0.25f);
    EXPECT_NE(material(third), material(first)) << "released skins should not be reused";
    first->SetMaterialData(PART_MAIN, "dress/silk.png", "dress/linen.png", 0, false);
    EXPECT_EQ(material(first)->texture->Name, "wool");
}

TEST_F(Parts, EffectsFollowTheirBones)
{
    Use(Wait);
    const auto actor = Make();
    for (int i = 0; i < 2; ++i)
        actor->AttachEffect(PART_MAIN, "equip_right_hand", "spark", {0, 1, 0});
    EXPECT_EQ(TakeEvents(), "effect:spark end:spark effect:spark");
    ASSERT_EQ(actor->GetAttachingEffects().size(), 1u);
    actor->InterceptOnceMotion(NAME_WAIT, 0, 0, 1);
    Pass(0.5);
    EXPECT_LT(glm::distance(Effects().all[0]->position,
                            actor->FindBoneTransform(PART_MAIN, "equip_right_hand")->Position() + glm::vec3(0, 1, 0)),
              0.001f);
    EXPECT_EQ(Effects().all[0]->scale, 1);
    const Ref<OneBody> body = actor->Host()->Get<OneBody>();
    body->IsCalm = true;
    body->MakeRoom(false);
    Pass(0.01);
    EXPECT_EQ(Effects().all[0]->scale, 0) << "effects should disappear with an actor that has made room";

    const RoutineHandle later =
        Start(*actor, actor->AttachEffectAsync(PART_MAIN, "", "flash", glm::vec3(0),
                                               [](int32_t answer) { RecordEvent(fmt::format("{}", answer)); }));
    EXPECT_TRUE(FramesUntil([&] { return !later; }));
    EXPECT_EQ(TakeEvents(), "effect:flash 0");
    Effects().all[0]->isAlive = false;
    Pass(0.01);
    EXPECT_EQ(TakeEvents(), "end:spark");
    Destroy(actor->Host());
    Pass(0.01);
    EXPECT_EQ(TakeEvents(), "end:flash");
}

TEST_F(Parts, EffectObjectFollowsBoneAndIsCleared)
{
    Use(Wait);
    const auto actor = Make();
    const Ref<Object> bone = Object::Create("Bone"), shown = Object::Create("Glow");
    const Ref<ActorEffect> effect = shown->Add<ActorEffect>();
    actor->KeepEffect(effect);
    effect->Attach(bone);
    bone->SetPosition({1, 2, 3});
    bone->SetRotation(glm::quat(0, 0, 1, 0));
    Pass(0.01);
    EXPECT_EQ(shown->Position(), glm::vec3(1, 2, 3));
    EXPECT_EQ(shown->Forward(), bone->Forward());
    effect->Attach({});
    bone->SetPosition({});
    Pass(0.01);
    EXPECT_EQ(shown->Position(), glm::vec3(1, 2, 3)) << "should stay in place once it is detached";
    actor->ClearEffects();
    EXPECT_FALSE(shown);
}

TEST_F(Parts, HiddenActorIsInitializedWhenShown)
{
    const Ref<Object> host = Object::Create("Actor", {}, false);
    const Ref<Actor> actor = host->Add<Actor>();
    int heard = 0;
    actor->EventInitialized.Add(
        *actor, [&](Ref<Actor> begun) { heard += begun == actor && host->Find("LocalTransform/Effects"); });
    EXPECT_EQ(heard, 0);
    for (const bool isShown : {true, false, true})
        host->SetActive(isShown);
    EXPECT_EQ(heard, 1);
}

TEST_F(Parts, RestoredPartStaysOffItsBone)
{
    Use(Wait);
    const auto actor = Make();
    actor->SetCurrentPixelPosition({5, 0, 5});
    actor->AttachWeapon(10, PART_MAIN, PART_WEAPON);
    Pass(0.1);
    const Ref<Object> holder = actor->GetModel(PART_WEAPON)->Host();
    EXPECT_NE(holder->Position(), glm::vec3(0));
    actor->RestoreModel(PART_WEAPON);
    actor->SetShape(2, 0); // a new body takes over worn parts
    EXPECT_EQ(holder->Position(), glm::vec3(0));
    EXPECT_EQ(holder->Parent(), actor->Host());
}

TEST(WeaponTraces, PointsDisappearAfterTheirLifeTime)
{
    WeaponTrace trace;
    const auto process = [&](double later, float height) {
        Frames(1, later);
        trace.Process({}, glm::mat4(1), {0, height, 0}, 0, 2);
        return trace.GetShortTimePoints().size();
    };
    EXPECT_EQ(process(0, 1), 0u) << "should record nothing before SetPlaying()";
    trace.SetPlaying(true);
    EXPECT_EQ(process(0.01, 1), 1u);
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
    Use(R"(<Mode Mode="MODE_GENERAL">)" + Motion("WAIT", 2) + Motion("RUN", 1, R"(AccumulationPosition="0,0,-3")") +
        "</Mode>");
    FakeMap map; // an actor on a screen ignores its ground
    map.Height = 7;
    const Ref<Object> place = Instantiate(Assets::LoadNow<Template>("hero"), {});
    const Ref<ActorView> view = place->Get<ActorView>();
    for (int i = 0; i < 150; ++i)
    {
        place->SetPosition({3, 2 + float(i) * 0.1f, 1}); // the actor follows
        Frames(1, 0.02);
        const Ref<Actor> hero = view->GetActor();
        ASSERT_EQ(hero->GetMotionName(), NAME_RUN) << i;
        ASSERT_LT(glm::distance(hero->Host()->Position(), place->Position()), 0.001f) << i;
        ASSERT_LT(glm::distance(hero->GetModel(PART_WEAPON)->Host()->Position(),
                                hero->FindBoneTransform(PART_MAIN, "equip_right_hand")->Position()),
                  0.001f)
            << i;
    }
    view->SetOutfit({.Race = MAIN_RACE_ASSASSIN_W, .Weapon = 30});
    Frames(1, 0.02);
    EXPECT_EQ(place->ChildCount(), 1u);
    EXPECT_EQ(view->GetActor()->GetRace(), uint32_t(MAIN_RACE_ASSASSIN_W));
    EXPECT_EQ(Held(view->GetActor()), "left:bow");
    EXPECT_EQ(view->GetActor()->GetMotionName(), NAME_RUN);
}
