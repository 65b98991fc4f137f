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

// Taps: what they select, and the action that the player then carries out or reserves.
namespace GameMain
{
void GamePlayer::SetTouchState(EnumTouchState state, bool isAuto)
{
    const auto actor = GetMainActor();
    if (!actor || _isProcessingEmotion || actor->IsSleep()) return;
    _isSmtMov = state == TS_DOUBLE_CLICK;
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
    case MBF_CAMERA: break;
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

// Returns whether a pending skill stays reserved. A tap on its target changes nothing; during a dash, a tap on another
// character becomes its target.
bool GamePlayer::KeepsReservedSkill(const IGameEntity& mainEntity, uint32_t vid)
{
    if (GetReservedMode() != TM_USE_SKILL) return false;
    if (IsSameTargetVID(vid)) return true;
    if (!mainEntity.IsAffect(AFFECT_DASH)) return false;
    _reserved.VID = vid;
    return true;
}

// Returns whether a tap on `other` ends the fight. Taps on the player's own character or a dead monster don't: they
// have missed the enemy.
static bool LeavesFightFor(const IGameEntity& mainEntity, const IGameEntity& other)
{
    return !mainEntity.IsAttackable(other) && other.GetVID() != mainEntity.GetVID() &&
           (other.IsPC() || !other.IsDead());
}

void GamePlayer::OnClickActor(IGameEntity& mainEntity, uint32_t vid)
{
    if (KeepsReservedSkill(mainEntity, vid)) return;
    ClearReservedAction();
    const auto entity = FindActor(vid);
    if (!entity) return;
    if (entity->IsPC() || entity->IsBuilding()) TargetEvents::Instance().SetPCTargetBoard(vid, entity->GetName());
    ReserveClickActor(vid);
    const bool isAttackable = mainEntity.IsAttackable(*entity), isMate = entity->IsPC() && vid != _mainCharacterIndex;
    if (IsTarget() && (isAttackable || isMate))
        SetTarget(vid, true); // otherwise the next skill would use the old target
    if (LeavesFightFor(mainEntity, *entity))
        ClearAutoAttackTargetActorID(); // otherwise the fight would go on and restore the old target
    if (isAttackable && CanAttack()) SetAutoAttackTargetActorID(vid);
}

void GamePlayer::OnDoubleClickActor(IGameEntity& mainEntity, uint32_t vid, bool isAuto)
{
    if (KeepsReservedSkill(mainEntity, vid)) return;
    SetTarget(vid, true); // not the picked character: auto-hunt also calls this
    const auto entity = FindActor(vid);
    if (!entity) return;
    const bool isAttackable = mainEntity.IsAttackable(*entity);
    const bool isVisit = entity->IsPC() && !isAttackable; // the other player may have a shop
    if (LeavesFightFor(mainEntity, *entity)) ClearAutoAttackTargetActorID();
    if (isVisit || !mainEntity.IsClickableDistanceDestEntity(*entity)) return ReserveClickActor(vid);
    if (entity->IsNPC())
    {
        if (!IsInteractionCooldown()) SendClickActorPacket(mainEntity, *entity);
        ClearReservedAction();
    }
    if (isAttackable && mainEntity.IsBowMode() && !CanShot(mainEntity, *entity)) return;
    if (isAuto)
    {
        if (!CanAttack()) return;
        if (isAttackable) SetAutoAttackTargetActorID(vid);
    }
    if (isAttackable && !entity->IsStone())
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
    const auto place = GameItem::Instance().GetGroundItemPosition(itemVid);
    if (place && mainEntity.IsAttacking() && mainEntity.IsClickableDistanceDestPixelPosition(*place))
        return SendClickItemPacket(itemVid); // keep fighting
    ClearReservedAction();
    if (!place) return;
    if (!mainEntity.IsClickableDistanceDestPixelPosition(*place)) return ReserveClickItem(itemVid);
    mainEntity.Stop();
    SendClickItemPacket(itemVid);
}

namespace
{
constexpr float MovableGroundDistance = 0.4f; // units; nearer places are ignored
}

void GamePlayer::OnPressGround(IGameEntity& mainEntity, glm::vec3 position)
{
    ClearReservedAction();
    ClearAutoAttackTargetActorID();
    if (CancelFishing() || mainEntity.GetDistanceFromDestPixelPosition(position) < MovableGroundDistance) return;
    if (!mainEntity.MoveToDestPixelPositionDirection(position)) ReserveClickGround();
}

void GamePlayer::OnClickGround(IGameEntity& mainEntity, glm::vec3 position)
{
    if (mainEntity.GetDistanceFromDestPixelPosition(position) >= MovableGroundDistance)
        mainEntity.MoveToDestPixelPositionDirection(position);
}

bool GamePlayer::MayClick()
{
    const double now = ElapsedTimer::GetTime();
    if (now < _clickActorNextTCPTime) return false;
    _clickActorNextTCPTime = now + 1;
    return true;
}

void GamePlayer::SendClickActorPacket(const IGameEntity& mainEntity, const IGameEntity& entity)
{
    if (mainEntity.IsHoldingPickAxe() && mainEntity.IsMountingHorse() && entity.IsResource())
        QuickBarEvents::Instance().OnCannotMining();
    else if (MayClick())
        GameRequests::Instance().SendOnClickPacket(entity.GetVID());
}

void GamePlayer::SendClickShopPacket(const IGameEntity& shop)
{
    if (!MayClick()) return;
    const std::string& name = shop.GetName(); // "owner@shop"
    const size_t end = name.find('@');
    if (end != std::string::npos && std::string_view(name).substr(0, end) == _name)
        GameRequests::Instance().SendOfflineShopClickOwner();
    else
        GameRequests::Instance().SendOfflineShopClick(shop.GetVID());
}

void GamePlayer::SendClickItemPacket(uint32_t itemVid)
{
    const GameItem& items = GameItem::Instance();
    const auto ownership = items.GetOwnership(itemVid);
    if (!ownership) return;
    const std::string owner = Trim(*ownership);
    if (owner.empty() || owner[0] == '\0' || owner == _name)
        return void(GameRequests::Instance().SendItemPickUpPacket(itemVid));

    const auto* row = ItemManager::Get(items.GetVirtualNumberOfGroundItem(itemVid));
    if (!row) return Log::Error("PythonPlayer.SendClickItemPacket(itemId={}) : Non-exist item.", itemVid);
    if (IsPartyMemberByName(owner) && !row->IsAntiFlag(ANTI_GIVE) && !row->IsAntiFlag(ANTI_DROP))
        GameRequests::Instance().SendItemPickUpPacket(itemVid);
    else
        PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("OnCannotPickItem"));
}
}
