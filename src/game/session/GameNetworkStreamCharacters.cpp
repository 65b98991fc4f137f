#include "entities/CharacterManager.h"
#include "entities/Rotation.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/CharacterEvents.h"
#include "model/events/PopupEvents.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCCombat.h"
#include "session/GameNetworkStream.h"
#include "world/MapManager.h"

// Characters: appearing, appearance and movement.
namespace GameMain
{
namespace
{
enum AppearancePart : uint8_t { Armour, Weapon, Hair = 3, Accessory }; // indices in packets; 2 is unused

// The server announces characters of these races, but players never see them.
bool IsInvisibleRace(uint32_t race) { return race == 20025 || race == 20038 || race == 20039; }

glm::vec2 ScenePosition(const auto& packet)
{
    return MapManager::Instance().GlobalToLocalPosition({packet.X, packet.Y});
}

// Sets the weapon whose attack values the character window adds. A weapon costume only changes the appearance: the
// weapon below it counts.
void SetWeaponPower(uint32_t visibleItemId)
{
    GamePlayer& player = GamePlayer::Instance();
    const MetaData::ItemData* weapon = ItemManager::Get(visibleItemId);
    if (weapon && weapon->Type == ITEM_TYPE_COSTUME && weapon->SubType == COSTUME_WEAPON)
        weapon = ItemManager::Get(player.GetItemIndex(Equipment_Weapon));
    else if (weapon && weapon->Type != ITEM_TYPE_WEAPON)
        weapon = nullptr;
    player.SetWeapon(weapon);
}
}

// ---- appearing and disappearing

void GameNetworkStream::AppendCharacter(const NetworkActorData& actor)
{
    GamePlayer& player = GamePlayer::Instance();
    if (player.IsMainCharacterIndex(actor.VID))
    {
        player.SetRace(actor.Race);
        SetWeaponPower(actor.WeaponId);
        const std::string map = MapManager::Instance().GetMapName();
        const bool isReplaced = bool(player.GetMainActor());
        if (isReplaced)
            CharacterManager::Instance().Update(); // finish its pending actions before it is replaced
        else
            player.ClearAffects();                   // the server sends those that are still active
        if (!isReplaced || map == "map_deviltower1") // the popup also shows the floor
            PopupEvents::Instance().OnEventShowMapName(map, actor.Cur.x, actor.Cur.y);
    }
    _networkActorManager.AppendActor(actor);
    // Not IsMainCharacterIndex(): while the player is a soul, this is still the body.
    if (actor.VID != _mainActorVID) return player.NotifyCharacterRecreated(actor.VID);
    player.SetTarget(0, true);
    player.SetComboSkillFlag(_hasComboSkillFlag);
    SetGuildId(actor.GuildId);
}

template<> void GameNetworkStream::Recv(const PacketGCCharacterAdd& packet)
{
    NetworkActorData actor;
    actor.VID = packet.VID;
    actor.Type = EnumActorType(packet.Type);
    actor.Race = packet.Race;
    actor.Rotation = packet.Angle;
    actor.MovementSpeed = packet.MovingSpeed;
    actor.AttackSpeed = packet.AttackSpeed;
    actor.StateFlags = EnumEntityStateFlag(packet.StateFlag);
    actor.AffectFlags = AffectFlagContainer(packet.AffectFlag);
    actor.SetPosition(ScenePosition(packet));
    if (actor.Type == TYPE_NPC || actor.Type == TYPE_PC)
        _networkActorData = std::move(actor); // its name and appearance arrive in the next packet
    else
        AppendCharacter(actor);
}

template<> void GameNetworkStream::Recv(const PacketGCCharacterAdditionalInfo& packet)
{
    if (!_networkActorData || IsInvisibleRace(_networkActorData->Race)) return;
    NetworkActorData& actor = *_networkActorData;
    if (packet.VID != actor.VID)
        return Log::Error("PacketGCCharacterAdditionalInfo name={0} vid={1} race={2} Error", packet.Name, packet.VID,
                          actor.Race);
    actor.Name = packet.Name;
    actor.EmpireId = packet.Empire;
    actor.GuildId = packet.GuildId;
    actor.Level = packet.Level;
    actor.Alignment = packet.Alignment;
    actor.PkMode = EnumPkMode(packet.PkMode);
    actor.MountVnum = packet.MountVnum;
    actor.ArmorId = packet.Parts[Armour];
    actor.WeaponId = packet.Parts[Weapon];
    actor.HairId = packet.Parts[Hair];
    actor.AcceId = packet.Parts[Accessory];
    AppendCharacter(NetworkActorData(actor)); // a copy: this may announce another character
}

template<> void GameNetworkStream::Recv(const PacketGCCharacterDelete& packet)
{
    _networkActorManager.RemoveActor(packet.VID);
}

template<> void GameNetworkStream::Recv(const PacketGCCharacterUpdate& packet)
{
    NetworkUpdateActorData update;
    update.VID = packet.VID;
    update.GuildId = packet.GuildId;
    update.Armor = packet.Part[Armour];
    update.Weapon = packet.Part[Weapon];
    update.Hair = packet.Part[Hair];
    update.Acce = packet.Part[Accessory];
    update.MovSpd = packet.MovingSpeed;
    update.AtkSpd = packet.AttackSpeed;
    update.Alignment = packet.Alignment;
    update.PkMode = EnumPkMode(packet.PkMode);
    update.MountVnum = packet.MountVnum;
    update.StateFlags = EnumEntityStateFlag(packet.StateFlag);
    update.AffectFlags = AffectFlagContainer(packet.AffectFlag);
    _networkActorManager.UpdateActor(update);

    GamePlayer& player = GamePlayer::Instance();
    if (!player.IsMainCharacterIndex(packet.VID)) return player.NotifyCharacterUpdate(packet.VID);
    SetGuildId(packet.GuildId);
    SetWeaponPower(update.Weapon);
    CharacterEvents::Instance().OnUpdateStatus();
    CharacterEvents::Instance().OnUpdateAlignment();
}
template<> void GameNetworkStream::Recv(const PacketGCCharacterUpdate2& packet)
{
    Recv<PacketGCCharacterUpdate>(packet);
}

// ---- movement

template<> void GameNetworkStream::Recv(const PacketGCMove& packet)
{
    constexpr float DegreesPerStep = 5;
    _networkActorManager.MoveActor({.VID = packet.VID,
                                    .Time = packet.Time,
                                    .Pos = ScenePosition(packet),
                                    .Rotation = ServerRotation(float(packet.Rot) * DegreesPerStep),
                                    .Func = packet.Func,
                                    .Arg = packet.Arg,
                                    .Duration = packet.Duration});
}

template<> void GameNetworkStream::Recv(const PacketGCSyncPosition& packet)
{
    for (const PacketGCSyncPositionElement& character : packet.Elements)
        _networkActorManager.SyncActor(character.VID, ScenePosition(character));
}

template<> void GameNetworkStream::Recv(const PacketGCOwnership& packet)
{
    _networkActorManager.SetActorOwner(packet.OwnerVID, packet.VictimVID);
}

void GameNetworkStream::RegisterCharacterHandlers()
{
    On<PacketGCCharacterAdd>({Phase_Game});
    On<PacketGCCharacterAdditionalInfo>({Phase_Game});
    On<PacketGCCharacterDelete>({Phase_Game});
    On<PacketGCCharacterUpdate>({Phase_Game});
    On<PacketGCCharacterUpdate2>({Phase_Game});
    On<PacketGCMove>({Phase_Game});
    On<PacketGCSyncPosition>({Phase_Game});
    On<PacketGCOwnership>({Phase_Game});
}
}
