#include "actors/IActor.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/CharacterEvents.h"
#include "model/events/FishingEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/RewardEvents.h"
#include "net/packets/GCCombat.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Numbers.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
namespace
{
void TellPoint(EnumPointTypes type)
{
    const auto& screens = CharacterEvents::Instance();
    switch (type)
    {
    case POINT_LEVEL: return screens.RefreshLevel();
    case POINT_HP:
    case POINT_MAX_HP:
    case POINT_HP_RECOVERY: return screens.RefreshHp();
    case POINT_SP:
    case POINT_MAX_SP:
    case POINT_SP_RECOVERY: return screens.RefreshSp();
    case POINT_STAMINA: return screens.RefreshStamina();
    case POINT_SUB_SKILL:
    case POINT_SKILL:
    case POINT_HORSE_SKILL: return;
    case POINT_ENERGY: screens.OnUpdateStatus(); return screens.RefreshStamina();
    default: return screens.OnUpdateStatus();
    }
}

// Sets a stat's base value, without the bonuses of equipment and affects.
void ChangeBaseStat(EnumPointTypes type, int32_t value)
{
    if (type >= POINT_ST && type <= POINT_IQ)
        GamePlayer::Instance().SetStatus(POINT_REAL_ST + (type - POINT_ST), value);
    CharacterEvents::Instance().OnUpdateStatus();
}

void ChangePoint(EnumPointTypes type, int32_t value)
{
    GamePlayer& player = GamePlayer::Instance();
    const int64_t gold = player.GetGoldAmount();
    player.SetStatus(type, value);
    if (type == POINT_ENERGY && value == 0) player.SetStatus(POINT_ENERGY_END_TIME, 0);
    TellPoint(type);
    if (type == POINT_GOLD && value >= 1 && value > gold)
        RewardEvents::Instance().OnServerInfo_ReceivedItem(0u, uint32_t(value - gold), 0u);
}
}

template<> void GameNetworkStream::Recv(const PacketGCPointChange& packet)
{
    if (_phase != Phase_Select)
    {
        const CharacterManager& characters = CharacterManager::Instance();
        CharacterManager::Instance().ShowPointEffect(packet.Type, packet.VID);
        const auto main = characters.GetMainEntity();
        if (!main || packet.VID != main->GetVID())
        {
            const auto other = characters.GetEntity(packet.VID);
            if (!other || packet.Type != POINT_LEVEL) return;
            other->SetLevel(packet.Value);
            return other->UpdateTextTailLevel(packet.Value);
        }
        if (packet.IsBaseStat)
            ChangeBaseStat(packet.Type, packet.Value);
        else
            ChangePoint(packet.Type, packet.Value);
    }
    CharacterEvents::Instance().OnPointChange(packet.VID, packet.Type, packet.Value, packet.Amount);
}

template<> void GameNetworkStream::Recv(const PacketGCPoints& packet)
{
    for (int32_t type = 0; type < POINT_MAX_NUM; ++type)
        GamePlayer::Instance().SetStatus(type, packet.Points[size_t(type)]);
    CharacterEvents::Instance().RefreshStatus();
    CharacterEvents::Instance().OnUpdateStatus();
}

// Slot 7 shows the highest learned skill of 112 to 115, slot 8 that of 116 to 119.
template<> void GameNetworkStream::Recv(const PacketGCSkillLevelNew& packet)
{
    GamePlayer& player = GamePlayer::Instance();
    player.SetSkill(7, 0);
    player.SetSkill(8, 0);
    for (int32_t index = 0; index < SKILL_MAX_NUM; ++index)
    {
        const PlayerSkill& skill = packet.Skills[size_t(index)];
        if (skill.Level != 0 && index >= 112 && index <= 119) player.SetSkill(index <= 115 ? 7 : 8, index);
        player.SetSkillLevel(index, skill.MasterType, skill.Level);
    }
}

template<> void GameNetworkStream::Recv(const PacketGCChangeSkillGroup& packet)
{
    _mainActorSkillGroup = packet.SkillGroup;
    GamePlayer::Instance().ClearSkillData(false);
}

template<> void GameNetworkStream::Recv(const PacketGCAffectAdd& packet)
{
    const PacketAffectElement& affect = packet.Affect;
    if (affect.PointIdxApplyOn == POINT_ENERGY)
        GamePlayer::Instance().SetStatus(POINT_ENERGY_END_TIME, WrapAdd(affect.Duration, Timer::GetServerTime()));
    PopupEvents::Instance().AddAffect(EnumAffect(affect.Type), EnumPointTypes(affect.PointIdxApplyOn),
                                      affect.ApplyValue, affect.Duration);
}
template<> void GameNetworkStream::Recv(const PacketGCAffectRemove& packet)
{
    CharacterEvents::Instance().RemoveAffect(EnumAffect(packet.Type), packet.ApplyOn);
}

