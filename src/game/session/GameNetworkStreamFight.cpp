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

template<> void GameNetworkStream::Recv(const PacketGCStun& packet) // sent when no health is left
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
    if (entity) entity->Die();
}

// ---- player against player

static void HidePvpMark(uint32_t vid)
{
    if (const auto entity = FindEntity(vid)) entity->DetachEffect(EFFECT_PVP);
}

static void ChangePvp(uint32_t challenger, uint32_t other, EnumPVPMode mode)
{
    GamePlayer& player = GamePlayer::Instance();
    const bool isAsked = player.IsMainCharacterIndex(other), isAsking = player.IsMainCharacterIndex(challenger);
    if (mode == PVP_MODE_FIGHT)
        CharacterManager::Instance().InsertPVPKey(challenger, other);
    else
        CharacterManager::Instance().RemovePVPKey(challenger, other);
    switch (mode)
    {
    case PVP_MODE_NONE:
    case PVP_MODE_FIGHT:
        player.ForgetEntity(challenger);
        player.ForgetEntity(other);
        if (!isAsked) return;
        if (mode == PVP_MODE_FIGHT)
            player.RememberChallengeEntity(challenger); // not for PVP_MODE_NONE: that challenge is over
        break;
    case PVP_MODE_AGREE:
        if (isAsking) player.RememberCantFightEntity(other);
        if (!isAsked) return;
        player.RememberChallengeEntity(challenger);
        if (const auto entity = FindEntity(challenger)) entity->AttachEffect(EFFECT_PVP);
        return;
    default: // PVP_MODE_REVENGE
        if (isAsked) player.RememberRevengeEntity(challenger);
        if (isAsking) player.RememberCantFightEntity(other);
    }
    HidePvpMark(challenger);
    HidePvpMark(other);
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
    main->SetDuelMode(DUEL_CANNOTATTACK);
    TargetEvents::Instance().CloseTargetBoard();
    CharacterManager::Instance().RefreshAllPCTextTail();
}

// ---- the target

template<> void GameNetworkStream::Recv(const PacketGCTarget& packet)
{
    const auto& screens = TargetEvents::Instance();
    const auto main = CharacterManager::Instance().GetMainEntity(), target = FindEntity(packet.VID);
    if (!main || !target) return screens.CloseTargetBoard();
    const GamePlayer& player = GamePlayer::Instance();
    // The player has selected another target since.
    const bool isLate = player.IsTarget() && !player.IsSameTargetVID(packet.VID);
    if (target->IsDead() || isLate) return;
    _targetEntity = target;
    if (target->IsPC() || target->IsBuilding())
        screens.CloseTargetBoardIfDifferent(packet.VID);
    else if (main->CanViewTargetHP(*target))
        screens.SetHPTargetBoard(packet.VID, packet.HpPercent);
    else
        screens.CloseTargetBoard();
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

// Aims the shooter at a position, and returns true, unless the packet names a target that exists. Packets have
// positions in hundredths.
static bool AimsAtPlace(const PacketGCFlyTargeting& packet, const IGameEntity& shooter)
{
    if (packet.TargetVID && FindEntity(packet.TargetVID)) return false;
    constexpr float Breast = 0.6f;
    const MapManager& maps = MapManager::Instance();
    const glm::vec2 place = maps.GlobalToLocalPosition(glm::vec2(packet.X, packet.Y) / 100.0f);
    if (const auto actor = shooter.GetActor())
        actor->SetFlyTarget(FlyTarget({place.x, maps.GetHeight(place.x, place.y) + Breast, place.y}));
    return true;
}

template<> void GameNetworkStream::Recv(const PacketGCFlyTargeting& packet)
{
    const auto shooter = FindEntity(packet.ShooterVID);
    if (shooter && !AimsAtPlace(packet, *shooter)) shooter->SetFlyTargetInstance(*FindEntity(packet.TargetVID));
}

template<> void GameNetworkStream::Recv(const PacketGCAddFlyTargeting& packet)
{
    const auto shooter = FindEntity(packet.ShooterVID);
    if (!shooter || AimsAtPlace(packet, *shooter)) return;
    if (const auto target = FindEntity(packet.TargetVID)->GetActor()) shooter->AddFlyTarget(*target);
}

void GameNetworkStream::HandleFight()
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
