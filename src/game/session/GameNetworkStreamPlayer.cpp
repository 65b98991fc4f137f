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
// Lets the screens update what depends on this point.
void RefreshScreens(EnumPointTypes type)
{
    const auto& events = CharacterEvents::Instance();
    switch (type)
    {
    case POINT_LEVEL: return events.RefreshLevel();
    case POINT_HP:
    case POINT_MAX_HP:
    case POINT_HP_RECOVERY: return events.RefreshHp();
    case POINT_SP:
    case POINT_MAX_SP:
    case POINT_SP_RECOVERY: return events.RefreshSp();
    case POINT_STAMINA: return events.RefreshStamina();
    // The skill window follows EventSetSkill instead.
    case POINT_SUB_SKILL:
    case POINT_SKILL:
    case POINT_HORSE_SKILL: return;
    // The stamina event also stands for the energy, which no screen shows yet.
    case POINT_ENERGY: events.OnUpdateStatus(); return events.RefreshStamina();
    default: return events.OnUpdateStatus();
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
    RefreshScreens(type);
    constexpr uint32_t GoldItemId = 0, NoSocket = 0;
    if (type == POINT_GOLD && value >= 1 && value > gold)
        RewardEvents::Instance().OnServerInfo_ReceivedItem(GoldItemId, uint32_t(value - gold), NoSocket);
}

// Returns false if the point belongs to another character.
bool ApplyPointChange(const PacketGCPointChange& packet)
{
    CharacterManager& characters = CharacterManager::Instance();
    characters.ShowPointEffect(packet.Type, packet.VID);
    const auto main = characters.GetMainEntity(), character = characters.GetEntity(packet.VID);
    if (character && character != main && packet.Type == POINT_LEVEL)
    {
        character->SetLevel(packet.Value);
        character->UpdateTextTailLevel(packet.Value);
    }
    // Not the VID of `main`: while the player is dead, that is the soul, but the points are still those of the body.
    if (!main || packet.VID != GameNetworkStream::Instance().GetMainActorVID()) return false;
    if (packet.IsBaseStat)
        ChangeBaseStat(packet.Type, packet.Value);
    else
        ChangePoint(packet.Type, packet.Value);
    return true;
}
}

template<> void GameNetworkStream::Recv(const PacketGCPointChange& packet)
{
    const bool isInWorld = _phase != Phase_Select; // during character selection only the screens are notified
    if (isInWorld && !ApplyPointChange(packet)) return;
    CharacterEvents::Instance().OnPointChange(packet.VID, packet.Type, packet.Value, packet.Amount);
}

template<> void GameNetworkStream::Recv(const PacketGCPoints& packet)
{
    for (int32_t type = 0; type < POINT_MAX_NUM; ++type)
        GamePlayer::Instance().SetStatus(type, packet.Points[size_t(type)]);
    CharacterEvents::Instance().RefreshStatus();
    CharacterEvents::Instance().OnUpdateStatus();
}

// Two skill slots are shared by four skills each. They show the highest one that the character has learned.
template<> void GameNetworkStream::Recv(const PacketGCSkillLevelNew& packet)
{
    constexpr int32_t FirstSharedSlot = 7, SecondSharedSlot = 8;
    GamePlayer& player = GamePlayer::Instance();
    player.SetSkill(FirstSharedSlot, 0);
    player.SetSkill(SecondSharedSlot, 0);
    for (int32_t index = 0; index < SKILL_MAX_NUM; ++index)
    {
        const PlayerSkill& skill = packet.Skills[size_t(index)];
        if (skill.Level != 0 && index >= 112 && index <= 115) player.SetSkill(FirstSharedSlot, index);
        if (skill.Level != 0 && index >= 116 && index <= 119) player.SetSkill(SecondSharedSlot, index);
        player.SetSkillLevel(index, skill.MasterType, skill.Level);
    }
}

template<> void GameNetworkStream::Recv(const PacketGCChangeSkillGroup& packet)
{
    _mainActorSkillGroup = packet.SkillGroup;
    GamePlayer::Instance().ClearSkillData(/*isAll=*/false);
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

template<> void GameNetworkStream::Recv(const PacketGCPetInfo& packet)
{
    if (packet.Vnum == 0)
    {
        CharacterEvents::Instance().OnRemovePet(); // first, so that screens can still read the pet
        return GamePlayer::Instance().RemovePet(packet.VID);
    }
    GamePlayer::Instance().AddPet({packet.VID, packet.Vnum, packet.Name, EPetOption(packet.Options)});
    CharacterEvents::Instance().OnAddPet();
}

// ---- fishing

namespace
{
void ShowCatch(uint32_t itemId) // 0 = unknown
{
    const auto& events = FishingEvents::Instance();
    if (itemId == 0) return events.OnFishingNotifyUnknown();
    const MetaData::ItemData* item = ItemManager::Get(itemId);
    const auto main = CharacterManager::Instance().GetMainEntity();
    if (!item || !main) return;
    const bool isFish = item->Type == ITEM_TYPE_FISH;
    const std::string name = TR::LocalizeItem(item->GetLocaleName(), /*emptyIfNotFound=*/false);
    if (main->IsFishing())
        events.OnFishingNotify(isFish, name);
    else
        events.OnFishingSuccess(isFish, name);
}

// Also true while the line is being thrown: if the player runs on then, the server ends the fishing at once.
bool HasCastLine(const IGameEntity& entity)
{
    const Ref<IActor> actor = entity.GetActor();
    return entity.IsFishing() || (actor && actor->GetMotionName() == NAME_FISHING_THROW);
}
}

template<> void GameNetworkStream::Recv(const PacketGCFishing& packet)
{
    if (packet.Subheader == FISHING_SUBHEADER_GC_FISH) return ShowCatch(packet.Info);
    constexpr int32_t DegreesPerStep = 5;
    const auto entity = CharacterManager::Instance().GetEntity(packet.Info);
    if (!entity) return;
    switch (packet.Subheader)
    {
    case FISHING_SUBHEADER_GC_START:
        entity->StartFishing(float(packet.Direction * DegreesPerStep - 180)); // models face backwards
        if (packet.Info == _mainActorVID) FishingEvents::Instance().OnFishingStart();
        break;
    case FISHING_SUBHEADER_GC_STOP:
        if (HasCastLine(*entity)) entity->StopFishing();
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

// ---- others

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

void GameNetworkStream::RegisterPlayerHandlers()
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
