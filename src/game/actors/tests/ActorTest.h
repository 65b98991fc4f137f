#pragma once
#include "actors/Actor.h"
#include "actors/ActorStepper.h"
#include "actors/Effects.h"
#include "animation/AnimationClip.h"
#include "animation/BoneAnimator.h"
#include "core/AssetManager.h"
#include "drawing/MeshView.h"
#include "drawing/PictureFile.h"
#include "model/GameData.h"
#include "testing/FakeWorld.h"
#include "testing/GameTables.h"
#include "world/CameraShakeController.h"

namespace GameMain::Testing
{
constexpr const char* BoneNames[] = {"Bip01",           "Bip01 Spine2", "Bip01 Head", "equip_right_hand",
                                     "equip_left_hand", "equip_right",  "saddle"};

// A body as if loaded from its file: bones and one renderer, whose texture is "linen".
struct SampleBody final : Component
{
    void Created() override
    {
        auto skeleton = std::make_shared<Skeleton>();
        for (const char* name : BoneNames)
            skeleton->bones.push_back(
                {name, skeleton->bones.empty() ? -1 : 0, {0, 1, 0}, {1, 0, 0, 0}, Skeleton::KeyOf(name)});
        Host()->Add<BoneAnimator>()->SetSkeleton(skeleton);
        const Ref<MeshView> view = Host()->Add<MeshView>();
        view->Material = Asset<Material>::Make();
        view->Material->name = "linen";
        view->Mesh = Asset<Mesh>::Make("body", std::vector<MeshVertex>{{{0, 0, -1}, {}}}, std::vector<uint32_t>());
    }
};

// Records when it is shown and hidden.
struct FakeEffect final : IParticleEffect
{
    explicit FakeEffect(std::string file) : name(std::move(file)) {}
    bool IsAlive() const override { return isAlive; }
    void SetTRS(glm::vec3 p, glm::quat, float s) override
    {
        position = p;
        scale = s;
    }
    bool HasObjectPool() const override { return false; }
    void Hide() override { RecordEvent("hide:" + name); }
    void Show() override { RecordEvent("show:" + name); }
    std::string name;
    bool isAlive = true;
    glm::vec3 position{0};
    float scale = 0;
};
// Records which effects begin and end: "effect:spark end:spark".
struct FakeEffects final : EffectManager
{
    Task<bool> RegisterEffectAsync(std::string, bool) override { co_return true; }
    Ref<IParticleEffect> CreateEffect(const std::string& file, glm::vec3 position, glm::quat, bool) override
    {
        RecordEvent("effect:" + file);
        FakeEffect& effect = *all.emplace_back(std::make_unique<FakeEffect>(file));
        effect.position = position;
        return {&effect, effect.Life};
    }
    Task<Ref<IParticleEffect>> CreateEffectInstanceAsync(std::string file, glm::vec3 position, glm::quat rotation,
                                                         bool isDestroyOnEnd) override
    {
        co_await Yield{};
        co_return CreateEffect(file, position, rotation, isDestroyOnEnd);
    }
    bool DestroyEffectInstance(Ref<IParticleEffect> effect) override
    {
        const auto found = std::ranges::find(all, effect.Get(), &std::unique_ptr<FakeEffect>::get);
        if (found == all.end()) return false;
        RecordEvent("end:" + (*found)->name);
        all.erase(found);
        return true;
    }
    std::vector<std::unique_ptr<FakeEffect>> all; // that are running, the oldest first
};

struct ActorListener : IActorEvent // ignores all events; tests override some
{
    void OnSyncing(const State&) override {}
    void OnWaiting(const State&) override {}
    void OnMoving(const State&) override {}
    void OnMove(const State&) override {}
    void OnStop(const State&) override {}
    void OnWarp(const State&) override {}
    void OnSetAffect(EnumAffect) override {}
    void OnResetAffect(EnumAffect) override {}
    void OnClearAffects() override {}
    void OnAttack(const State&, uint32_t) override {}
    void OnUseSkill(const State&, uint32_t, uint32_t) override {}
    void OnHit(uint32_t, IActor&, bool) override {}
    void OnChangeShape() override {}
    void OnPickPetOrderPick(uint32_t, uint32_t) override {}
};
struct MovementListener final : ActorListener
{
    void OnMove(const State&) override { RecordEvent("move"); }
    void OnStop(const State&) override { RecordEvent("stop"); }
    void OnWarp(const State&) override { RecordEvent("warp"); }
};

// Small races with bodies and clips, and actors of these races. Their files are written in the test:
//
//     CreateRaces(R"(<Mode Mode="MODE_GENERAL">)" + Motion("WAIT", 2) + "</Mode>");
//     const Ref<Actor> actor = CreateActor();
//     RunFor(0.5);
struct ActorTest : SceneTest
{
    // A motion of so many seconds, as the files of races have it. There are clips for 0.5, 1, 1.2 and 2 seconds.
    static std::string Motion(const std::string& name, float length, const std::string& attributes = "",
                              const std::string& elements = "")
    {
        return fmt::format(R"(<Motion Name="NAME_{}" MotionFileName="{}.clip" MotionDuration="{}" {}>{}</Motion>)",
                           name, length, length, attributes, elements);
    }

    // IDs of the items and shapes below.
    static constexpr uint32_t Sword = 10, Dagger = 20, Bow = 30, Fan = 40, Rod = 50, BowCostume = 60, MissingItem = 99;
    static constexpr uint32_t NormalShape = 0, ArmourShape = 2, WoolShape = 3; // the last one only has another texture

