#include "effects/EffectManager.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "filelib/FileManager.h"
#include "model/events/MapEvents.h"
#include "model/events/SceneEvents.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCCombat.h"
#include "net/packets/GCWorld.h"
#include "session/GameNetworkStream.h"
#include "world/MapManager.h"
#include "world/Pathfinding.h"

// Effects, map marks, and the move to another game server.
namespace GameMain
{
namespace
{
struct SpecialEffect
{
    EnumEffect effect;
    bool isAttached; // true = moves with the character; false = stays where it was created
};
constexpr SpecialEffect SpecialEffects[] = {
    // by the type in PacketGCSpecialEffect, which begins with 1
    {EFFECT_HPUP_RED, true},
    {EFFECT_SPUP_BLUE, true},
    {EFFECT_SPEEDUP_GREEN, true},
    {EFFECT_DXUP_PURPLE, true},
    {EFFECT_CRITICAL, true},
    {EFFECT_PENETRATE, true},
    {EFFECT_BLOCK, true},
    {EFFECT_DODGE, true},
    {EFFECT_FIRECRACKER, false},
    {EFFECT_SPIN_TOP, false},
    {EFFECT_SUCCESS, false},
    {EFFECT_FAIL, true},
    {EFFECT_FR_SUCCESS, false},
    {EFFECT_LEVELUP_ON_14_FOR_GERMANY, false},
    {EFFECT_LEVELUP_UNDER_15_FOR_GERMANY, false},
    {EFFECT_PERCENT_DAMAGE1, true},
    {EFFECT_PERCENT_DAMAGE2, true},
    {EFFECT_PERCENT_DAMAGE3, true},
    {EFFECT_AUTO_HPUP, true},
    {EFFECT_AUTO_SPUP, true},
    {EFFECT_RAMADAN_RING_EQUIP, true},
    {EFFECT_HALLOWEEN_CANDY_EQUIP, true},
    {EFFECT_HAPPINESS_RING_EQUIP, true},
    {EFFECT_LOVE_PENDANT_EQUIP, true},
    {EFFECT_ACCE_SUCCEDED, true},
    {EFFECT_ACCE_EQUIP, true},
};
}

template<> void GameNetworkStream::Recv(const PacketGCSpecialEffect& packet)
{
    if (packet.Type < 1 || packet.Type > std::size(SpecialEffects))
        return Log::Error("{0} is not a special effect number. PacketGCSpecialEffect", packet.Type);
    const auto [effect, isAttached] = SpecialEffects[packet.Type - 1];
    const auto entity = CharacterManager::Instance().GetEntity(packet.VID);
    if (!entity) return;
    if (isAttached)
        entity->AttachSpecialEffect(int32_t(effect));
    else
        entity->CreateSpecialEffect(int32_t(effect));
}

template<> void GameNetworkStream::Recv(const PacketGCSpecificEffect& packet)
{
    const auto entity = CharacterManager::Instance().GetEntity(packet.VID); // a character or a shop
    if (!entity) return;
    const std::string file = FileManager::GetTrustPath(packet.EffectFile);
    EffectManager::Instance().RegisterEffect(file);
    CommonEffects::SetTemporary(file);
    entity->AttachSpecialEffect(EFFECT_TEMP);
}

template<> void GameNetworkStream::Recv(const PacketGCDigMotion& packet)
{
    const auto digger = CharacterManager::Instance().GetEntity(packet.VID);
    if (!digger) return;
    if (const auto vein = CharacterManager::Instance().GetEntity(packet.TargetVID)) digger->LookAtDestEntity(*vein);
    constexpr float BlendSeconds = 0.1f, Speed = 1;
    for (int i = 0; i < packet.Count; ++i)
        digger->PushOnceMotion(NAME_DIG, BlendSeconds, Speed);
}

// ---- marks on the map

template<> void GameNetworkStream::Recv(const PacketGCNPCPosition& packet)
{
    const auto& events = MapEvents::Instance();
    CharacterManager& characters = CharacterManager::Instance();
    events.OnAtlasMarkClear();
    characters.ClearNPCPositions();
    for (const PacketNpcPosition& npc : packet.NpcPositions)
    {
        events.OnAtlasMarkRegister(npc.Type, npc.NpcId, float(npc.X), float(npc.Y));
        characters.AddNPCPosition(npc);
    }
    events.OnNPCListReceived();
}

static void StartGuidedPath(const PacketGCTargetCreateNew& packet)
{
    const auto main = CharacterManager::Instance().GetMainEntity();
    if (!main || !Pathfinding::Instantiated()) return;
    // Unlike most positions, these arguments are still in hundredths.
    const glm::vec2 goal = MapManager::Instance().GlobalToLocalPosition(glm::vec2(packet.Arg1, packet.Arg2) / 100.0f);
    Pathfinding::Instance().OnCreatePath(main->GetPixelPosition(), {goal.x, 0, goal.y}, packet.Id);
}

template<> void GameNetworkStream::Recv(const PacketGCTargetCreateNew& packet)
{
    if (packet.Type == Network::EnumCreateTargetType::CREATE_TARGET_TYPE_TUTORIAL) return StartGuidedPath(packet);
    const bool isLocation = packet.Type == Network::EnumCreateTargetType::CREATE_TARGET_TYPE_LOCATION;
    MapEvents::Instance().OnMinimapTargetCreate(packet.Id, packet.Name, isLocation ? 0 : packet.VID());
    if (!isLocation) MapManager::Instance().CreateTargetEffect(packet.Id, packet.VID()); // an update will show it
}

template<> void GameNetworkStream::Recv(const PacketGCTargetUpdate& packet)
{
    MapEvents::Instance().OnMinimapTargetUpdate(packet.Id, glm::vec2(packet.X, packet.Y));
    // Shows or moves the mark on the ground. Plain locations have none.
    MapManager::Instance().CreateTargetEffect(packet.Id, glm::vec2(packet.X, packet.Y));
}

template<> void GameNetworkStream::Recv(const PacketGCTargetDelete& packet)
{
    if (Pathfinding::Instantiated() && Pathfinding::Instance().CurrentTargetId() == packet.Id)
        return Pathfinding::Instance().OnDeletePath();
    MapEvents::Instance().OnMinimapTargetDelete(packet.Id);
    MapManager::Instance().DeleteTargetEffect(packet.Id);
}

// ---- move to another game server

template<> void GameNetworkStream::Recv(const PacketGCWarp& packet)
{
    DirectEnterMode_Set(_selectedCharacterIndex);
    BeginConnect(AddressText(packet.Addr), packet.Port);
    SceneEvents::Instance().OnEventWarp(packet.X, packet.Y);
}

void GameNetworkStream::RegisterWorldHandlers()
{
    On<PacketGCSpecialEffect>({Phase_Game});
    On<PacketGCSpecificEffect>({Phase_Game});
    On<PacketGCDigMotion>({Phase_Game});
    On<PacketGCNPCPosition>({Phase_Game});
    On<PacketGCTargetCreateNew>({Phase_Game});
    On<PacketGCTargetUpdate>({Phase_Game});
    On<PacketGCTargetDelete>({Phase_Game});
    On<PacketGCWarp>({Phase_Game});
}
}
