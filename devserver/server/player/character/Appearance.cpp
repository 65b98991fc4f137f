#include "server/player/character/Appearance.h"
#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include <algorithm>
#include <cmath>

namespace DevServer
{
void Appearance::Start()
{
    OnCommand("view_equip", [this](const CommandWords& words) { ShowEquipment(NumberAt(words, 1)); });
}

// Updates the player's appearance and tells everybody. A weapon costume only hides a weapon of its own kind: otherwise
// the player would fight with the wrong motions and couldn't use skills.
void Appearance::Update()
{
    const SimplePlayerInformation info = _player.ListEntryOf(*_character);
    const GameItemData* costume = _player.inventory.ItemAt(ItemPos(Equipment_Start + WEAR_COSTUME_WEAPON));
    const GameItemData* held = _player.inventory.ItemAt(ItemPos(Equipment_Weapon));
    const GameItemData* weapon = costume && HidesWeapon(*FindItemKind(costume->Vnum)) ? costume : held;
    PacketGCCharacterUpdate& looks = _body->visibleState;
    looks.Part = {info.MainPartId, uint16_t(weapon ? weapon->Vnum : 0), 0, uint16_t(info.HairPartId),
                  uint16_t(info.AccePartId)};
    looks.MovingSpeed = uint8_t(std::clamp(
        Point(POINT_MOV_SPEED) + (looks.MountVnum ? _player.skillUse.GainFrom(SkillIndex_Riding) : 0), 0, 255));
    looks.AttackSpeed = uint8_t(std::clamp(Point(POINT_ATT_SPEED), 0, 255));
    _body->level = uint32_t(std::max(Point(POINT_LEVEL), 1));
    _world.UpdateGroupsOf(Id());
}

bool Appearance::HidesWeapon(const ItemData& costume)
{
    const ItemData* weapon = _player.equipment.Weapon();
    return weapon && weapon->GetWeaponType() == costume.GetWeaponType();
}

void Appearance::ShowEquipment(uint32_t vid)
{
    const OnlineCharacter other = _world.FindByVid(vid);
    PacketGCViewEquip shown{vid};
    const auto show = [&shown](int32_t cell, const GameItemData& item) {
        auto& place = shown.Equips.at(size_t(cell - Equipment_Start));
        place = {item.Vnum, item.Count, {}, item.Attr};
        std::ranges::copy(item.Sockets, place.Sockets.begin());
    };
    if (const Companion* companion = FindBy(_world.companions, vid, &Companion::Id))
        for (const uint32_t vnum : companion->Worn)
            show(EquipmentCellFor(*FindItemKind(vnum)), {.Vnum = vnum, .Count = 1});
    else if (!other.player)
        return;
    else
        for (int32_t cell = Equipment_Start; cell < Equipment_Start + int32_t(shown.Equips.size()); ++cell)
            if (const GameItemData* item = other.player->inventory.ItemAt(ItemPos(cell))) show(cell, *item);
    Send(shown);
}
}
