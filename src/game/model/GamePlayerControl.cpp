#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/GamePlayerEventHandler.h"
#include "model/ItemManager.h"
#include "model/events/PopupEvents.h"
#include "model/events/QuickBarEvents.h"
#include "model/events/TargetEvents.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "ui/Input.h"

// Taps and clicks in the game world. A single tap selects, a double tap acts: at once if the target is in reach,
// otherwise the action is reserved, see GamePlayerReserved.cpp.
namespace GameMain
{
void GamePlayer::SetTouchState(EnumTouchState state, bool isAuto)
{
    const auto actor = GetMainActor();
    if (!actor || _isProcessingEmotion || actor->IsSleep()) return;
    _isSmtMov = state == TS_DOUBLE_CLICK; // a single tap only selects
    if (_isSmtMov)
        OnDoubleClick(*actor, isAuto);
    else
        OnClick(*actor);
}

bool GamePlayer::SetMouseFunc(EnumMouseButtonType type, EnumMouseButtonFunction function)
{
    if (type >= MBT_NUM) return false;
    _mouseButtonFunctions[type] = function;
    return true;
}

bool GamePlayer::SetMouseState(EnumMouseButtonType type, EnumMouseButtonState state)
{
    if (type >= MBT_NUM) return false;
    const bool isPress = state == MBS_PRESS;
    // A press comes before the world picks anew. So it acts on what the last touch has selected, as a double tap does.
    const EnumTouchState touch = isPress ? TS_DOUBLE_CLICK : TS_CLICK;
    switch (_mouseButtonFunctions[type])
    {
    case MBF_SMART:
        if (Input::Held(Key::Control))
            Attack();
        else
            SetTouchState(touch, false);
        break;
    case MBF_AUTO: SetTouchState(touch, true); break;
    case MBF_ATTACK: Attack(); break;
    case MBF_MOVE:
        if (!CanMove()) break;
        if (isPress)
            MoveToMouseScreenDirection();
        else
            Stop();
        break;
    case MBF_SKILL:
        if (!isPress || Input::Held(Key::Control)) break;
        ChangeTargetToPickedInstance();
        UseCurrentSkill();
        break;
    case MBF_CAMERA: break; // the camera reads the buttons itself
    }
    return true;
}

void GamePlayer::OnClick(IGameEntity& mainEntity)
{
    const CharacterManager& characters = CharacterManager::Instance();
    if (const uint32_t vid = characters.GetPickedInstanceVID())
        OnClickActor(mainEntity, vid);
    else if (const uint32_t shop = characters.GetPickedShopVID(); shop && ViewRangeOfShops() > 0)
    {
        ClearReservedAction();
        ClearAutoAttackTargetActorID();
        if (FindShop(shop)) ReserveClickShop(shop);
    }
}

void GamePlayer::OnDoubleClick(IGameEntity& mainEntity, bool isAuto)
{
    const CharacterManager& characters = CharacterManager::Instance();
    const uint32_t vid = characters.GetPickedInstanceVID();
    if (vid && vid != _mainCharacterIndex)
        OnDoubleClickActor(mainEntity, vid, isAuto);
    else if (const uint32_t shop = characters.GetPickedShopVID())
        OnDoubleClickShop(mainEntity, shop, isAuto);
}

// Returns true if a skill is reserved and the tap doesn't cancel it. A tap on its target changes nothing; during a
// dash, the tapped character becomes its target.
bool GamePlayer::TryKeepReservedSkill(const IGameEntity& mainEntity, uint32_t vid)
{
    if (GetReservedMode() != TM_USE_SKILL) return false;
    if (IsSameTargetVID(vid)) return true;
    if (!mainEntity.IsAffect(AFFECT_DASH)) return false;
    _reserved.VID = vid;
    return true;
}

// Returns whether a tap on `entity` ends the fight. Taps on the player's own character or on a dead monster were meant
// for the enemy beside it.
static bool EndsFight(const IGameEntity& mainEntity, const IGameEntity& entity)
{
    const bool isSelf = entity.GetVID() == mainEntity.GetVID();
    const bool isDeadMonster = entity.IsDead() && !entity.IsPC();
    return !mainEntity.IsAttackable(entity) && !isSelf && !isDeadMonster;
}

void GamePlayer::OnClickActor(IGameEntity& mainEntity, uint32_t vid)
{
    if (TryKeepReservedSkill(mainEntity, vid)) return;
    ClearReservedAction();
    const auto entity = FindActor(vid);
    if (!entity) return;
    if (entity->IsPC() || entity->IsBuilding()) TargetEvents::Instance().SetPCTargetBoard(vid, entity->GetName());
    ReserveClickActor(vid);

    const bool isAttackable = mainEntity.IsAttackable(*entity);
    const bool isOtherPlayer = entity->IsPC() && vid != _mainCharacterIndex;
    if (IsTarget() && (isAttackable || isOtherPlayer))
        SetTarget(vid, true); // otherwise the next skill would use the old target
    if (EndsFight(mainEntity, *entity))
        ClearAutoAttackTargetActorID(); // otherwise the fight would go on and restore the old target
    // During a skill, too: otherwise the fight with another enemy would go on afterwards.
    if (isAttackable && (CanAttack() || mainEntity.IsUsingSkill())) SetAutoAttackTargetActorID(vid);
}

void GamePlayer::OnDoubleClickActor(IGameEntity& mainEntity, uint32_t vid, bool isAuto)
{
    if (TryKeepReservedSkill(mainEntity, vid)) return;
    SetTarget(vid, true); // not ChangeTargetToPickedInstance(): auto-hunt calls this without a tap
    const auto entity = FindActor(vid);
    if (!entity) return;
    if (EndsFight(mainEntity, *entity)) ClearAutoAttackTargetActorID();

    const bool isAttackable = mainEntity.IsAttackable(*entity);
    const bool isFriendlyPlayer =
        entity->IsPC() && !isAttackable; // may have a shop: ProcessReservedActor() sends the click
    if (isFriendlyPlayer || !mainEntity.IsClickableDistanceDestEntity(*entity)) return ReserveClickActor(vid);
    if (entity->IsNPC())
    {
        if (!IsInteractionCooldown()) SendClickActorPacket(mainEntity, *entity);
        ClearReservedAction();
    }

    if (isAttackable && mainEntity.IsBowMode() && !CanShot(mainEntity, *entity)) return;
    if (isAuto && !CanAttack()) return;
    if (isAuto && isAttackable) SetAutoAttackTargetActorID(vid);
    if (isAttackable && !entity->IsStone()) // a star in reach is hit by auto-attack, which the first tap has set
        mainEntity.AttackToDestEntityDirection(*entity, GamePlayerEventHandler::ForBow(*entity));
}

void GamePlayer::OnDoubleClickShop(IGameEntity& mainEntity, uint32_t vid, bool isAuto)
{
    if (ViewRangeOfShops() < 1) return;
    ChangeTargetToPickedInstance();
    ClearReservedAction();
    ClearAutoAttackTargetActorID();
    const auto shop = FindShop(vid);
    if (!shop) return;
    if (!mainEntity.IsClickableDistanceDestEntity(*shop))
        ReserveClickShop(vid);
    else if (isAuto && shop->IsShop())
        SendClickShopPacket(*shop);
}

bool GamePlayer::GetPickedItemId(uint32_t& id) { return GameItem::GetPickedItemId(id); }

void GamePlayer::OnDoubleClickItem(IGameEntity& mainEntity, uint32_t itemVid)
{
    if (!itemVid) return Log::Error("GamePlayer.OnPressItem - ALREADY PICKED ITEM");
    const auto position = GameItem::Instance().GetGroundItemPosition(itemVid);
    const bool isInReach = position && mainEntity.IsClickableDistanceDestPixelPosition(*position);
    if (isInReach && mainEntity.IsAttacking()) return SendClickItemPacket(itemVid); // the fight goes on
    ClearReservedAction();
    if (!position) return;
    if (!isInReach) return ReserveClickItem(itemVid);
    mainEntity.Stop();
    SendClickItemPacket(itemVid);
}

namespace
{
constexpr float MinGroundDistance = 0.4f; // units; taps nearer to the character are ignored
}

void GamePlayer::OnPressGround(IGameEntity& mainEntity, glm::vec3 position)
{
    ClearReservedAction();
    ClearAutoAttackTargetActorID();
    if (CancelFishing() || mainEntity.GetDistanceFromDestPixelPosition(position) < MinGroundDistance) return;
    if (!mainEntity.MoveToDestPixelPositionDirection(position)) ReserveClickGround();
}

void GamePlayer::OnClickGround(IGameEntity& mainEntity, glm::vec3 position)
{
    if (mainEntity.GetDistanceFromDestPixelPosition(position) >= MinGroundDistance)
        mainEntity.MoveToDestPixelPositionDirection(position);
}

bool GamePlayer::TryStartClickCooldown()
{
    constexpr double Cooldown = 1; // seconds
    const double now = ElapsedTimer::GetTime();
    if (now < _clickActorNextTCPTime) return false;
    _clickActorNextTCPTime = now + Cooldown;
    return true;
}

void GamePlayer::SendClickActorPacket(const IGameEntity& mainEntity, const IGameEntity& entity)
{
    if (mainEntity.IsHoldingPickAxe() && mainEntity.IsMountingHorse() && entity.IsResource())
        QuickBarEvents::Instance().OnCannotMining();
    else if (TryStartClickCooldown())
        GameRequests::Instance().SendOnClickPacket(entity.GetVID());
}

void GamePlayer::SendClickShopPacket(const IGameEntity& shop)
{
    if (!TryStartClickCooldown()) return;
    const std::string& name = shop.GetName(); // "owner@shop"
    const size_t ownerLength = name.find('@');
    const bool isOwnShop = ownerLength != name.npos && std::string_view(name).substr(0, ownerLength) == _name;
    if (isOwnShop)
        GameRequests::Instance().SendOfflineShopClickOwner();
    else
        GameRequests::Instance().SendOfflineShopClick(shop.GetVID());
}

void GamePlayer::SendClickItemPacket(uint32_t itemVid)
{
    const GameItem& items = GameItem::Instance();
    GameRequests& server = GameRequests::Instance();
    const auto ownership = items.GetOwnership(itemVid);
    if (!ownership) return;
    const std::string owner = Trim(*ownership);
    if (owner.empty() || owner == _name)
    {
        server.SendItemPickUpPacket(itemVid);
        return;
    }

    const auto* row = ItemManager::Get(items.GetVirtualNumberOfGroundItem(itemVid));
    if (!row) return Log::Error("PythonPlayer.SendClickItemPacket(itemId={}) : Non-exist item.", itemVid);
    if (IsPartyMemberByName(owner) && !row->IsAntiFlag(ANTI_GIVE) && !row->IsAntiFlag(ANTI_DROP))
        server.SendItemPickUpPacket(itemVid);
    else
        PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("OnCannotPickItem"));
}
}
