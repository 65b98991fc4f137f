#include "Pages.h"
#include "app/GameSetting.h"
#include "assets/Template.h"
#include "data/MobTables.h"
#include "drawing/Backdrop.h"
#include "drawing/Camera.h"
#include "effects/EffectManager.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GamePlayer.h"
#include "screens/hud/PanelHUD.h"
#include "session/GameNetworkStream.h"

using namespace GameMain;

namespace
{
// The characters of the page, and the managers that they need.
struct Characters final : Component
{
    void Started() override { Start(*this, AddAll()); }
    void Update(float) override { characters.Update(); }
    void LateUpdate(float) override { characters.LateUpdate(); }
    void Destroyed() override { characters.Destroy(); }

    Routine AddAll()
    {
        co_await CommonEffects::Register();
        for (const EntityCreateData& data : ListCharacters())
            Add(data);
        pending.reset();
    }

    static EntityCreateData MakePlayer(uint32_t race, const char* name)
    {
        EntityCreateData data;
        data.Race = race;
        data.Type = TYPE_PC;
        data.Name = name;
        data.Hair = 1; // the second hairstyle of each class; 0 is the default
        data.Level = 10 + race;
        data.EmpireID = 1;
        return data;
    }
    static std::vector<EntityCreateData> ListCharacters()
    {
        EntityCreateData main = MakePlayer(MAIN_RACE_WARRIOR_M, "Corvane");
        main.Armor = 11209;
        main.Weapon = 19;
        main.Alignment = 1200;
        main.IsMain = true;
        EntityCreateData assassin = MakePlayer(MAIN_RACE_ASSASSIN_W, "Ilveth");
        assassin.Weapon = 1000;
        EntityCreateData outlaw = MakePlayer(MAIN_RACE_SURA_M, "Marrow");
        outlaw.Weapon = 10;
        outlaw.Alignment = -4000;
        outlaw.Acce = 1;
        EntityCreateData shaman = MakePlayer(MAIN_RACE_SHAMAN_M, "Sedge");
        shaman.Weapon = 5000;
        EntityCreateData rider = MakePlayer(MAIN_RACE_WARRIOR_M, "Thornwick");
        rider.Armor = 11200;
        rider.Weapon = 3000;
        rider.MountVnum = 20106;
        std::vector<EntityCreateData> all = {main, assassin, outlaw, shaman, rider};
        for (const uint32_t race : {101u, 102u, 8001u, 9001u, 20047u}) // monsters, a star and NPCs
            if (const auto* kind = MetaData::MobData::GetEntityByKeyKey_Id(int32_t(race)))
            {
                EntityCreateData data;
                data.Race = race;
                data.Type = EnumActorType(kind->Type);
                all.push_back(data);
            }
        return all;
    }

    void Add(EntityCreateData data) // in rows of five
    {
        data.VID = uint32_t(count + 1);
        data.MovSpd = data.AtkSpd = 100;
        data.PosX = 5.2f - float(count % 5) * 2.6f;
        data.PosZ = float(count / 5) * 5;
        data.Rot = 0;
        if (data.IsMain) player.SetMainCharacterIndex(data.VID);
        characters.CreateEntity(data);
        ++count;
    }

    GameEventToInGame events;
    GamePlayer player;
    GameNetworkStream game;
    CharacterManager characters;
    int count = 0;
    std::optional<PendingPage> pending{std::in_place};
};
}

// Characters of all kinds side by side, with their names.
void BuildPeople(Ref<Object> page)
{
    OpenGameData();
    static GameEventToUI screens;
    GameEventToUI::Create(screens);
    static GameSetting settings;
    GameSetting::Create(settings);
    const Ref<Object> world = OpenTestFloor(page);
    world->Find("Eye")->SetPosition({0, 5.5f, -14.5f});
    world->Find("Eye")->SetAngles({14, 0, 0});
    OpenScreen<PanelHUD>(page);
    if (!EffectManager::Instantiated()) Object::Create("EffectManager")->Add<EffectManager>();
    const Ref<Characters> people = world->Add<Characters>();
    GameEventToInGame::Create(people->events);
    GamePlayer::Create(people->player);
    GameNetworkStream::Create(people->game);
    CharacterManager::Create(people->characters);
}
