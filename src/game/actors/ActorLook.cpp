#include "actors/Actor.h"
#include "actors/BlobShadow.h"
#include "actors/WeaponTrace.h"
#include "core/LayerExtensions.h"
#include "entities/CharacterManager.h"

// The current look of an actor: appearing, hidden or dissolving, with its shadow and the trails of its weapons.
namespace GameMain
{
void Actor::ForEachModel(auto visit) // also visits those of its horse
{
    for (const Ref<ActorModel>& model : _models)
        visit(*model);
    if (_horse) _horse->ForEachModel(visit);
}

void Actor::SetSpawning(bool isSpawning)
{
    if (!_isSoul) ForEachModel([=](ActorModel& model) { model.SetSpawning(isSpawning); });
}

void Actor::SetDissolving(bool isDissolving)
{
    if (!_isSoul) ForEachModel([=](ActorModel& model) { model.SetDissolving(isDissolving); });
}

void Actor::SetHiding(bool isHiding)
{
    if (_isSoul) return;
    const Ref<IGameEntity> main =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : nullptr;
    const bool isVisibleToPlayer = _isMain || (main && main->MainCanSeeHiddenThing());
    ForEachModel([=](ActorModel& model) { model.SetHiding(isHiding, isVisibleToPlayer); });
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
    // The source only identifies the texture that is replaced; without one, no texture changes.
    if (!source.empty()) co_await Assets::Load<Texture>(destination);
    constexpr bool KeepsMaterialName = true; // so that the next skin finds the material by the same source
    if (model) model->SetMaterialData(source, destination, specular, isWeapon, KeepsMaterialName);
}

void Actor::SetLayerToModels(int32_t layer)
{
    for (const Ref<ActorModel>& model : _models)
        SetLayer(*model->Host(), layer, true);
}

void Actor::UpdateBlobShadow()
{
    if (!_blobShadow) return;
    const glm::vec3 size = _bounds.Extents * 2.0f;
    _blobShadow->OnUpdate(size.y, std::min(size.x, size.z));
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

void Actor::CreateWeaponTrace(Ref<Object> weapon) { _weaponTraces.push_back(weapon->Add<WeaponTraceComponent>()); }

void Actor::DestroyWeaponTrace()
{
    for (const Ref<WeaponTraceComponent>& trace : std::exchange(_weaponTraces, {}))
        if (trace) Platform::Destroy(trace);
}

void Actor::HideWeaponTrace()
{
    for (const Ref<WeaponTraceComponent>& trace : _weaponTraces)
        if (trace) trace->Hide();
}

void Actor::ShowWeaponTrace()
{
    for (const Ref<WeaponTraceComponent>& trace : _weaponTraces)
        if (trace) trace->Show();
}
}
