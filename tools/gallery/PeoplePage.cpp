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
struct Stepping final : Component
{
    void Started() override { Start(*this, Show()); }
    void Update(float) override { characters.Update(); }
    void LateUpdate(float) override { characters.LateUpdate(); }
    void Destroyed() override { characters.Destroy(); }

    Routine Show()
    {
        co_await CommonEffects::Register();
        for (const EntityCreateData& one : Row())
            Add(one);
        pending.reset();
    }

    static std::vector<EntityCreateData> Row()
    {
        const auto person = [](uint32_t race, const char* name, uint32_t armor, uint32_t weapon, int16_t alignment,
                               uint32_t acce = 0, uint32_t mount = 0) {
            EntityCreateData one;
            one.Race = race;
            one.Type = TYPE_PC;
            one.Name = name;
            one.Armor = armor;
            one.Weapon = weapon;
            one.Hair = 1;
            one.Alignment = alignment;
            one.Acce = acce;
            one.MountVnum = mount;
            one.Level = 10 + race;
            one.EmpireID = 1;
            return one;
        };
        std::vector<EntityCreateData> row = {person(0, "Corvane", 11209, 19, 1200), person(1, "Ilveth", 0, 1000, 0),
                                             person(2, "Marrow", 0, 10, -4000, 1), person(7, "Sedge", 0, 5000, 0),
                                             person(0, "Thornwick", 11200, 3000, 0, 0, 20106)};
        row[0].IsMain = true;
        for (const uint32_t race : {101u, 102u, 8001u, 9001u, 20047u})
            if (const auto* known = MetaData::MobData::GetEntityByKeyKey_Id(int32_t(race)))
            {
                EntityCreateData one;
                one.Race = race;
                one.Type = EnumActorType(known->Type);
                row.push_back(one);
            }
        return row;
    }

    void Add(EntityCreateData one)
    {
        one.VID = uint32_t(next + 1);
        one.MovSpd = one.AtkSpd = 100;
        one.PosX = 5.2f - float(next % 5) * 2.6f;
        one.PosZ = float(next / 5) * 5;
        one.Rot = 0;
        if (one.IsMain) player.SetMainCharacterIndex(one.VID);
        characters.CreateEntity(one);
        ++next;
    }

    GameEventToInGame events;
    GamePlayer player;
    GameNetworkStream game;
    CharacterManager characters;
    int next = 0;
    std::optional<PendingPage> pending{std::in_place};
};
}

// All kinds beside each other, with their names.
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
    const Ref<Stepping> people = world->Add<Stepping>();
    GameEventToInGame::Create(people->events);
    GamePlayer::Create(people->player);
    GameNetworkStream::Create(people->game);
    CharacterManager::Create(people->characters);
}
