#include "Pages.h"
#include "assets/Template.h"
#include "core/TextureManager.h"
#include "drawing/Backdrop.h"
#include "drawing/CameraShots.h"
#include "drawing/World.h"
#include "effects/EffectManager.h"
#include "entities/CharacterManager.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GamePlayer.h"
#include "runtime/Scene.h"
#include "scenes/CharacterCreatePanel.h"
#include "scenes/CharacterSelectPanel.h"
#include "scenes/EmpireSelectPanel.h"
#include "session/GameNetworkStream.h"
#include "ui/Blank.h"

using namespace GameMain;

namespace
{
// An account with four characters, and the managers that the character selection needs.
struct Account final : Component
{
    void Update(float) override { characters.Update(); }
    void LateUpdate(float) override { characters.LateUpdate(); }
    void Destroyed() override { characters.Destroy(); }

    void Open()
    {
        GameEventToInGame::Create(events);
        GamePlayer::Create(player);
        GameNetworkStream::Create(game);
        CharacterManager::Create(characters);
        game.SetEmpireId(EMPIRE_C);
        auto packet = std::make_unique<TypedIncomingPacket<PacketGCLoginSuccess>>(PacketGCLoginSuccess::Header);
        packet->record = MakeLoginReply();
        game.SetPhase(Phase_Login);
        game.ProcessPacket(std::move(packet));
        game.Update();
    }

    static PacketGCLoginSuccess MakeLoginReply()
    {
        const struct
        {
            EnumRace race;
            const char *name, *guild;
            uint8_t level;
            uint32_t minutes;
            uint16_t armor;
            uint8_t strength, vitality, dexterity, intelligence;
        } characters[] = {{MAIN_RACE_WARRIOR_M, "Ilveth", "Lanternguard", 62, 20540, 12029, 96, 84, 47, 18},
                          {MAIN_RACE_SHAMAN_W, "Maroun", "Lanternguard", 41, 7331, 11810, 21, 48, 33, 80},
                          {MAIN_RACE_ASSASSIN_W, "Quickthorn", "", 37, 3904, 11410, 44, 36, 75, 12},
                          {MAIN_RACE_SURA_M, "Odrin", "", 12, 588, 11600, 18, 16, 9, 14}};
        PacketGCLoginSuccess reply;
        for (size_t i = 0; i < std::size(characters); ++i)
        {
            const auto& character = characters[i];
            SimplePlayerInformation& info = reply.SimplePlayerInformation[i];
            info.Id = uint32_t(i + 1);
            info.Name = character.name;
            info.Job = character.race;
            info.Level = character.level;
            info.PlayMinutes = character.minutes;
            info.Stat_STR = character.strength;
            info.Stat_VIT = character.vitality;
            info.Stat_DEX = character.dexterity;
            info.Stat_INT = character.intelligence;
            info.MainPartId = character.armor;
            reply.GuildNames[i].Value = character.guild;
        }
        return reply;
    }

    GameEventToInGame events;
    GamePlayer player;
    GameNetworkStream game;
    CharacterManager characters;
};

Ref<CharacterStage> OpenAccount(Ref<Object> page)
{
    OpenGameData();
    World::SmoothEdges = true;
    CreateShared<TextureManager>();
    static GameEventToUI screens;
    GameEventToUI::Create(screens);
    if (!EffectManager::Instantiated()) Object::Create("EffectManager")->Add<EffectManager>();
    const Ref<Backdrop> backdrop = page->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>("Backdrop/Characters.xml"));
    const Ref<Object> eye = Object::Create("Eye", backdrop->World());
    eye->Add<Camera>();
    eye->Add<ShotBlender>()->Seconds = 0;
    eye->Add<Account>()->Open();
    const Ref<Object> stage = Object::Create("CharacterStage", page);
    Rectangle::GetOrAdd(*stage).Read("fill");
    stage->Add<Blank>();
    return stage->Add<CharacterStage>();
}

Routine LoadCharacters(Ref<CharacterSelectPanel> panel)
{
    const PendingPage pending;
    co_await panel->RefreshCharacters();
}
}

void BuildCharacters(Ref<Object> page)
{
    const Ref<CharacterStage> stage = OpenAccount(page);
    const Ref<CharacterSelectPanel> panel = OpenScreen<CharacterSelectPanel>(page);
    panel->Stage = stage;
    panel->Host()->SetActive(true);
    stage->Tapped.Add(*panel, [panel](size_t slot) { panel->SelectSlot(slot); });
    panel->RefreshEmpire();
    Start(*panel, LoadCharacters(panel));
}

void BuildCreation(Ref<Object> page, size_t characterClass, EnumSex gender)
{
    const Ref<CharacterStage> stage = OpenAccount(page);
    const Ref<CharacterCreatePanel> panel = OpenScreen<CharacterCreatePanel>(page);
    panel->Stage = stage;
    panel->Host()->SetActive(true);
    panel->InitializeCharacterCreateUI();
    Scene::Find("CameraCharacterCreate")->SetActive(true);
    panel->RefreshSelectedCharacter();
    panel->Host()
        ->Find(gender == EnumSex::Male ? "Left/Genders/Male" : "Left/Genders/Female")
        ->Get<Toggle>()
        ->Set(true);
    panel->Host()->Find(fmt::format("Left/Classes/Class{}", characterClass))->Get<Toggle>()->Set(true);
}

void BuildEmpire(Ref<Object> page, EnumEmpire empire)
{
    OpenGameData();
    CreateShared<TextureManager>();
    const Ref<EmpireSelectPanel> panel = OpenScreen<EmpireSelectPanel>(page);
    panel->InitializeEmpireSelectUI();
    panel->Open(empire);
}
