#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "actors/BowString.h"
#include "assets/Template.h"
#include "core/Log.h"
#include "drawing/Model.h"
#include "log/Crash.h"
#include <algorithm>

// The parts of an actor: body, weapons, hair and accessories.
namespace GameMain
{
namespace
{
constexpr const char* FallbackModel = "npc/blacksmith/blacksmith"; // for models that can't be loaded
constexpr const char* HeadBone = "Bip01 Head";
constexpr const char* AccessoryBone = "Bip01 Spine2"; // between the shoulders, for wings

std::string ToAddress(std::string_view path)
{
    std::string address(path);
    std::ranges::replace(address, '\\', '/');
    return address;
}

std::string WeaponAddress(const ItemData& item, EnumPart part)
{
    constexpr std::string_view Extension = ".model"; // addresses have none
    std::string address(part == PART_WEAPON_LEFT ? item.GetSubModelReference() : item.ModelReference);
    if (const size_t start = address.find(Extension); start != address.npos) address.erase(start, Extension.size());
    return address;
}

const ItemData* FindItem(uint32_t item) { return ItemData::GetEntityByKeyKey_Id(int32_t(item)); }
}

// Creates a model from a template or a model file, as a child of `parent`.
Ref<Object> Actor::CreateModel(const std::string& address, Ref<Object> parent)
{
    const auto keepLoaded = [&](AssetHandle handle) { _assetHandles.insert_or_assign(address, handle); };
    if (Assets::KindOf(address) == AssetReader<Template>::Kind)
        return Instantiate(Assets::LoadNow<Template>(address, keepLoaded), parent);
    const Asset<Model> model = Assets::LoadNow<Model>(address, keepLoaded);
    if (!model) return {};
    const Ref<Object> object = Object::Create(address.substr(address.find_last_of('/') + 1), parent);
    object->Add<ModelView>()->Show(model);
    return object;
}

// Makes a new model the one of its part. A new body also takes over what the old one wore.
void Actor::InstallModel(ActorModel& holder, Ref<Object> model)
{
    if (IsShop()) holder.SetIsShop();
    const std::optional<uint32_t> tintedRace = IsPC() ? std::nullopt : std::optional(_race); // players have no tint
    holder.SetModel(model, tintedRace, _tint);
    if (holder.GetPart() != PART_MAIN) return;
    _motionController = model->Add<ActorMotionController>();
    holder.SetMotionController(_motionController);
    for (const Ref<ActorModel>& part : _models)
        if (const std::string bone = part->GetBoneName(); !bone.empty()) AttachModel(PART_MAIN, bone, part->GetPart());
    if (const Ref<ActorModel> hair = GetModel(PART_HAIR); hair && hair->GetModel())
        SetModelSkeleton(PART_HAIR, PART_MAIN);
}

Ref<Object> Actor::RegisterModel(EnumPart part, const std::string& path)
{
    const Ref<ActorModel> holder = GetModel(part);
    if (!holder) return {};
    holder->Empty();
    if (path.empty()) return {};
    const std::string address = ToAddress(path);
    Ref<Object> model = CreateModel(address, holder->Host());
    if (!model)
    {
        Crash::Report(std::runtime_error("Instantiate " + address + " failed"));
        model = CreateModel(FallbackModel, holder->Host());
    }
    if (model) InstallModel(*holder, model);
    return model;
}

Routine Actor::RegisterModelAsync(EnumPart part, std::string path, std::function<void(Ref<Object>)> onSuccess)
{
    const Ref<ActorModel> holder = GetModel(part);
    if (!holder) co_return;
    holder->Empty();
    if (path.empty()) co_return;
    const uint32_t request = holder->NewRequest();
    const std::string address = ToAddress(path);
    if (Assets::KindOf(address) == AssetReader<Template>::Kind)
        co_await Assets::Load<Template>(address);
    else
        co_await Assets::Load<Model>(address);
    if (!holder || !holder->IsNewest(request)) co_return;
    const Ref<Object> model = CreateModel(address, holder->Host());
    if (!model) co_return; // unlike RegisterModel(), shows no FallbackModel
    InstallModel(*holder, model);
    if (onSuccess) onSuccess(model);
}

void Actor::AttachModel(EnumPart parentPart, std::string_view bone, EnumPart part)
{
    const Ref<ActorModel> holder = GetModel(part);
    const Ref<Object> boneObject = FindBoneTransform(parentPart, bone);
    if (holder && boneObject) holder->AttachModel(boneObject, std::string(bone));
}

void Actor::RestoreModel(EnumPart part)
{
    const Ref<ActorModel> holder = GetModel(part);
    if (!holder) return;
    holder->AttachModel({}, "");
    holder->Host()->SetParent(Host());
    holder->Host()->SetPosition(glm::vec3(0));
    holder->Host()->SetRotation({1, 0, 0, 0});
}

const ItemData* Actor::GetPartItemData(EnumPart part) const { return FindItem(_parts.at(size_t(part))); }

// ---- weapons

bool Actor::IsLeftHandWeapon(EnumWeaponSubTypes type) const // riders hold a fan in each hand
{
    return type == WEAPON_DAGGER || type == WEAPON_BOW || type == WEAPON_CLAW || (type == WEAPON_FAN && _horse);
}

std::string Actor::FindWeaponBone(const ItemData& item, EnumPart part) const // empty if the race can't hold it
{
    if (_race == MAIN_RACE_WOLFMAN_M && (item.GetType() == ITEM_TYPE_ROD || item.GetType() == ITEM_TYPE_PICK))
        return "equip_right"; // a bone for tools; other races hold them like weapons
    const std::string* bone = _raceData ? _raceData->GetAttachingBoneName(part) : nullptr;
    return bone ? *bone : "";
}

void Actor::AttachWeaponModel(const ItemData& item, EnumPart parentPart, EnumPart part, Ref<Object> weapon)
{
    if (!weapon) return;
    const bool holdsReversed =
        _race == MAIN_RACE_ASSASSIN_W && part == PART_WEAPON && item.GetWeaponType() == WEAPON_DAGGER;
    if (holdsReversed) weapon->SetLocalAngles({180, 180, 0});
    if (item.GetWeaponType() == WEAPON_BOW) weapon->Add<BowString>()->SetHolder(Host()->Get<Actor>());
    AttachModel(parentPart, FindWeaponBone(item, part), part);
    constexpr bool IsWeapon = true;
    SetMaterialData(part, "", "", item.GetSpecularPower(), IsWeapon);
    if (_isMain && IsWeaponTrace(item.GetWeaponType())) CreateWeaponTrace(weapon);
}

// Takes off the old weapon, and returns the hands that will hold the new one.
std::vector<EnumPart> Actor::PrepareWeaponChange(uint32_t itemId, EnumPart part)
{
    _parts[size_t(part)] = itemId;
    ++_weaponRequest;
    DestroyWeaponTrace();
    RegisterModel(PART_WEAPON, "");
    RegisterModel(PART_WEAPON_LEFT, "");
    const ItemData* item = FindItem(itemId);
    if (!item)
    {
        RefreshActor(); // for actors without an entity: GameEntity::RefreshState() calls it in any case
        return {};
    }
    std::vector<EnumPart> hands;
    if (IsRightHandWeapon(item->GetWeaponType())) hands.push_back(PART_WEAPON);
    if (IsLeftHandWeapon(item->GetWeaponType())) hands.push_back(PART_WEAPON_LEFT);
    std::erase_if(hands, [&](EnumPart hand) { return FindWeaponBone(*item, hand).empty(); });
    return hands;
}

void Actor::AttachWeapon(uint32_t itemId, EnumPart parentPart, EnumPart part)
{
    if (size_t(part) >= _parts.size()) return;
    for (const EnumPart hand : PrepareWeaponChange(itemId, part))
    {
        const ItemData& item = *FindItem(itemId);
        const Ref<Object> weapon = RegisterModel(hand, WeaponAddress(item, hand));
        AttachWeaponModel(item, parentPart, hand, weapon);
    }
}

Routine Actor::AttachWeaponAsync(uint32_t itemId, EnumPart parentPart, EnumPart part)
{
    if (size_t(part) >= _parts.size()) co_return;
    const std::vector<EnumPart> hands = PrepareWeaponChange(itemId, part);
    const uint32_t request = _weaponRequest;
    for (const EnumPart hand : hands)
    {
        const ItemData* item = FindItem(itemId); // the tables may have been unloaded meanwhile
        if (request != _weaponRequest || !item) co_return;
        co_await RegisterModelAsync(hand, WeaponAddress(*item, hand), [=, this](Ref<Object> weapon) {
            if (const ItemData* loadedItem = FindItem(itemId)) AttachWeaponModel(*loadedItem, parentPart, hand, weapon);
        });
    }
}

// ---- hair and accessory

// Makes the skins of the source part follow the bones of the destination part.
void Actor::SetModelSkeleton(EnumPart sourcePart, EnumPart destinationPart)
{
    const Ref<ActorModel> source = GetModel(sourcePart), destination = GetModel(destinationPart);
    if (!source || !destination) return;
    const auto skins = source->Host()->AllInChildren<SkinView>(true);
    const Ref<BoneAnimator> bones = destination->Host()->FindInChildren<BoneAnimator>(true);
    const bool isRigid = skins.empty() || !bones; // such as hair without bones
    if (isRigid) return AttachModel(destinationPart, HeadBone, sourcePart);
    for (const Ref<SkinView>& skin : skins)
        if (skin->Pose && skin->Pose->skin) skin->Pose = bones->AttachSkin(skin->Pose->skin);
}

void Actor::SetHair(uint32_t hairId)
{
    _hair = _parts[PART_HAIR] = hairId;
    const Hair* hair = _raceData ? _raceData->FindHair(hairId) : nullptr;
    if (!hair) return;
    if (!hair->ModelFileName.empty() && RegisterModel(PART_HAIR, hair->ModelFileName))
        SetModelSkeleton(PART_HAIR, PART_MAIN);
    for (const VuriZaz::Skin& skin : hair->Skins)
        SetMaterialData(PART_HAIR, skin.SrcFileName, skin.DstFileName, 0);
}

Routine Actor::SetHairAsync(uint32_t hairId)
{
    _hair = hairId;                         // _parts is up to the caller: see GameEntity::SetPart()
    const Asset<RaceData> race = _raceData; // keeps it alive while loading
    const Hair* hair = race ? race->FindHair(hairId) : nullptr;
    if (!hair) co_return;
    if (!hair->ModelFileName.empty())
        co_await RegisterModelAsync(PART_HAIR, hair->ModelFileName,
                                    [this](Ref<Object>) { SetModelSkeleton(PART_HAIR, PART_MAIN); });
    for (const VuriZaz::Skin& skin : hair->Skins)
        if (_hair == hairId) co_await SetMaterialDataAsync(PART_HAIR, skin.SrcFileName, skin.DstFileName, 0);
}

void Actor::AttachAcce(const ItemData* item, float specular)
{
    const Ref<Object> model = RegisterModel(PART_ACCE, item ? std::string(item->ModelReference) : "");
    if (!item) return RefreshActor(); // as in PrepareWeaponChange()
    if (model) AttachAccessoryModel(specular);
}

Routine Actor::AttachAcceAsync(const ItemData* item, float specular)
{
    if (!item) RefreshActor(); // as in PrepareWeaponChange()
    co_await RegisterModelAsync(PART_ACCE, item ? std::string(item->ModelReference) : "",
                                [this, specular](Ref<Object>) { AttachAccessoryModel(specular); });
}

void Actor::AttachAccessoryModel(float specular)
{
    AttachModel(PART_MAIN, AccessoryBone, PART_ACCE);
    if (specular > 0) SetMaterialData(PART_ACCE, "", "", specular);
}

// ---- spheres and effects of the race

void Actor::RefreshActor()
{
    if (!_raceData) return Log::Error("Actor.Refresh - _raceData = NULL (Race: {})", _race);
    CreateCollisionSpheres();
    if (_hasRaceEffects) return;
    _hasRaceEffects = true;
    for (const AttachingData& data : _raceData->AttachingData)
        if (data.Type == ATTACHING_DATA_TYPE_EFFECT)
            AttachEffect(PART_MAIN, data.IsAttaching ? data.AttachingBoneName : "", data.EffectData.FileName,
                         data.EffectData.Position);
}
}
