#include "server/player/character/Appearance.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include <algorithm>

namespace DevServer
{
void Appearance::Start()
{
    OnCommand("view_equip", [this](const CommandWords& words) { ShowEquipment(NumberAt(words, 1)); });
}

// Updates the player's appearance, and sends it to everybody nearby. A weapon costume only hides a weapon of its own
// kind: otherwise the player would fight with the wrong motions and couldn't use skills.
void Appearance::Update()
{
    const SimplePlayerInformation info = _player.ListEntryOf(*_character); // has the visible clothes
    const GameItemData* costume = _player.inventory.ItemAt(ItemPos(Equipment_Start + WEAR_COSTUME_WEAPON));
    const GameItemData* realWeapon = _player.inventory.ItemAt(ItemPos(Equipment_Weapon));
    const GameItemData* weapon = costume && HidesWeapon(*FindItemKind(costume->Vnum)) ? costume : realWeapon;
    PacketGCCharacterUpdate& state = _body->visibleState;
    // In the order of PacketGCCharacterAdditionalInfo::Parts; the third is unused.
    state.Part = {info.MainPartId, uint16_t(weapon ? weapon->Vnum : 0), 0, uint16_t(info.HairPartId),
                  uint16_t(info.AccePartId)};
    const int32_t ridingBonus = state.MountVnum ? _player.skillUse.PassiveBonus(SkillIndex_Riding) : 0;
    state.MovingSpeed = uint8_t(std::clamp(Point(POINT_MOV_SPEED) + ridingBonus, 0, 255));
    state.AttackSpeed = uint8_t(std::clamp(Point(POINT_ATT_SPEED), 0, 255));
    _body->level = uint32_t(std::max(Point(POINT_LEVEL), 1));
    _world.SendVisibleState(Id());
}

bool Appearance::HidesWeapon(const ItemData& costume)
{
    const ItemData* weapon = _player.equipment.Weapon();
    return weapon && weapon->GetWeaponType() == costume.GetWeaponType();
}

void Appearance::ShowEquipment(uint32_t vid)
{
    PacketGCViewEquip packet{vid};
    const auto add = [&packet](int32_t cell, const GameItemData& item) {
        auto& entry = packet.Equips.at(size_t(cell - Equipment_Start));
        entry = {item.Vnum, item.Count, {}, item.Attr};
        std::ranges::copy(item.Sockets, entry.Sockets.begin());
    };
    if (const Companion* companion = FindBy(_world.companions, vid, &Companion::Id))
    {
        for (const uint32_t itemId : companion->Worn)
            add(EquipmentCellFor(*FindItemKind(itemId)), {.Vnum = itemId, .Count = 1});
        return Send(packet);
    }
    GameConnection* other = _world.FindByVid(vid).player;
    if (!other) return;
    for (int32_t cell = Equipment_Start; cell < Equipment_Start + int32_t(packet.Equips.size()); ++cell)
        if (const GameItemData* item = other->inventory.ItemAt(ItemPos(cell))) add(cell, *item);
    Send(packet);
}
}
