#include "app/MainApplication.h"
#include "actors/Actor.h"
#include "app/GameSetting.h"
#include "app/Managers.h"
#include "app/ShaderPictures.h"
#include "core/Timer.h"
#include "core/UpdateManager.h"
#include "data/Tables.h"
#include "drawing/ShaderValues.h"
#include "effects/EffectManager.h"
#include "effects/FlyManager.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "entities/CharacterManager.h"
#include "entities/TextTailManager.h"
#include "locale/LocalizationManager.h"
#include "log/Analytics.h"
#include "log/Crash.h"
#include "machine/Preferences.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/events/ProgramEvents.h"
#include "session/GameNetworkStream.h"
#include "tables/TableDatabase.h"
#include "ui/Tween.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
struct System
{
    const char* name; // of its object and in the log
    void (*addTo)(Object& host);
};
constexpr System Systems[] = {
    {"FlyManager", [](Object& host) { host.Add<FlyManager>(); }},
    {"EffectManager", [](Object& host) { host.Add<EffectManager>(); }},
    {"TextTailManager", [](Object& host) { host.Add<TextTailManager>(); }},
    {"WindowManager", [](Object& host) { host.Add<WindowManager>(); }},
    {"MouseController", [](Object& host) { host.Add<MouseController>(); }},
};

// The next two functions give modules access to others that they may not include.

void ConnectSettings()
{
    GameSetting::SetMixerLevel = &Mixer::SetLevel;
    MapManager::ViewRange = [] {
        constexpr int32_t Default = 128;
        if (!GameSetting::Instantiated()) return Default;
        return GameSetting::Instance().GetSettingInt(EnumSetting::Game_ViewRange);
    };
    GamePlayer::ViewRangeOfShops = [] {
        constexpr int32_t Default = 16;
        if (!GameSetting::Instantiated()) return Default;
        return GameSetting::Instance().GetSettingInt(EnumSetting::Game_ViewRangeShop);
    };
}

void ConnectEffects()
{
    GamePlayer::RegisterEffectCache = [](const std::string& fileName) {
        return EffectManager::Instance().RegisterEffect(fileName, /*isPrototype=*/true);
    };
    GameNetworkStream::PlayEffect = [](std::string_view file, glm::vec3 position) {
        EffectManager::Instance().CreateEffect(std::string(file), position, glm::vec3(0), /*isDestroyOnEnd=*/true);
    };
    GameItem::ShowsLootEffect = [] {
        return !GameSetting::Instantiated() ||
               GameSetting::Instance().GetSettingBool(EnumSetting::Interface_ShowLootEffect);
    };
    GameSetting::ShowGroundItemEffects = [](bool show) {
        auto& effects = ParticleEffectManagerSystem::GetSingleton();
        if (show)
            effects.ShowGroundItemEffects();
        else
            effects.HideGroundItemEffects();
    };
}
}

void MainApplication::Created()
{
    if (Instantiated())
    {
        Platform::Log::Write(LogLevel::Warning, "Application already instantiated.");
        return Destroy(Host());
    }
    Singleton<MainApplication>::Create(*this);
    ConnectSettings();
    GameNetworkStream::PlayMusic = [](const std::string& address, float volume) {
        PlayMusic(Assets::LoadNow<Sound>(address), volume);
    };
    CreateSystems();
    ConnectEffects();
    Host()->SetPersistent();

    Actor::InitializeLayers();
    _failed = !LoadDatabase();
    static std::unique_ptr<LocalizationManager> texts; // outlives the application; each start creates a new one
    texts = std::make_unique<LocalizationManager>();
    Singleton<LocalizationManager>::Create(*texts);
    Managers::Create();
}

void MainApplication::CreateSystems()
{
    if (!TextureManager::Instantiated())
    {
        _textures = std::make_unique<TextureManager>();
        TextureManager::Create(*_textures);
    }
    Host()->Add<UpdateManager>();
    _music = Object::Create("Music", Host())->Add<SoundSource>();
    _music->Group = SoundGroup::Music;
    const Ref<Object> systems = Object::Create("Systems", Host());
    for (const System& system : Systems)
    {
        system.addTo(*Object::Create(system.name, systems));
        Platform::Log::Write(LogLevel::Info, fmt::format("{} Initialized.", system.name));
    }
}

bool MainApplication::LoadDatabase()
{
    MetaData::RegisterTables();
    // The file is needed only here, so the asset cache doesn't keep it.
    const auto file =
        Assets::LoadNow<std::string>(MetaData::DatabaseAddress, [](AssetHandle handle) { Assets::Release(handle); });
    const auto error = file ? TableDatabase::Load(*file) : std::optional<std::string>("There is no game database");
    if (!error) return true;
    const std::runtime_error failure(*error);
    Log::Error("{}", failure.what());
    Crash::Report(failure);
    return false;
}

void MainApplication::PlayMusic(const Asset<Sound>& sound, float volume)
{
    const Ref<SoundSource> music = AudioSourceMusic();
    if (!music) return;
    Tween::KillAll(*music); // ends a fade of the last music; nothing fades it yet
    const bool isPlaying = sound && sound == music->Sound && music->IsPlaying();
    if (!isPlaying) music->Stop();
    if (!sound) return;
    music->Sound = sound;
    music->Loop = true;
    music->Pitch = 1;
    music->Volume = volume;
    if (!isPlaying) music->Play();
}

void MainApplication::Started()
{
    constexpr auto CameraSensitivity = "Sensivity"; // this spelling is stored on the players' devices
    constexpr float Min = 5, Max = 35, Default = 17;
    const float stored = Preferences::Get(CameraSensitivity, 0.0f);
    if (stored < Min || stored > Max) Preferences::Set(CameraSensitivity, Default);
    SetShaderPictures();
}

void MainApplication::Update(float)
{
    GameNetworkStream::Instance().Update();
    ShaderValues::Set("_GlobalTime", float(Clock::Time()));
    ElapsedTimer::SetFrameTime();
    Timer::Instance().Advance();
    CharacterManager::Instance().Update();
}

void MainApplication::LateUpdate(float) { CharacterManager::Instance().LateUpdate(); }

void MainApplication::Destroyed()
{
    if (!Singleton<MainApplication>::TryRelease(this)) return;
    Analytics::Collect(false);
    _textures.reset();
    Managers::Release();
}
}
