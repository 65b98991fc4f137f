#include "EffectPages.h"
#include "Pages.h"
#include "assets/AssetCatalogue.h"
#include "assets/Template.h"
#include "drawing/Backdrop.h"
#include "drawing/World.h"
#include "effects/AudioEventManager.h"
#include "effects/DamageEffectManager.h"
#include "effects/EffectManager.h"
#include "effects/FlyManager.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "entities/CommonEffects.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "sound/Speakers.h"
#include "ui/Button.h"
#include "ui/InputField.h"
#include "ui/Label.h"
#include "ui/Rectangle.h"
#include "ui/Toggle.h"
#include "world/MapManager.h"

using namespace GameMain;

namespace
{
std::vector<std::string> ListAssets(std::string_view folder)
{
    std::vector<std::string> addresses;
    for (const AssetEntry& entry : AssetCatalogue::Current().List().All())
        if (entry.address.starts_with(folder)) addresses.emplace_back(entry.address);
    return addresses;
}

constexpr const char* DefaultEffect = "effect/hit/blow_1/blow_1_low.mse";

// Opens a world with a character on grass behind the page. Returns the world.
Ref<Object> OpenWorld(Ref<Object> page)
{
    OpenGameData(); // for the character
    const Ref<Backdrop> backdrop = page->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>("gallery/effect-world.xml"));
    const Ref<Object> world = backdrop->World(), ground = Object::Create("Ground", world);
    constexpr float Side = 60;
    std::vector<MeshVertex> corners;
    for (const glm::vec2 corner : {glm::vec2(-1, -1), {1, -1}, {-1, 1}, {1, 1}})
        corners.push_back({.position = {corner.x * Side, 0, corner.y * Side},
                           .normal = {0, 127, 0, 0},
                           .colour = Colour::Hex(0x6E8F4A)});
    const Ref<MeshView> view = ground->Add<MeshView>();
    view->Mesh = Asset<Mesh>::Make("ground", std::move(corners), std::vector<uint32_t>{0, 2, 1, 1, 2, 3});
    view->Material = Asset<Material>::Make();
    view->Material->bothSides = true;
    if (!EffectManager::Instantiated()) Object::Create("EffectManager")->Add<EffectManager>();
    return world;
}

void MakeNight()
{
    Daylight& light = World::Light;
    light.sun = Colour::Hex(0x5A7098);
    light.ambient = Colour::Hex(0x26324A);
    light.fog = Colour::Hex(0x141E30);
    for (Colour& colour : light.sky)
        colour = Colour::Hex(0x141E30);
}

// Plays one effect repeatedly. The player can enter another one, and change its surroundings and speed.
struct EffectStage final : Component
{
    void Created() override
    {
        world = OpenWorld(Host());
        Host()->Find("Name")->Get<InputField>()->Submitted.Add(*this, [this](const std::string& text) { Play(text); });
        Host()->Find("Bar/Night")->Get<Toggle>()->Changed.Add(*this, [this](bool isNight) {
            if (isNight)
                MakeNight();
            else
                World::Light = day;
        });
        Host()->Find("Bar/Ground")->Get<Toggle>()->Changed.Add(*this, [this](bool isGroundOnly) {
            world->Find("Figure")->SetActive(!isGroundOnly);
        });
        day = World::Light;
        Play(requested);
    }
    void Play(const std::string& effectAddress)
    {
        if (effect) EffectManager::Instance().DestroyEffectInstance(effect);
        address = effectAddress;
        effect = EffectManager::Instance().CreateEffect(address, glm::vec3(0), glm::vec3(0), false);
        secondsSinceEnd = 0;
    }
    float TimeScale() const
    {
        if (Host()->Find("Bar/Pause")->Get<Toggle>()->On()) return 0;
        return Host()->Find("Bar/Slow")->Get<Toggle>()->On() ? 0.2f : 1;
    }
    void Update(float dt) override
    {
        constexpr float RepeatDelay = 0.4f; // seconds
        Clock::TimeScale = TimeScale();
        secondsSinceEnd = effect && effect->IsAlive() ? 0 : secondsSinceEnd + dt;
        if (secondsSinceEnd > RepeatDelay) Play(address);
        const auto& drawn = ParticleEffectManagerSystem::GetSingleton().DrawnParticles();
        size_t particles = 0;
        for (const EffectDraw& draw : drawn.draws)
            particles += draw.count;
        Host()->Find("Numbers")->Get<Label>()->SetText(
            fmt::format("{}\n{} particles, {} draws", address, particles,
                        drawn.draws.size() + ParticleEffectManagerSystem::GetSingleton().DrawnMeshes().draws.size()));
    }
    void Deactivated() override { Clock::TimeScale = 1; }
    static inline std::string requested = DefaultEffect; // address of the first effect
    Daylight day;
    Ref<Object> world;
    Ref<IParticleEffect> effect;
    std::string address; // of the effect
    float secondsSinceEnd = 0;
};