// The screens are told before the pet is removed, so that they can still read it.
template<> void GameNetworkStream::Recv(const PacketGCPetInfo& packet)
{
    if (packet.Vnum == 0)
    {
        CharacterEvents::Instance().OnRemovePet();
        return GamePlayer::Instance().RemovePet(packet.VID);
    }
    GamePlayer::Instance().AddPet({packet.VID, packet.Vnum, packet.Name, EPetOption(packet.Options)});
    CharacterEvents::Instance().OnAddPet();
}

namespace
{
void TellCatch(uint32_t itemId)
{
    const auto& screens = FishingEvents::Instance();
    if (itemId == 0) return screens.OnFishingNotifyUnknown();
    const MetaData::ItemData* row = ItemManager::Get(itemId);
    const auto main = CharacterManager::Instance().GetMainEntity();
    if (!row || !main) return;
    const bool isFish = row->Type == ITEM_TYPE_FISH;
    const std::string name = TR::LocalizeItem(row->GetLocaleName(), false);
    if (main->IsFishing())
        screens.OnFishingNotify(isFish, name);
    else
        screens.OnFishingSuccess(isFish, name);
}

// True also during the throw: if the player throws the line and runs on, the server ends the fishing at once.
bool HasLineOut(const IGameEntity& entity)
{
    const Ref<IActor> actor = entity.GetActor();
    return entity.IsFishing() || (actor && actor->GetMotionName() == NAME_FISHING_THROW);
}
}

template<> void GameNetworkStream::Recv(const PacketGCFishing& packet)
{
    if (packet.Subheader == FISHING_SUBHEADER_GC_FISH) return TellCatch(packet.Info);
    const auto entity = CharacterManager::Instance().GetEntity(packet.Info);
    if (!entity) return;
    switch (packet.Subheader)
    {
    case FISHING_SUBHEADER_GC_START:
        entity->StartFishing(float(packet.Direction * 5 - 180));
        if (packet.Info == _mainActorVID) FishingEvents::Instance().OnFishingStart();
        break;
    case FISHING_SUBHEADER_GC_STOP:
        if (HasLineOut(*entity)) entity->StopFishing();
        break;
    case FISHING_SUBHEADER_GC_REACT:
        if (!entity->IsFishing()) break;
        entity->SetFishEmoticon();
        entity->ReactFishing();
        break;
    case FISHING_SUBHEADER_GC_SUCCESS: entity->CatchSuccess(); break;
    case FISHING_SUBHEADER_GC_FAIL:
        entity->CatchFail();
        if (entity == CharacterManager::Instance().GetMainEntity()) FishingEvents::Instance().OnFishingFailure();
        break;
    default: break;
    }
}

template<> void GameNetworkStream::Recv(const PacketGCTime& packet) { Timer::SetServerTime(packet.Time); }

template<> void GameNetworkStream::Recv(const PacketGCWalkMode& packet)
{
    const auto entity = CharacterManager::Instance().GetEntity(packet.VID);
    if (!entity) return;
    if (packet.Mode != 0)
        entity->SetWalkMode();
    else
        entity->SetRunMode();
}

template<> void GameNetworkStream::Recv(const PacketGCLoverInfo& packet)
{
    CharacterEvents::Instance().OnLoverInfo(packet.Name, packet.LovePoint);
}
template<> void GameNetworkStream::Recv(const PacketGCLovePointUpdate& packet)
{
    CharacterEvents::Instance().OnLovePointUpdate(packet.LovePoint);
}

void GameNetworkStream::HandlePlayer()
{
    On<PacketGCPointChange>({Phase_Select, Phase_Game});
    On<PacketGCPoints>({Phase_Game});
    On<PacketGCSkillLevelNew>({Phase_Game});
    On<PacketGCChangeSkillGroup>({Phase_Game});
    On<PacketGCAffectAdd>({Phase_Game});
    On<PacketGCAffectRemove>({Phase_Game});
    On<PacketGCPetInfo>({Phase_Game});
    On<PacketGCFishing>({Phase_Game});
    On<PacketGCTime>({Phase_Game});
    On<PacketGCWalkMode>({Phase_Game});
    On<PacketGCLoverInfo>({Phase_Game});
    On<PacketGCLovePointUpdate>({Phase_Game});
}
}
