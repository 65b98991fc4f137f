#include "data/ItemData.h"
#include "entities/GameEntity.h"
#include "model/GameData.h"

// The equipment of an entity. Most functions exist twice: one works at once, the asynchronous one while models load.
namespace GameMain
{
static constexpr float StopBlend = 0.15f, RefreshBlend = 0.1f;
static const ItemData* FindItem(uint32_t item) { return ItemData::GetEntityByKeyKey_Id(int32_t(item)); }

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

static const ItemData* FindArmor(uint32_t item) { return item < 2 ? nullptr : FindItem(item); }
static uint32_t ShapeOf(uint32_t armor) { return FindArmor(armor) ? FindArmor(armor)->GetShapeId() : armor; }

void GameEntity::SetArmor(uint32_t item)
{
    SetPart(PART_MAIN, item);
    const ItemData* armor = FindArmor(item);
    SetShape(ShapeOf(item), armor ? armor->GetSpecularPower() : 0);
    if (armor)
        ShowRefineEffect(*armor);
    else
        ClearArmorRefineEffect();
}

Routine GameEntity::SetArmorAsync(uint32_t item)
{
    const ItemData* armor = FindArmor(item);
    co_await SetShapeAsync(ShapeOf(item), armor ? armor->GetSpecularPower() : 0);
    _actor->SetPart(PART_MAIN, item); // copies of the entity wear it, too
    if (armor = FindArmor(item); armor)
        ShowRefineEffect(*armor);
    else
        ClearArmorRefineEffect();
}

// ---- weapon, hair and accessory

// Bridal bouquets
bool GameEntity::IsChangeableWeapon(uint32_t item) const
{
    return !IsWearingDress() || (item >= 50201 && item <= 50204);
}
uint32_t GameEntity::ShownWeapon(uint32_t item) const { return IsChangeableWeapon(item) ? item : 0; }

void GameEntity::ShowWeaponRefineEffect(uint32_t item)
{
    ClearWeaponRefineEffect(); // a fishing rod has no effect to replace it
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
    if (ShownWeapon(item) != _actor->GetPart(PART_WEAPON) && SetWeapon(item)) RefreshState(NAME_WAIT, true);
}

Routine GameEntity::ChangeWeaponAsync(uint32_t item)
{
    if (ShownWeapon(item) != _actor->GetPart(PART_WEAPON))
        co_await SetWeaponAsync(item, [this] { RefreshState(NAME_WAIT, true); });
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
    RefreshState(NAME_WAIT, true);
}

Routine GameEntity::ChangeHairAsync(uint32_t hair)
{
    if (!IsPC() || hair == _parts[PART_HAIR]) co_return;
    co_await SetHairAsync(hair);
    RefreshState(NAME_WAIT, true);
}

// Packets have the item ID of an accessory minus 85000; 0 = none.
static constexpr uint32_t FirstAccessory = 85000;
static uint32_t AccessoryOf(uint32_t acce) { return acce ? acce + FirstAccessory : 0; }
static float ShineOf(uint32_t item) { return item > 86000 ? 1 : 0.65f; }

void GameEntity::PlaceAccessory()
{
    const Ref<ActorModel> model = _actor->GetModel(PART_ACCE);
    if (!model) return;
    model->SetScale(0.72f);
    model->SetPosition({-1.216f, 0, 0});
    model->SetRotation(FromAngles({-180, 0, -90}));
    StayHidden();
}

void GameEntity::SetAcce(uint32_t acce)
{
    if (!IsPC() || IsPoly()) return;
    const uint32_t item = AccessoryOf(acce);
    SetPart(PART_ACCE, item);
    if (FindItem(item) || !item) _actor->AttachAcce(FindItem(item), ShineOf(item));
    PlaceAccessory();
}

Routine GameEntity::SetAcceAsync(uint32_t acce)
{
    if (!IsPC() || IsPoly()) co_return;
    const uint32_t item = AccessoryOf(acce);
    SetPart(PART_ACCE, item);
    if (FindItem(item) || !item) co_await _actor->AttachAcceAsync(FindItem(item), ShineOf(item));
    PlaceAccessory();
}

void GameEntity::ChangeAcce(uint32_t acce) { SetAcce(acce); }
Routine GameEntity::ChangeAcceAsync(uint32_t acce) { return SetAcceAsync(acce); }

// ---- armour, which changes the body

// Changes only the skins, for an armour of the same shape. Returns false if the armour has no shape.
bool GameEntity::Redye(uint32_t item)
{
    const ItemData* armor = FindArmor(item);
    const VuriZaz::Shape* shape =
        armor && _actor->GetRaceData() ? _actor->GetRaceData()->FindShape(armor->GetShapeId()) : nullptr;
    if (!shape) return false;
    for (const VuriZaz::Skin& skin : shape->Skins)
        _actor->SetMaterialData(skin.Part, skin.SrcFileName, skin.DstFileName, armor->GetSpecularPower(), false);
    ShowRefineEffect(*armor);
    return true;
}

bool GameEntity::ChangeArmor(uint32_t item)
{
    if (ShapeOf(item) == _shape)
    {
        if (_raceType != TYPE_PC) return false;
        if (item == _parts[PART_MAIN])
        {
            if (item == 0)
            {
                ClearArmorRefineEffect();
                return false;
            }
            if (Redye(item)) return true;
        }
    }
    const Worn worn = TakeOff();
    if (!SetRace(_race)) return false;
    SetArmor(item);
    SetHair(worn.Hair);
    SetWeapon(worn.Weapon);
    SetAcce(worn.Acce);
    PutOn(worn);
    return true;
}

Routine GameEntity::ChangeArmorAsync(uint32_t item)
{
    if (ShapeOf(item) == _shape) co_return;
    const Worn worn = TakeOff();
    if (!SetRace(_race))
    {
        Log::Error("ChangeArmor - SetRace VID[{0}] Race[{1}] ERROR", _vid, _race);
        co_return;
    }
    co_await SetArmorAsync(item);
    co_await SetHairAsync(worn.Hair);
    co_await SetWeaponAsync(worn.Weapon, {});
    co_await SetAcceAsync(worn.Acce);
    PutOn(worn);
}

GameEntity::Worn GameEntity::TakeOff()
{
    const uint32_t acce = _parts[PART_ACCE];
    const Worn worn{_parts[PART_HAIR], _parts[PART_WEAPON], acce ? acce - FirstAccessory : 0, _actor->GetRotation(),
                    GetAdvancingRotation()};
    if (IsMoving()) EndMoving(StopBlend);
    ClearAffects();
    return worn;
}

void GameEntity::PutOn(const Worn& worn)
{
    SetRotation(worn.Rotation);
    SetAdvancingRotation(worn.AdvancingRotation);
    AttachHorseSaddle();
    RefreshState(NAME_WAIT, true);
    if (IsDead()) _actor->AppearDead();
    SetAffectFlagContainer(AffectFlagContainer(_affectFlagContainer));
    _actor->OnChangeShape();
}

// ---- stance, size and outline

static EnumAnimationMode ModeOf(EnumWeaponSubTypes weapon, bool rides)
{
    switch (weapon)
    {
    case WEAPON_SWORD: return rides ? MODE_HORSE_ONEHAND_SWORD : MODE_ONEHAND_SWORD;
    case WEAPON_DAGGER: return rides ? MODE_HORSE_DUALHAND_SWORD : MODE_DUALHAND_SWORD;
    case WEAPON_BOW: return rides ? MODE_HORSE_BOW : MODE_BOW;
    case WEAPON_TWO_HANDED: return rides ? MODE_HORSE_TWOHAND_SWORD : MODE_TWOHAND_SWORD;
    case WEAPON_BELL: return rides ? MODE_HORSE_BELL : MODE_BELL;
    case WEAPON_FAN: return rides ? MODE_HORSE_FAN : MODE_FAN;
    case WEAPON_CLAW: return rides ? MODE_HORSE_CLAW : MODE_CLAW;
    default: return rides ? MODE_HORSE : MODE_GENERAL;
    }
}

EnumAnimationMode GameEntity::GetStance() const
{
    const bool rides = IsMountingHorse();
    const ItemData* weapon = _actor->GetPartItemData(PART_WEAPON);
    if (IsPoly()) return MODE_GENERAL;
    if (IsWearingDress()) return MODE_WEDDING_DRESS;
    if (!weapon || IsHoldingPickAxe()) return ModeOf(WEAPON_NONE, rides);
    if (weapon->GetType() == ITEM_TYPE_ROD) return rides ? MODE_HORSE : MODE_FISHING;
    return ModeOf(weapon->GetWeaponType(), rides);
}

void GameEntity::RefreshState(EnumAnimationName motion, bool isLoop)
{
    _actor->SetMotionMode(GetStance());
    if (_effectReach) SetGreatReach(true); // to match the new blade
    if (isLoop)
        _actor->InterceptLoopMotion(motion, RefreshBlend);
    else
        _actor->InterceptOnceMotion(motion, RefreshBlend, 0, 1);

    glm::vec3 low(0), high(0);
    if (const Ref<ActorModel> body = _actor->GetModel(PART_MAIN))
        for (const Ref<MeshView>& view : body->GetRenderers())
        {
            if (!view->Enabled()) continue;
            if (_isSoul) view->CastsShadow = false;
            if (!view->Mesh) continue;
            for (const MeshVertex& vertex : view->Mesh->Vertices())
            {
                low = glm::min(low, vertex.position);
                high = glm::max(high, vertex.position);
            }
        }
    _actor->RefreshActor();
    _actor->SetBounds({(low + high) * 0.5f, (high - low) * 0.5f});
    _actor->UpdateBlobShadow();
    StayHidden();
}
}
