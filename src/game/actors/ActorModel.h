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

// The model of one part of an actor, and its current look.
class ActorModel final : public Component
{
public:
    void SetPart(EnumPart part) { _part = part; }
    EnumPart GetPart() const { return _part; }
    void SetIsShop() { _isShop = true; }

    // Bodies of a race share the tint of the first one, until ReleaseMaterials(). Players have none.
    void SetModel(Ref<Object> model, std::optional<uint32_t> tintedRace, Colour tint);
    Ref<Object> GetModel() const { return _model; }
    void Empty();                                // removes the model at once
    uint32_t NewRequest() { return ++_request; } // for a model that is being loaded; only the newest request counts
    bool IsNewest(uint32_t request) const { return request == _request; }

    Ref<Object> GetBone(std::string_view name) { return _rig.GetBoneByName(name); }
    std::span<const Ref<MeshView>> GetRenderers(); // including hidden ones

    // Follows a bone of the body, also after a change of the body. Null = stays in place.
    void AttachModel(Ref<Object> bone, std::string name)
    {
        _attachedTransform = bone;
        _boneName = std::move(name);
    }
    const std::string& GetBoneName() const { return _boneName; }
    void OnUpdate();
    void Place();       // moves it to its bone
    void LateUpdateX(); // moves the model itself to the bone, and adds the bone's angles to its rotation

    // Change the four numbers of a renderer's Look.
    void SetSpawning(bool isSpawning); // hidden models stay hidden
    void SetHiding(bool isHiding, bool isSeen);
    void SetDissolving(bool isDissolving);
    static bool IsInvisible(const MeshView& renderer) { return renderer.Look.y > 1.1f; }

    void SetColor(Colour colour);
    void SetScale(float scale) { Host()->SetLocalScale(glm::vec3(scale)); }
    void SetPosition(glm::vec3 position) { Host()->SetLocalPosition(position); }
    void SetRotation(glm::quat rotation) { Host()->SetLocalRotation(rotation); }

    // Replaces the texture `source` by `destination`. Without a source, only sets the shine of the whole model.
    void SetMaterialData(const std::string& source, const std::string& destination, float specular, bool isWeapon,
                         bool keepsName = false);
    static void ReleaseMaterials(); // models keep those that they use

    void SetMotionController(Ref<ActorMotionController> controller);
    Ref<ActorMotionController> GetMotionController() const { return _motionController; }

private:
    static void SetSpecular(MeshView& renderer, float specular, bool isWeapon);
    static void SetLook(MeshView& renderer, float dissolves, float dithers);
    static void SetSkin(MeshView& renderer, const std::string& source, const std::string& destination, bool keepsName);

    EnumPart _part = PART_MAIN;
    bool _isShop = false;
    uint32_t _request = 0;
    Ref<Object> _model, _attachedTransform;
    std::string _boneName;
    ModelRig _rig;
    std::vector<Ref<MeshView>> _renderers;
    Ref<ActorMotionController> _motionController;
};
}
