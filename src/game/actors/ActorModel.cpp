#include "actors/ActorModel.h"
#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "animation/BoneAnimator.h"
#include "core/AssetManager.h"
#include "core/LayerExtensions.h"
#include "core/Log.h"
#include "runtime/Clock.h"
#include "text/Encoding.h"
#include <algorithm>

namespace GameMain
{
namespace
{
using enum MeshAppearance::Visibility;

std::map<uint32_t, Colour> cachedTints;                          // by race
std::map<std::string, Asset<Material>, std::less<>> cachedSkins; // by the texture that they show

void SetVisibility(MeshView& renderer, MeshAppearance::Visibility visibility, bool isDissolving = false)
{
    renderer.Appearance = {isDissolving, visibility, renderer.Appearance.shine, float(Clock::Time())};
}

std::string FileStem(std::string_view address) // without folder and extension
{
    address.remove_prefix(address.find_last_of('/') + 1);
    return std::string(address.substr(0, address.find_last_of('.')));
}

Ref<Object> FindDescendant(Object& object, std::string_view lowerName) // or the object itself
{
    if (Lower(object.Name) == lowerName) return object;
    for (const auto& child : object.Children())
        if (const auto found = FindDescendant(*child, lowerName)) return found;
    return {};
}
}

Ref<Object> ModelRig::GetBoneByName(std::string_view name)
{
    if (!_model) return {};
    const std::string key = Lower(name);
    for (const auto& [known, bone] : _cachedBones)
        if (known == key) return bone;
    const Ref<BoneAnimator> animator = _model->FindInChildren<BoneAnimator>(true);
    Ref<Object> bone = animator ? animator->Bone(name) : Ref<Object>();
    if (!bone) bone = FindDescendant(*_model, key); // models without a skeleton
    return _cachedBones.emplace_back(key, bone).second;
}

Ref<Object> ModelRig::GetBone(int32_t index)
{
    Log::Error("OBSELETE: GetBone({}).", index);
    return {};
}

void ActorModel::SetModel(Ref<Object> model, std::optional<uint32_t> tintedRace, Colour tint)
{
    _model = model;
    _rig = ModelRig(model);
    _renderers.clear();
    if (!tintedRace || GetRenderers().empty()) return;
    SetColor(cachedTints.try_emplace(*tintedRace, tint).first->second);
}

void ActorModel::Empty()
{
    NewRequest();
    const auto& children = Host()->Children();
    while (!children.empty())
        Destroy(Ref(*children.back()));
    _model = {};
    _rig = ModelRig();
    _renderers.clear();
    _motionController = {};
    _attachedTransform = {};
    _boneName.clear();
}

std::span<const Ref<MeshView>> ActorModel::GetRenderers()
{
    const bool areAlive = std::ranges::all_of(_renderers, [](const Ref<MeshView>& renderer) { return bool(renderer); });
    if (!_renderers.empty() && areAlive) return _renderers;
    _renderers = Host()->AllInChildren<MeshView>(true);
    for (const Ref<MeshView>& renderer : _renderers)
    {
        renderer->Host()->Layer = _isShop ? Actor::Layer_Entity_Shop : Actor::Layer_Entity;
        renderer->Appearance = {};
    }
    return _renderers;
}

void ActorModel::OnUpdate()
{
    if (_motionController) _motionController->OnUpdate();
    FollowBone();
}

void ActorModel::FollowBone()
{
    if (!_attachedTransform) return;
    Host()->SetPosition(_attachedTransform->Position());
    Host()->SetRotation(_attachedTransform->Rotation());
}

// Not used yet, and not fit for every frame: each call adds the bone's angles once more.
void ActorModel::LateUpdateX()
{
    if (!_attachedTransform || !_model) return;
    _model->SetRotation(_model->Rotation() *
                        FromAngles(_attachedTransform->Angles() + _attachedTransform->LocalAngles()));
    _model->SetPosition(_attachedTransform->Position());
}

void ActorModel::SetMotionController(Ref<ActorMotionController> controller)
{
    _motionController = controller;
    controller->Initialize();
}

// ---- visibility

bool ActorModel::IsInvisible(const MeshView& renderer) { return renderer.Appearance.visibility >= HiddenFromAll; }

void ActorModel::SetSpawning(bool isSpawning)
{
    for (const Ref<MeshView>& renderer : GetRenderers())
    {
        if (IsInvisible(*renderer)) return;
        SetVisibility(*renderer, isSpawning ? FadingIn : Visible);
    }
}

void ActorModel::SetHiding(bool isHiding, bool isVisibleToPlayer)
{
    MeshAppearance::Visibility visibility = Visible;
    if (isHiding) visibility = isVisibleToPlayer ? HiddenFromOthers : HiddenFromAll;
    for (const Ref<MeshView>& renderer : GetRenderers())
    {
        const bool hasChanged = renderer->Appearance.isDissolving || renderer->Appearance.visibility != visibility;
        if (hasChanged) SetVisibility(*renderer, visibility); // otherwise it would fade again
        renderer->CastsShadow = !isHiding;
    }
}

void ActorModel::SetDissolving(bool isDissolving)
{
    for (const Ref<MeshView>& renderer : GetRenderers())
        SetVisibility(*renderer, Visible, isDissolving);
}

void ActorModel::SetColor(Colour colour)
{
    for (const Ref<MeshView>& renderer : GetRenderers())
        renderer->Tint = colour;
}

// ---- materials

void ActorModel::SetSpecular(MeshView& renderer, float specular, bool isWeapon)
{
    constexpr float WeaponMark = 1; // the shader makes values above 1 shine more
    renderer.Appearance.shine = isWeapon && specular > 0 ? specular + WeaponMark : specular;
}

void ActorModel::ReleaseMaterials()
{
    cachedTints.clear();
    cachedSkins.clear();
}

void ActorModel::SetSkin(MeshView& renderer, const std::string& source, const std::string& destination, bool keepsName)
{
    const std::string name = FileStem(destination);
    if (renderer.Material->texture && renderer.Material->texture->Name == name) return;
    // Shared by all models with this texture. The first caller decides about the name, whatever later ones ask for.
    Asset<Material>& skin = cachedSkins[destination];
    if (!skin)
    {
        const auto texture = AssetManager::LoadAssetSync<Texture>(destination);
        if (!texture)
        {
            cachedSkins.erase(destination);
            const std::string before = renderer.Material->texture ? renderer.Material->texture->Name : "";
            return Log::Error("skin {} failed to set (src: {}, tex: {})", destination, source, before);
        }
        skin = Asset<Material>::Make(*renderer.Material);
        skin->texture = texture.Share();
        if (!keepsName) skin->name = name;
    }
    renderer.Material = skin;
}

void ActorModel::SetMaterialData(const std::string& source, const std::string& destination, float specular,
                                 bool isWeapon, bool keepsName)
{
    if (!source.empty() && !Assets::Exists(source))
        return Log::Error("ActorModel.SetMaterialData - there is no texture {}", source);
    for (const Ref<MeshView>& renderer : GetRenderers())
    {
        if (!renderer->Material) return; // leaves the remaining ones as they are, too
        if (!source.empty())
        {
            if (renderer->Material->name != FileStem(source)) continue;
            SetSkin(*renderer, source, destination, keepsName);
        }
        SetSpecular(*renderer, specular, isWeapon);
    }
}
}
