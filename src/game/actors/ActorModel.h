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

// Holds the model of one part of an actor and how it looks at the moment.
class ActorModel final : public Component
{
public:
    void SetPart(EnumPart part) { _part = part; }
    EnumPart GetPart() const { return _part; }
    void SetIsShop() { _isShop = true; }

    // Bodies of one race share a tint: that of the first one, until all assets are released. Players have none.
    void SetModel(Ref<Object> model, std::optional<uint32_t> tintedRace, Colour tint);
    Ref<Object> GetModel() const { return _model; }
    void Empty();                                // the model is gone at once
    uint32_t NewRequest() { return ++_request; } // of a model that is being loaded: the newest one counts
    bool IsNewest(uint32_t request) const { return request == _request; }

    Ref<Object> GetBone(std::string_view name) { return _rig.GetBoneByName(name); }
    std::span<const Ref<MeshView>> GetRenderers(); // hidden ones, too

    // Follows a bone of the body, also of the next one that has it; none: stays where it is.
    void AttachModel(Ref<Object> bone, std::string name) { _attachedTransform = bone, _boneName = std::move(name); }
    const std::string& GetBoneName() const { return _boneName; }
    void OnUpdate();
    void Place();       // where its bone is now
    void LateUpdateX(); // moves the model itself there, and turns it on by the bone's angles

    // The four numbers of a renderer's Look.
    void SetSpawning(bool isSpawning); // a hidden one stays hidden
    void SetHiding(bool isHiding, bool isSeen);
    void SetDissolving(bool isDissolving);
    static bool IsInvisible(const MeshView& renderer) { return renderer.Look.y > 1.1f; }

    void SetColor(Colour colour);
    void SetScale(float scale) { Host()->SetLocalScale(glm::vec3(scale)); }
    void SetPosition(glm::vec3 position) { Host()->SetLocalPosition(position); }
    void SetRotation(glm::quat rotation) { Host()->SetLocalRotation(rotation); }

    // Where the model shows the source texture it gets the destination. Without a source all of it gets the shine.
    void SetMaterialData(const std::string& source, const std::string& destination, float specular, bool isWeapon, bool keepsName = false);
    static void ReleaseMaterials(); // those who wear them keep them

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
