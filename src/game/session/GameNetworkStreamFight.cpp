#include "actors/IActor.h"
#include "effects/FlyManager.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "model/events/TargetEvents.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCCombat.h"
#include "session/GameNetworkStream.h"
#include "world/MapManager.h"

// Combat: deaths, duels, targets, damage and projectiles.
namespace GameMain
{
static Ref<IGameEntity> FindEntity(uint32_t vid) { return CharacterManager::Instance().GetEntity(vid); }

// Sent when no health is left. The player's character dies at once, others when their PacketGCDead arrives.
template<> void GameNetworkStream::Recv(const PacketGCStun& packet)
{
    const auto entity = FindEntity(packet.VID);
    if (!entity) return;
    if (entity == CharacterManager::Instance().GetMainEntity())
        entity->Die();
    else
        entity->Stun();
}

template<> void GameNetworkStream::Recv(const PacketGCDead& packet)
{
    const auto entity = FindEntity(packet.VID);
    if (!entity) return;
    if (entity == CharacterManager::Instance().GetMainEntity())
    {
        if (entity->GetDuelMode() == DUEL_NONE) CharacterEvents::Instance().GameOver();
        GamePlayer::Instance().NotifyDeadMainCharacter();
    }
    if (entity) entity->Die(); // event handlers may have destroyed it
}

// ---- player against player

static void HidePvpMark(uint32_t vid)
{
    if (const auto entity = FindEntity(vid)) entity->DetachEffect(EFFECT_PVP);
}

static void ChangePvp(uint32_t challenger, uint32_t opponent, EnumPVPMode mode)
{
    GamePlayer& player = GamePlayer::Instance();
    const bool isOpponent = player.IsMainCharacterIndex(opponent),
               isChallenger = player.IsMainCharacterIndex(challenger);
    if (mode == PVP_MODE_FIGHT)
        CharacterManager::Instance().InsertPVPKey(challenger, opponent);
    else
        CharacterManager::Instance().RemovePVPKey(challenger, opponent);
    switch (mode)
    {
    case PVP_MODE_NONE:
    case PVP_MODE_FIGHT:
        player.ForgetEntity(challenger);
        player.ForgetEntity(opponent);
        if (!isOpponent) return; // only the opponent has seen a mark
        // The target board still offers "accept" in the duel. The server ignores this request then.
        if (mode == PVP_MODE_FIGHT) player.RememberChallengeEntity(challenger);
        break;
    case PVP_MODE_AGREE: // the challenger waits for the opponent's agreement
        if (isChallenger) player.RememberCantFightEntity(opponent);
        if (!isOpponent) return;
        player.RememberChallengeEntity(challenger);
        if (const auto entity = FindEntity(challenger)) entity->AttachEffect(EFFECT_PVP);
        return;
    default: // PVP_MODE_REVENGE: only the opponent may attack
        if (isOpponent) player.RememberRevengeEntity(challenger);
        if (isChallenger) player.RememberCantFightEntity(opponent);
    }
    HidePvpMark(challenger);
    HidePvpMark(opponent);
}

template<> void GameNetworkStream::Recv(const PacketGCPVP& packet)
{
    if (packet.Mode <= PVP_MODE_REVENGE) ChangePvp(packet.SrcVID, packet.DstVID, EnumPVPMode(packet.Mode));
    TargetEvents::Instance().RefreshTargetBoardByVID(packet.SrcVID);
    TargetEvents::Instance().RefreshTargetBoardByVID(packet.DstVID);
}

template<> void GameNetworkStream::Recv(const PacketGCDuelStart&)
{
    const auto main = CharacterManager::Instance().GetMainEntity();
    if (!main) return Log::Error("GameNetworkStream.RecvDuelStartPacket - MainCharacter is NULL");
    main->SetDuelMode(DUEL_CANNOTATTACK); // until the duel begins, which no packet reports yet
    TargetEvents::Instance().CloseTargetBoard();
    CharacterManager::Instance().RefreshAllPCTextTail();
}

// ---- the target

template<> void GameNetworkStream::Recv(const PacketGCTarget& packet)
{
    const auto& events = TargetEvents::Instance();
    const auto main = CharacterManager::Instance().GetMainEntity(), target = FindEntity(packet.VID);
    if (!main || !target) return events.CloseTargetBoard();
    const GamePlayer& player = GamePlayer::Instance();
    const bool hasOtherTarget = player.IsTarget() && !player.IsSameTargetVID(packet.VID); // selected since the request
    if (target->IsDead() || hasOtherTarget) return;
    _targetEntity = target;
    if (target->IsPC() || target->IsBuilding())
        events.CloseTargetBoardIfDifferent(packet.VID);
    else if (main->CanViewTargetHP(*target))
        events.SetHPTargetBoard(packet.VID, packet.HpPercent);
    else
        events.CloseTargetBoard();
}

template<> void GameNetworkStream::Recv(const PacketGCDamageInfo& packet)
{
    const auto entity = FindEntity(packet.VID);
    if (!entity) return;
    const bool isMain = entity == CharacterManager::Instance().GetMainEntity();
    entity->AddDamageEffect(packet.Damage, EnumDamageFlag(packet.Flag), isMain, entity == _targetEntity);
}

// ---- projectiles

template<> void GameNetworkStream::Recv(const PacketGCCreateFly& packet)
{
    const auto start = FindEntity(packet.StartVID), end = FindEntity(packet.EndVID);
    if (start && end && start->GetActor() && end->GetActor())
        FlyManager::Instance().CreateIndexedFly(EnumFlyIndex(packet.Type), *start->GetActor(), *end->GetActor());
}

static void AimAtPosition(const PacketGCFlyTargeting& packet, const IGameEntity& shooter)
{
    constexpr float ChestHeight = 0.6f;
    const MapManager& maps = MapManager::Instance();
    const glm::vec2 position = maps.GlobalToLocalPosition(glm::vec2(packet.X, packet.Y) / 100.0f); // from hundredths
    const float height = maps.GetHeight(position.x, position.y) + ChestHeight;
    if (const auto actor = shooter.GetActor()) actor->SetFlyTarget(FlyTarget({position.x, height, position.y}));
}

// The next projectile flies to the packet's character, or to its position if there is no such character.
template<> void GameNetworkStream::Recv(const PacketGCFlyTargeting& packet)
{
    const auto shooter = FindEntity(packet.ShooterVID), target = FindEntity(packet.TargetVID);
    if (!shooter) return;
    if (target)
        shooter->SetFlyTargetInstance(*target);
    else
        AimAtPosition(packet, *shooter);
}

template<> void GameNetworkStream::Recv(const PacketGCAddFlyTargeting& packet)
{
    const auto shooter = FindEntity(packet.ShooterVID), target = FindEntity(packet.TargetVID);
    if (!shooter) return;
    if (!target) return AimAtPosition(packet, *shooter);
    if (const auto actor = target->GetActor()) shooter->AddFlyTarget(*actor);
}

void GameNetworkStream::RegisterFightHandlers()
{
    On<PacketGCStun>({Phase_Game});
    On<PacketGCDead>({Phase_Game});
    On<PacketGCPVP>({Phase_Game});
    On<PacketGCDuelStart>({Phase_Game});
    On<PacketGCTarget>({Phase_Game});
    On<PacketGCDamageInfo>({Phase_Game});
    On<PacketGCCreateFly>({Phase_Game});
    On<PacketGCFlyTargeting>({Phase_Game});
    On<PacketGCAddFlyTargeting>({Phase_Game});
}
}