// Shows each effect at three ages side by side, in a grid that the camera sees from the front. The three start at
// different times, so that all of them have their age at the same moment.
struct EffectSheet final : Component
{
    static constexpr int Columns = 24, Rows = 12;
    static constexpr float CellWidth = 1.75f, CellHeight = 2.1f; // units
    static constexpr float ShownAfter = 1;                       // seconds until all have their age
    static constexpr float Ages[] = {0.1f, 0.3f, 0.7f};          // seconds

    void Created() override
    {
        world = OpenWorld(Host());
        world->Find("Figure")->SetActive(false);
        world->Find("Ground")->SetPosition({0, 0, 3}); // stands upright behind the effects
        world->Find("Ground")->SetAngles({-90, 0, 0});
        World::Light.fogStart = 100;
        const Ref<Object> eye = world->Find("Eye");
        eye->SetPosition({0, 0, -30});
        eye->SetAngles({0, 0, 0});
        eye->Get<Camera>()->FieldOfView = 47;
        for (const CommonEffect& effect : CommonEffects::All())
            Add(effect.file);
        for (const std::string& file : ListAssets("effect/motion/"))
            Add(file);
    }
    void Add(const std::string& file) // ignores effects that differ from others only in colour or size
    {
        const bool isFull = files.size() == size_t(Columns / int(std::size(Ages)) * Rows);
        if (isFull || !file.ends_with(".mse") || std::ranges::find(files, file) != files.end()) return;
        if (const auto effect = Assets::LoadNow<EffectAsset>(file); effect && effect->like.empty())
            files.push_back(file);
    }
    void Update(float) override
    {
        const double time = Clock::Time() - start;
        for (size_t age = 0; age < std::size(Ages); ++age)
        {
            const double startTime = double(ShownAfter - Ages[age]);
            if (lastTime >= startTime || time < startTime) continue;
            for (size_t effect = 0; effect < files.size(); ++effect)
                Play(effect, age);
        }
        lastTime = time;
    }
    void Play(size_t effect, size_t age) // indexes
    {
        constexpr size_t EffectsPerRow = Columns / std::size(Ages);
        const size_t column = effect % EffectsPerRow * std::size(Ages) + age, row = effect / EffectsPerRow;
        // 0.8 below the middle of the cell, as most effects rise from the ground.
        const glm::vec3 position((float(column) - (Columns - 1) / 2.0f) * CellWidth,
                                 ((Rows - 1) / 2.0f - float(row)) * CellHeight - 0.8f, 0);
        EffectManager::Instance().CreateEffect(files[effect], position, glm::vec3(0), false);
    }
    Ref<Object> world;
    std::vector<std::string> files;
    double start = Clock::Time(), lastTime = -1; // lastTime: of the last update, in seconds from the start
};
}

void RegisterEffectPages() { RegisterComponent<EffectStage>("EffectStage"); }
void ShowEffect(const std::string& address, Ref<Object> page)
{
    EffectStage::requested = address;
    Instantiate(Assets::LoadNow<Template>("gallery/effects.xml"), page);
}
void BuildEffectSheet(Ref<Object> page) { page->Add<EffectSheet>(); }
void BuildEffectSheetByNight(Ref<Object> page)
{
    page->Add<EffectSheet>();
    MakeNight();
}

