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
std::vector<std::string> AssetsBelow(std::string_view folder)
{
    std::vector<std::string> found;
    for (const AssetEntry& entry : AssetCatalogue::Current().List().All())
        if (entry.address.starts_with(folder)) found.emplace_back(entry.address);
    return found;
}

constexpr const char* FirstShown = "effect/hit/blow_1/blow_1_low.mse";

// Grass under a figure, and the managers that the game has.
Ref<Object> OpenWorld(Ref<Object> page)
{
    OpenGameData(); // for the figure
    const Ref<Backdrop> backdrop = page->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>("gallery/effect-world.xml"));
    const Ref<Object> world = backdrop->World(), ground = Object::Create("Ground", world);
    constexpr float Side = 60;
    std::vector<MeshVertex> corners;
    for (const glm::vec2 at : {glm::vec2(-1, -1), {1, -1}, {-1, 1}, {1, 1}})
        corners.push_back(
            {.position = {at.x * Side, 0, at.y * Side}, .normal = {0, 127, 0, 0}, .colour = Colour::Hex(0x6E8F4A)});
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

// Plays one effect repeatedly.
struct EffectStage final : Component
{
    void Created() override
    {
        world = OpenWorld(Host());
        Host()->Find("Name")->Get<InputField>()->Submitted.Add(*this, [this](const std::string& text) { Play(text); });
        Host()->Find("Bar/Night")->Get<Toggle>()->Changed.Add(*this, [this](bool on) {
            if (on)
                MakeNight();
            else
                World::Light = day;
        });
        Host()->Find("Bar/Ground")->Get<Toggle>()->Changed.Add(*this, [this](bool on) {
            world->Find("Figure")->SetActive(!on);
        });
        day = World::Light;
        Play(wanted);
    }
    void Play(const std::string& name)
    {
        if (effect) EffectManager::Instance().DestroyEffectInstance(effect);
        shown = name;
        effect = EffectManager::Instance().CreateEffect(name, glm::vec3(0), glm::vec3(0), false);
        since = 0;
    }
    void Update(float dt) override
    {
        constexpr float Pause = 0.4f; // seconds between two rounds
        const bool pauses = Host()->Find("Bar/Pause")->Get<Toggle>()->On(),
                   slow = Host()->Find("Bar/Slow")->Get<Toggle>()->On();
        Clock::TimeScale = pauses ? 0 : slow ? 0.2f : 1;
        since = effect && effect->IsAlive() ? 0 : since + dt;
        if (since > Pause) Play(shown);
        const auto& drawn = ParticleEffectManagerSystem::GetSingleton().DrawnParticles();
        size_t particles = 0;
        for (const EffectDraw& draw : drawn.draws)
            particles += draw.count;
        Host()->Find("Numbers")->Get<Label>()->SetText(
            fmt::format("{}\n{} particles, {} draws", shown, particles,
                        drawn.draws.size() + ParticleEffectManagerSystem::GetSingleton().DrawnMeshes().draws.size()));
    }
    void Deactivated() override { Clock::TimeScale = 1; }
    static inline std::string wanted = FirstShown;
    Daylight day;
    Ref<Object> world;
    Ref<IParticleEffect> effect;
    std::string shown;
    float since = 0;
};

// Every design at three moments of its life, in a grid that the camera sees from the front.
struct EffectSheet final : Component
{
    static constexpr int Columns = 24, Rows = 12;
    static constexpr float Wide = 1.75f, High = 2.1f, Round = 1; // units; seconds until all are shown
    static constexpr float Moments[] = {0.1f, 0.3f, 0.7f};

