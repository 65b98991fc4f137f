#include "actors/Actor.h"
#include "actors/BlobShadow.h"
#include "actors/WeaponTrace.h"
#include "core/LayerExtensions.h"
#include "entities/CharacterManager.h"

// The current look of an actor: appearing, hidden or dissolving, with its shadow and the trails of its weapons.
namespace GameMain
{
void Actor::EachModel(auto visit)
{
    for (const Ref<ActorModel>& model : _models)
        visit(*model);
    if (_horse) _horse->EachModel(visit);
}

void Actor::SetSpawning(bool isSpawning)
{
    if (!_isSoul) EachModel([=](ActorModel& model) { model.SetSpawning(isSpawning); });
}

void Actor::SetDissolving(bool isDissolving)
{
    if (!_isSoul) EachModel([=](ActorModel& model) { model.SetDissolving(isDissolving); });
}

void Actor::SetHiding(bool isHiding)
{
    if (_isSoul) return;
    const Ref<IGameEntity> main =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : nullptr;
    const bool isSeen = _isMain || (main && main->MainCanSeeHiddenThing());
    EachModel([=](ActorModel& model) { model.SetHiding(isHiding, isSeen); });
    if (isHiding)
        HideAllAttachingEffect();
    else
        ShowAllAttachingEffect();
    if (_blobShadow) _blobShadow->SetHidden(isHiding);
}

void Actor::SetMaterialData(EnumPart part, const std::string& source, const std::string& destination, float specular,
                            bool isWeapon)
{
    const Ref<ActorModel> model = GetModel(part);
    if (model && !_isSoul) model->SetMaterialData(source, destination, specular, isWeapon);
}

Routine Actor::SetMaterialDataAsync(EnumPart part, std::string source, std::string destination, float specular,
                                    bool isWeapon)
{
    const Ref<ActorModel> model = GetModel(part);
    if (!source.empty()) co_await Assets::Load<Texture>(destination);
    if (model) model->SetMaterialData(source, destination, specular, isWeapon, true);
}

void Actor::SetLayerToModels(int32_t layer)
{
    for (const Ref<ActorModel>& model : _models)
        SetLayer(*model->Host(), layer, true);
}

void Actor::UpdateBlobShadow()
{
    if (_blobShadow) _blobShadow->OnUpdate(_bounds.Extents.y * 2, std::min(_bounds.Extents.x, _bounds.Extents.z) * 2);
}

void Actor::OnQualityChanged(int32_t level)
{
    BlobShadow::Quality = level;
    UpdateBlobShadow();
}

void Actor::HideBlobShadow(bool hide)
{
    if (_blobShadow) _blobShadow->Host()->SetActive(!hide);
}

// ---- trails of weapons

void Actor::CreateWeaponTrace(Ref<Object> weapon, EnumPart part)
{
    _weaponTraceComponents.push_back(weapon->Add<WeaponTraceComponent>());
    _weaponTraceComponents.back()->SetInstance(Ref(*this), part);
}

void Actor::DestroyWeaponTrace()
{
    for (const Ref<WeaponTraceComponent>& trace : std::exchange(_weaponTraceComponents, {}))
        if (trace) Platform::Destroy(trace);
}

void Actor::HideWeaponTrace()
{
    for (const Ref<WeaponTraceComponent>& trace : _weaponTraceComponents)
        if (trace) trace->Hide();
}

void Actor::ShowWeaponTrace()
{
    for (const Ref<WeaponTraceComponent>& trace : _weaponTraceComponents)
        if (trace) trace->Show();
}
}