// ---- projectiles

namespace
{
struct FlatMap final : MapManager
{
    bool IsMapReady() const override { return true; }
    float GetHeight(float, float) const override { return 0; }
    float GetTerrainHeight(float, float) const override { return 0; }
};

struct Target final : Component, IFlyTargetableObject // shows the damage of each hit
{
    glm::vec3 OnGetFlyTargetPosition() const override { return Host()->Position() + glm::vec3(0, 1, 0); }
    void OnShootDamage() override
    {
        // Any numbers that differ from hit to hit.
        const int32_t damage = 137 + int32_t(Clock::Frame() % 90);
        const bool isCritical = Clock::Frame() % 3 == 0;
        DamageEffectManager::Instance().Create(Host(), damage, false, isCritical, false);
    }
};

// Shoots all projectiles one after the other, from the left at a character on the right.
struct FlightRange final : Component
{
    void Created() override
    {
        static FlatMap map;
        if (!MapManager::Instantiated()) MapManager::Create(map);
        world = OpenWorld(Host());
        target = Object::Create("Target", world)->Add<Target>();
        target->Host()->SetPosition({3.4f, 0, 1});
        world->Find("Figure")->SetPosition({3.4f, 0, 1});
        if (!DamageEffectManager::Instantiated()) Object::Create("Numbers")->Add<DamageEffectManager>();
        if (!FlyManager::Instantiated()) Object::Create("FlyManager")->Add<FlyManager>();
        for (const CommonFly& projectile : CommonEffects::AllFlies())
            if (Assets::Exists(projectile.file)) files.emplace_back(projectile.file);
        for (const char* name : {"arrow", "bolt", "fire", "ice", "venom"})
            if (const auto file = fmt::format("effect/motion/{}.asset", name); Assets::Exists(file))
                files.push_back(file);
    }
    void Update(float) override
    {
        constexpr double Interval = 0.12; // seconds between two shots
        if (files.empty() || Clock::Time() < nextShot) return;
        nextShot = Clock::Time() + Interval;
        const size_t i = shotCount++ % files.size();
        const glm::vec3 from(-4.5f, 0.6f + 0.12f * float(i % 12), 1 + 0.25f * float(i % 5));
        const bool fliesUp = files[i].find("firecracker") != std::string::npos;
        const auto flyTarget = fliesUp ? std::make_shared<FlyTarget>(from + glm::vec3(1 + float(i % 6), 4.5f, 2))
                                       : std::make_shared<FlyTarget>(*target);
        FlyManager::Instance().CreateFlyingInstanceFlyTarget(Assets::LoadNow<FlyAsset>(files[i])->FlyData, from,
                                                             flyTarget, true);
    }
    Ref<Object> world;
    Ref<Target> target;
    std::vector<std::string> files;
    size_t shotCount = 0;
    double nextShot = 0;
};

// ---- sounds

void AddSoundButton(Ref<Object> page, const std::string& address, size_t i)
{
    constexpr size_t Columns = 6;
    const Ref<Object> button = Object::Create(address, page);
    Rectangle::GetOrAdd(*button).Read(
        fmt::format("top left {} {} 196x42", 24 + i % Columns * 206, 70 + i / Columns * 50));
    button->Add<Button>()->Clicked.Add(*button, [address] {
        if (const auto sound = Assets::LoadNow<Sound>(address)) Speakers::Current().Start({.sound = sound});
    });
    const Ref<Object> text = Object::Create("Text", button);
    Rectangle::GetOrAdd(*text).Read("fill");
    const Ref<Label> label = text->Add<Label>();
    constexpr size_t FolderLength = std::string_view("sound/").size(),
                     ExtensionLength = std::string_view(".ogg").size();
    label->SetText(address.substr(FolderLength, address.size() - FolderLength - ExtensionLength));
    label->SetTextPosition(TextPosition::Centre);
}
}

void BuildFlights(Ref<Object> page) { page->Add<FlightRange>(); }

void BuildSounds(Ref<Object> page)
{
    size_t i = 0;
    for (const std::string& address : ListAssets("sound/"))
        AddSoundButton(page, address, i++);
}