    void Created() override
    {
        world = OpenWorld(Host());
        world->Find("Figure")->SetActive(false);
        world->Find("Ground")->SetPosition({0, 0, 3}); // a wall of grass behind them
        world->Find("Ground")->SetAngles({-90, 0, 0});
        World::Light.fogStart = 100;
        const Ref<Object> eye = world->Find("Eye");
        eye->SetPosition({0, 0, -30});
        eye->SetAngles({0, 0, 0});
        eye->Get<Camera>()->FieldOfView = 47;
        for (const CommonEffect& one : CommonEffects::All())
            Add(one.file);
        for (const std::string& file : AssetsBelow("effect/motion/"))
            Add(file);
    }
    void Add(const std::string& file) // not those that only differ in colour or size
    {
        if (!file.ends_with(".mse") || std::ranges::find(files, file) != files.end() ||
            files.size() == size_t(Columns / 3 * Rows))
            return;
        if (const auto effect = Assets::LoadNow<EffectAsset>(file); effect && effect->like.empty())
            files.push_back(file);
    }
    void Update(float) override
    {
        const double now = Clock::Time() - start;
        for (size_t i = 0; i < files.size(); ++i)
            for (size_t k = 0; k < std::size(Moments); ++k)
                if (const double due = double(Round - Moments[k]); before < due && now >= due) Play(i, k);
        before = now;
    }
    void Play(size_t i, size_t moment)
    {
        const size_t column = i % (Columns / 3) * 3 + moment, row = i / (Columns / 3);
        const glm::vec3 at((float(column) - (Columns - 1) / 2.0f) * Wide,
                           ((Rows - 1) / 2.0f - float(row)) * High - 0.8f, 0);
        EffectManager::Instance().CreateEffect(files[i], at, glm::vec3(0), false);
    }
    Ref<Object> world;
    std::vector<std::string> files;
    double start = Clock::Time(), before = -1;
};
}

void RegisterEffectPages() { RegisterComponent<EffectStage>("EffectStage"); }
void ShowEffect(const std::string& address, Ref<Object> page)
{
    EffectStage::wanted = address;
    Instantiate(Assets::LoadNow<Template>("gallery/effects.xml"), page);
}
void BuildEffectSheet(Ref<Object> page) { page->Add<EffectSheet>(); }
void BuildEffectSheetByNight(Ref<Object> page)
{
    page->Add<EffectSheet>();
    MakeNight();
}

// ---- flights

namespace
{
struct EvenMap final : MapManager
{
    bool IsMapReady() const override { return true; }
    float GetHeight(float, float) const override { return 0; }
    float GetTerrainHeight(float, float) const override { return 0; }
};

struct Quarry final : Component, IFlyTargetableObject
{
    glm::vec3 OnGetFlyTargetPosition() const override { return Host()->Position() + glm::vec3(0, 1, 0); }
    void OnShootDamage() override
    {
        DamageEffectManager::Instance().Create(Host(), 137 + int32_t(Clock::Frame() % 90), false,
                                               Clock::Frame() % 3 == 0, false);
    }
};

// Shoots all projectiles one after the other, from the left at a figure on the right.
struct FlightRange final : Component
{
    void Created() override
    {
        static EvenMap map;
        if (!MapManager::Instantiated()) MapManager::Create(map);
        world = OpenWorld(Host());
        mark = Object::Create("Mark", world)->Add<Quarry>();
        mark->Host()->SetPosition({3.4f, 0, 1});
        world->Find("Figure")->SetPosition({3.4f, 0, 1});
        if (!DamageEffectManager::Instantiated()) Object::Create("Numbers")->Add<DamageEffectManager>();
        if (!FlyManager::Instantiated()) Object::Create("FlyManager")->Add<FlyManager>();
        for (const CommonFly& one : CommonEffects::AllFlies())
            if (Assets::Exists(one.file)) files.emplace_back(one.file);
        for (const char* name : {"arrow", "bolt", "fire", "ice", "venom"})
            if (const auto file = fmt::format("effect/motion/{}.asset", name); Assets::Exists(file))
                files.push_back(file);
    }
    void Update(float) override
    {
        constexpr double Between = 0.12; // seconds
        if (files.empty() || Clock::Time() < next) return;
        next = Clock::Time() + Between;
        const size_t i = count++ % files.size();
        const glm::vec3 from(-4.5f, 0.6f + 0.12f * float(i % 12), 1 + 0.25f * float(i % 5));
        const bool goesUp = files[i].find("firecracker") != std::string::npos;
        const auto target = goesUp ? std::make_shared<FlyTarget>(from + glm::vec3(1 + float(i % 6), 4.5f, 2))
                                   : std::make_shared<FlyTarget>(*mark);
        FlyManager::Instance().CreateFlyingInstanceFlyTarget(Assets::LoadNow<FlyAsset>(files[i])->FlyData, from, target,
                                                             true);
    }
    Ref<Object> world;
    Ref<Quarry> mark;
    std::vector<std::string> files;
    size_t count = 0;
    double next = 0;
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
    label->SetText(address.substr(6, address.size() - 10));
    label->SetTextPosition(TextPosition::Centre);
}
}

void BuildFlights(Ref<Object> page) { page->Add<FlightRange>(); }

void BuildSounds(Ref<Object> page)
{
    size_t i = 0;
    for (const std::string& address : AssetsBelow("sound/"))
        AddSoundButton(page, address, i++);
}
