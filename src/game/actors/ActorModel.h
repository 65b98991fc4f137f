#pragma once
#include "actors/ModelRig.h"
#include "drawing/MeshView.h"
#include "races/Motions.h"
#include "runtime/Object.h"
#include <optional>

namespace GameMain
{
using namespace VuriZaz;
class ActorMotionController;

// Holds the model of one part of an actor, such as the hair, and controls how it is drawn. The model is a child of its
// object.
class ActorModel final : public Component
{
public:
    void SetPart(EnumPart part) { _part = part; }
    EnumPart GetPart() const { return _part; }
    void SetIsShop() { _isShop = true; } // shops are on a layer of their own

    // With a `tintedRace`, the model gets the tint that was first used for that race, until ReleaseMaterials().
    // It usually comes from the race's table row, so actors of one race hardly differ in it.
    void SetModel(Ref<Object> model, std::optional<uint32_t> tintedRace, Colour tint);
    Ref<Object> GetModel() const { return _model; }
    void Empty(); // removes the model at once

    // For models that are loaded asynchronously: only the one with the newest request may be shown.
    uint32_t NewRequest() { return ++_request; }
    bool IsNewest(uint32_t request) const { return request == _request; }

    Ref<Object> GetBone(std::string_view name) { return _rig.GetBoneByName(name); }
    std::span<const Ref<MeshView>> GetRenderers(); // including hidden ones

    // Makes the model follow a bone. Null = it stays where it is. The name is needed to find the same bone of a new
    // body.
    void AttachModel(Ref<Object> bone, std::string name)
    {
        _attachedTransform = bone;
        _boneName = std::move(name);
    }
    const std::string& GetBoneName() const { return _boneName; }
    void OnUpdate();
    void FollowBone();
    // Not used yet. Like FollowBone(), but moves the model within its holder, and adds the bone's angles to its
    // rotation.
    void LateUpdateX();

    // ---- visibility. Each change fades in or out.
    void SetSpawning(bool isSpawning); // hidden models stay hidden
    void SetHiding(bool isHiding, bool isVisibleToPlayer);
    void SetDissolving(bool isDissolving);
    static bool IsInvisible(const MeshView& renderer); // hidden, at least from others

    void SetColor(Colour colour);
    void SetScale(float scale) { Host()->SetLocalScale(glm::vec3(scale)); }
    void SetPosition(glm::vec3 position) { Host()->SetLocalPosition(position); }
    void SetRotation(glm::quat rotation) { Host()->SetLocalRotation(rotation); }

    // Replaces the texture `source` by `destination`. Without a source, only sets the shine of the whole model. A
    // changed material is named after its new texture, unless it keeps its name: then the same source can be replaced
    // again.
    void SetMaterialData(const std::string& source, const std::string& destination, float specular,
                         bool isWeapon = false, bool keepsName = false);
    static void ReleaseMaterials(); // clears the shared tints and materials; models keep those that they use

    void SetMotionController(Ref<ActorMotionController> controller);
    Ref<ActorMotionController> GetMotionController() const { return _motionController; }

private:
    static void SetSpecular(MeshView& renderer, float specular, bool isWeapon);
    static void SetSkin(MeshView& renderer, const std::string& source, const std::string& destination, bool keepsName);

    EnumPart _part = PART_MAIN;
    bool _isShop = false;
    uint32_t _request = 0; // number of the newest request
    Ref<Object> _model;
    Ref<Object> _attachedTransform; // the bone that it follows; may be null
    std::string _boneName;
    ModelRig _rig;
    std::vector<Ref<MeshView>> _renderers; // see GetRenderers(); empty until they are needed
    Ref<ActorMotionController> _motionController;
};
}
