#include "data/ItemData.h"
#include "entities/GameEntity.h"
#include "model/GameData.h"

// The equipment of an entity. Most functions exist twice: one works at once, the asynchronous one while models load.
// The game uses the first; so far only tests call the others.
namespace GameMain
{
static const ItemData* FindItem(uint32_t itemId) { return ItemData::GetEntityByKeyKey_Id(int32_t(itemId)); }

// ---- race and body

bool GameEntity::SetRace(uint32_t race)
{
    _race = race;
    if (!_actor->SetRace(race)) return false;
    if (!FindRaceType(race, _raceType)) _raceType = TYPE_PC;
    if (IsShop() || IsBuilding()) _raceType = _actor->GetType();
    return true;
}

Routine GameEntity::SetRaceAsync(uint32_t race)
{
    _race = race;
    co_await _actor->SetRaceAsync(race);
    if (!FindRaceType(race, _raceType)) _raceType = TYPE_PC;
}

void GameEntity::SetShape(uint32_t shape, float specularPower)
{
    _shape = shape;
    if (IsPoly())
        _actor->SetShape(0, 0);
    else
        _actor->SetShape(shape, specularPower);
}

Routine GameEntity::SetShapeAsync(uint32_t shape, float specularPower)
{
    co_await _actor->SetShapeAsync(IsPoly() ? 0 : shape, IsPoly() ? 0 : specularPower);
    _shape = shape;
}

// `item` is an item ID; 0 and 1 mean a body without armour, with this shape.
static const ItemData* FindArmor(uint32_t item)
{
    constexpr uint32_t FirstItem = 2;
    return item < FirstItem ? nullptr : FindItem(item);
}
static uint32_t GetShapeOfArmor(uint32_t item)
{
    const ItemData* armor = FindArmor(item);
    return armor ? armor->GetShapeId() : item;
}

void GameEntity::UpdateArmorGlow(const ItemData* armor)
{
    if (armor)
        ShowRefineEffect(*armor);
    else
        ClearArmorRefineEffect();
}

void GameEntity::SetArmor(uint32_t item)
{
    SetPart(PART_MAIN, item);
    const ItemData* armor = FindArmor(item);
    SetShape(GetShapeOfArmor(item), armor ? armor->GetSpecularPower() : 0);
    UpdateArmorGlow(armor);
}

Routine GameEntity::SetArmorAsync(uint32_t item)
{
    const ItemData* armor = FindArmor(item);
    co_await SetShapeAsync(GetShapeOfArmor(item), armor ? armor->GetSpecularPower() : 0);
    // Unlike SetPart(), keeps the old armour in _parts. So ChangeArmor() with the same item builds the body again.
    _actor->SetPart(PART_MAIN, item);
    UpdateArmorGlow(FindArmor(item)); // again: the tables may have been unloaded meanwhile
}

// ---- weapon, hair and accessory

// With a wedding dress, an entity can only hold bouquets.
bool GameEntity::IsChangeableWeapon(uint32_t item) const
{
    constexpr uint32_t FirstBouquet = 50201, LastBouquet = 50204;
    return !IsWearingDress() || (item >= FirstBouquet && item <= LastBouquet);
}
uint32_t GameEntity::ShownWeapon(uint32_t item) const { return IsChangeableWeapon(item) ? item : 0; }

void GameEntity::ShowWeaponRefineEffect(uint32_t item)
{
    ClearWeaponRefineEffect(); // ShowRefineEffect() doesn't do that for a fishing rod
    if (const ItemData* weapon = FindItem(item)) ShowRefineEffect(*weapon);
}

bool GameEntity::SetWeapon(uint32_t item)
{
    if (IsPoly() || IsShapeAnimalWear()) return false;
    const uint32_t shown = ShownWeapon(item);
    _actor->AttachWeapon(shown, PART_MAIN, PART_WEAPON);
    SetPart(PART_WEAPON, shown);
    ShowWeaponRefineEffect(shown);
    return true;
}

Routine GameEntity::SetWeaponAsync(uint32_t item, std::function<void()> onSuccess)
{
    if (IsPoly() || IsShapeAnimalWear()) co_return;
    const uint32_t shown = ShownWeapon(item);
    co_await _actor->AttachWeaponAsync(shown, PART_MAIN, PART_WEAPON);
    SetPart(PART_WEAPON, shown);
    ShowWeaponRefineEffect(shown);
    if (onSuccess) onSuccess();
}

void GameEntity::ChangeWeapon(uint32_t item)
{
    if (ShownWeapon(item) != _actor->GetPart(PART_WEAPON) && SetWeapon(item)) RefreshState(NAME_WAIT, /*isLoop=*/true);
}

Routine GameEntity::ChangeWeaponAsync(uint32_t item)
{
    if (ShownWeapon(item) != _actor->GetPart(PART_WEAPON))
        co_await SetWeaponAsync(item, [this] { RefreshState(NAME_WAIT, /*isLoop=*/true); });
}

void GameEntity::SetPart(EnumPart part, uint32_t item)
{
    _parts[size_t(part)] = item;
    _actor->SetPart(part, item);
}

void GameEntity::SetHair(uint32_t hair)
{
    if (!IsPC()) return;
    SetPart(PART_HAIR, hair);
    _actor->SetHair(hair);
}

Routine GameEntity::SetHairAsync(uint32_t hair)
{
    if (!IsPC()) co_return;
    SetPart(PART_HAIR, hair);
    co_await _actor->SetHairAsync(hair);
}

void GameEntity::ChangeHair(uint32_t hair)
{
    if (!IsPC() || hair == _parts[PART_HAIR]) return;
    SetHair(hair);
    RefreshState(NAME_WAIT, /*isLoop=*/true);
}

Routine GameEntity::ChangeHairAsync(uint32_t hair)
{
    if (!IsPC() || hair == _parts[PART_HAIR]) co_return;
    co_await SetHairAsync(hair);
    RefreshState(NAME_WAIT, /*isLoop=*/true);
}

// The server sends the item ID of an accessory, such as wings, minus 85000; 0 = none.
static constexpr uint32_t AccessoryBase = 85000;
static uint32_t GetAccessoryItem(uint32_t acce) { return acce ? acce + AccessoryBase : 0; }
static float GetAccessorySpecular(uint32_t item)
{
    constexpr uint32_t LastMatte = 86000;
    return item > LastMatte ? 1 : 0.65f;
}

void GameEntity::PositionAccessory()
{
    const Ref<ActorModel> model = _actor->GetModel(PART_ACCE);
    if (!model) return;
    // Turns the model, which isn't made for this bone, onto the back.
    model->SetScale(0.72f);
    model->SetPosition({-1.216f, 0, 0});
    model->SetRotation(FromAngles({-180, 0, -90}));
    HideNewParts();
}

void GameEntity::SetAcce(uint32_t acce)
{
    if (!IsPC() || IsPoly()) return;
    const uint32_t item = GetAccessoryItem(acce);
    SetPart(PART_ACCE, item);
    const ItemData* data = FindItem(item);
    const bool isTakenOff = item == 0;
    if (data || isTakenOff) _actor->AttachAcce(data, GetAccessorySpecular(item));
    PositionAccessory();
}

Routine GameEntity::SetAcceAsync(uint32_t acce)
{
    if (!IsPC() || IsPoly()) co_return;
    const uint32_t item = GetAccessoryItem(acce);
    SetPart(PART_ACCE, item);
    const ItemData* data = FindItem(item);
    const bool isTakenOff = item == 0;
    if (data || isTakenOff) co_await _actor->AttachAcceAsync(data, GetAccessorySpecular(item));
    PositionAccessory();
}

void GameEntity::ChangeAcce(uint32_t acce) { SetAcce(acce); }
Routine GameEntity::ChangeAcceAsync(uint32_t acce) { return SetAcceAsync(acce); }

// ---- armour, which changes the body

// Keeps the body and sets only its skins again, for the armour that is worn already: the server repeats it with each
// update. Returns false if the race doesn't have its shape.
bool GameEntity::ChangeSkins(uint32_t item)
{
    const ItemData* armor = FindArmor(item);
    if (!armor || !_actor->GetRaceData()) return false;
    const VuriZaz::Shape* shape = _actor->GetRaceData()->FindShape(armor->GetShapeId());
    if (!shape) return false;
    for (const VuriZaz::Skin& skin : shape->Skins)
        _actor->SetMaterialData(skin.Part, skin.SrcFileName, skin.DstFileName, armor->GetSpecularPower(),
                                /*isWeapon=*/false);
    ShowRefineEffect(*armor);
    return true;
}

bool GameEntity::ChangeArmor(uint32_t item)
{
    if (GetShapeOfArmor(item) == _shape)
    {
        if (_raceType != TYPE_PC) return false;
        const bool isSameItem = item == _parts[PART_MAIN];
        if (isSameItem && item == 0)
        {
            ClearArmorRefineEffect();
            return false;
        }
        if (isSameItem && ChangeSkins(item)) return true;
    }
    const StateBeforeBodyChange before = BeginBodyChange();
    if (!SetRace(_race)) return false;
    SetArmor(item);
    SetHair(before.Hair);
    SetWeapon(before.Weapon);
    SetAcce(before.Acce);
    EndBodyChange(before);
    return true;
}

Routine GameEntity::ChangeArmorAsync(uint32_t item)
{
    if (GetShapeOfArmor(item) == _shape) co_return;
    const StateBeforeBodyChange before = BeginBodyChange();
    if (!SetRace(_race))
    {
        Log::Error("ChangeArmor - SetRace VID[{0}] Race[{1}] ERROR", _vid, _race);
        co_return;
    }
    co_await SetArmorAsync(item);
    co_await SetHairAsync(before.Hair);
    co_await SetWeaponAsync(before.Weapon, {});
    co_await SetAcceAsync(before.Acce);
    EndBodyChange(before);
}

GameEntity::StateBeforeBodyChange GameEntity::BeginBodyChange()
{
    const uint32_t accessory = _parts[PART_ACCE];
    const StateBeforeBodyChange before{.Hair = _parts[PART_HAIR],
                                       .Weapon = _parts[PART_WEAPON],
                                       .Acce = accessory ? accessory - AccessoryBase : 0,
                                       .Rotation = _actor->GetRotation(),
                                       .AdvancingRotation = GetAdvancingRotation()};
    if (IsMoving()) EndMoving(StopBlendTime);
    ClearAffects();
    return before;
}

void GameEntity::EndBodyChange(const StateBeforeBodyChange& before)
{
    SetRotation(before.Rotation);
    SetAdvancingRotation(before.AdvancingRotation);
    AttachHorseSaddle();
    RefreshState(NAME_WAIT, /*isLoop=*/true);
    if (IsDead()) _actor->AppearDead();
    // Restores the smoke of a star. ClearAffects() has cleared the flags of all others; the server sends them again.
    SetAffectFlagContainer(AffectFlagContainer(_affectFlagContainer));
    _actor->OnChangeShape();
}

// ---- motions and bounds

static EnumAnimationMode GetModeFor(EnumWeaponSubTypes weapon, bool isRiding)
{
    switch (weapon)
    {
    case WEAPON_SWORD: return isRiding ? MODE_HORSE_ONEHAND_SWORD : MODE_ONEHAND_SWORD;
    case WEAPON_DAGGER: return isRiding ? MODE_HORSE_DUALHAND_SWORD : MODE_DUALHAND_SWORD;
    case WEAPON_BOW: return isRiding ? MODE_HORSE_BOW : MODE_BOW;
    case WEAPON_TWO_HANDED: return isRiding ? MODE_HORSE_TWOHAND_SWORD : MODE_TWOHAND_SWORD;
    case WEAPON_BELL: return isRiding ? MODE_HORSE_BELL : MODE_BELL;
    case WEAPON_FAN: return isRiding ? MODE_HORSE_FAN : MODE_FAN;
    case WEAPON_CLAW: return isRiding ? MODE_HORSE_CLAW : MODE_CLAW;
    default: return isRiding ? MODE_HORSE : MODE_GENERAL;
    }
}

EnumAnimationMode GameEntity::ChooseMotionMode() const
{
    const bool isRiding = IsMountingHorse();
    const ItemData* weapon = _actor->GetPartItemData(PART_WEAPON);
    if (IsPoly()) return MODE_GENERAL;
    if (IsWearingDress()) return MODE_WEDDING_DRESS;
    if (!weapon || IsHoldingPickAxe()) return GetModeFor(WEAPON_NONE, isRiding);
    if (weapon->GetType() == ITEM_TYPE_ROD) return isRiding ? MODE_HORSE : MODE_FISHING;
    return GetModeFor(weapon->GetWeaponType(), isRiding);
}

// Returns the box around all visible meshes of a model and its origin.
static ActorBounds ComputeBounds(ActorModel& model)
{
    glm::vec3 low(0), high(0);
    for (const Ref<MeshView>& view : model.GetRenderers())
    {
        if (!view->Enabled() || !view->Mesh) continue;
        for (const MeshVertex& vertex : view->Mesh->Vertices())
        {
            low = glm::min(low, vertex.position);
            high = glm::max(high, vertex.position);
        }
    }
    return {(low + high) * 0.5f, (high - low) * 0.5f};
}

void GameEntity::RefreshState(EnumAnimationName motion, bool isLoop)
{
    _actor->SetMotionMode(ChooseMotionMode());
    if (_effectReach) SetExtendedReach(true); // to match the new blade
    if (isLoop)
        _actor->InterceptLoopMotion(motion, MotionBlendTime);
    else
        _actor->InterceptOnceMotion(motion, MotionBlendTime);

    ActorBounds bounds;
    if (const Ref<ActorModel> body = _actor->GetModel(PART_MAIN))
    {
        bounds = ComputeBounds(*body);
        if (_isSoul)
            for (const Ref<MeshView>& view : body->GetRenderers())
                if (view->Enabled()) view->CastsShadow = false;
    }
    _actor->RefreshActor();
    _actor->SetBounds(bounds);
    _actor->UpdateBlobShadow();
    HideNewParts();
}
}