    using Tables = std::map<std::string, std::string, std::less<>>;
    explicit ActorTest(Tables ownTables = {}) : tables(AddDefaults(std::move(ownTables)))
    {
        RegisterComponent<SampleBody>("SampleBody");
        GameData::Create(data);
        Object::Create("Effects")->Add<FakeEffects>();
        Actor::Layer_Entity = 5; // any layer
    }

    // Writes the files of the races: 0, 1 and 8 get `modes`, the horse 20106 gets `horseModes`.
    void CreateRaces(const std::string& modes, const std::string& horseModes = "")
    {
        const std::string head =
            R"(<race BaseModelFileName="body"><Bone Part="PART_WEAPON" Name="equip_right_hand"/><Bone Part="PART_WEAPON_LEFT" Name="equip_left_hand"/>
            <Shape Id="2" ModelFileName="armour"/><Shape Id="3"><Skin SrcFileName="dress/linen.png" DstFileName="dress/wool.png"/></Shape><Hair Id="1" ModelFileName="hair"/>)";
        for (const char* race : {"man", "woman", "wolfman"})
            tables.Add(fmt::format("RaceData/{}.asset", race), "race", head + modes + "</race>");
        tables.Add("RaceData/mare.asset", "race", R"(<race BaseModelFileName="horse">)" + horseModes + "</race>");
        for (const char* body : {"body", "armour", "hair", "horse", "sword", "dagger", "bow",
                                 "GamePlay/Prefabs/BlobShadow", "npc/blacksmith/blacksmith"})
            tables.Add(body, "template", fmt::format(R"(<object name="{}"><SampleBody/></object>)", body));
        for (const char* effect : {"spark", "flash"}) // FakeEffects only needs their names
            tables.Add(effect, "bytes", "");
        for (const char* texture : {"dress/linen.png", "dress/wool.png"})
            tables.Add(texture, "image", EncodePicture(Texture(2, 2, std::vector<Colour>(4))));
        for (const float length : {0.5f, 1.0f, 1.2f, 2.0f})
        {
            // The right hand moves one metre per second to the right. So its position tells the time of the clip.
            AnimationClip::Track rightHand{Skeleton::KeyOf("equip_right_hand"), {}, {}};
            for (float i = 0; i <= length * AnimationClip::Rate + 0.5f; ++i)
                rightHand.offsets.push_back({i / AnimationClip::Rate, 0, 0});
            tables.Add(fmt::format("{}.clip", length), "clip", AnimationClip(length, false, {{rightHand}}).Write());
        }
        tables.Use();
        TakeEvents(); // drops those of loading
    }

    Ref<Actor> CreateActor(uint32_t race = 0)
    {
        const Ref<Actor> actor = Object::Create("Actor")->Add<Actor>();
        actor->SetType(race < MAIN_RACE_MAX_NUM ? TYPE_PC : TYPE_HORSE);
        EXPECT_TRUE(actor->SetRace(race));
        actor->SetShape(0, 0);
        if (race < MAIN_RACE_MAX_NUM) actor->Host()->Add<ActorStepper>();
        return actor;
    }
    static void RunFor(double seconds) { Frames(int(std::lround(seconds * 100)), 0.01); }
    // Runs for so many seconds, and returns the recorded events with their times: "0.50 effect:spark". Events from
    // before come first, without a time.
    static std::string EventsDuring(double seconds)
    {
        constexpr double Step = 1.0 / 64; // exact in binary, so that times don't depend on rounding
        std::string list = TakeEvents();
        for (double time = 0; time < seconds; time += Step)
        {
            Frames(1, Step);
            if (const std::string events = TakeEvents(); !events.empty())
                list += fmt::format("{}{:.2f} {}", list.empty() ? "" : ", ", time, events);
        }
        return list;
    }
    // The position of the right hand, which tells the current time of the clip: see CreateRaces().
    static float RightHand(const Ref<Actor>& actor)
    {
        return actor->FindBoneTransform(PART_MAIN, "equip_right_hand")->LocalPosition().x;
    }
    static FakeEffects& Effects() { return static_cast<FakeEffects&>(EffectManager::Instance()); }

    static Tables AddDefaults(Tables ownTables) // which replace defaults of the same name
    {
        ownTables.merge(Tables{
            {"RaceList", "name,RaceId,Path\nA,0,man\nB,1,woman\nC,8,wolfman\nD,20106,mare\nE,7,nobody\n"},
            {"ItemData",
             // The game removes the ending ".model".
             "name,Id,Type,SubType,Specular,ModelReference\nSword,10,ITEM_TYPE_WEAPON,WEAPON_SWORD,50,sword.model\n"
             "Dagger,20,ITEM_TYPE_WEAPON,WEAPON_DAGGER,,dagger\nBow,30,ITEM_TYPE_WEAPON,WEAPON_BOW,,bow\n"
             "Fan,40,ITEM_TYPE_WEAPON,WEAPON_FAN,,sword\nRod,50,ITEM_TYPE_ROD,,,sword\n"
             "Bow costume,60,ITEM_TYPE_COSTUME,COSTUME_WEAPON,,sword\n"},
            {"ItemValue", "ItemId,Value4\n60,2\n"}, // the costume is for bows, WEAPON_BOW
            {"LocaleGame", "name,en\nYES,Yes\n"}});
        return ownTables;
    }
    GameTables tables;
    GameData data;
};
}
