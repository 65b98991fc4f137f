#pragma once
#include "actors/ActorEffect.h"
#include "actors/ActorModel.h"
#include "assets/Assets.h"
#include "races/RaceData.h"
#include "runtime/Routine.h"

namespace GameMain
{
// The objects that show an actor: "LocalTransform" has the actor's rotation. Its child "Models" has an ActorModel for
// each part, and its child "Effects" is for effects around the actor.
class ActorGraphic : public Component
{
public:
    void Created() override { Initialize(); }
    virtual void Initialize(); // does nothing when called again

    void ReserveModel(int32_t count); // creates empty holders for so many parts, and removes the old models
    Ref<ActorModel> GetModel(EnumPart part) const;
    void KeepEffect(Ref<ActorEffect> effect) { _effects.push_back(effect); }
    void ClearEffects(); // destroys the objects of all kept effects
    Ref<Object> FindBoneTransform(EnumPart part, std::string_view bone) const;

    // Starts the clip of a motion. A horse uses the clip of the common race if its own race has none.
    void SetMotion(const MotionKey& key, float blendTime, int32_t loopCount, float speedRatio, bool isHorse);

protected:
    void OnUpdateModels();

    uint32_t _race = 0;
    Asset<RaceData> _raceData;
    Ref<Object> _localTransform, _modelTransform;
    Ref<FadeGroup> _fadeGroup;            // decides how much of the actor is visible
    std::vector<Ref<ActorModel>> _models; // by EnumPart
    std::vector<Ref<ActorEffect>> _effects;
    Ref<ActorMotionController> _motionController; // of the body; null without one
    glm::quat _modelRotation{1, 0, 0, 0};         // as the actor's logic has set it
    glm::quat _shownRotation{1, 0, 0, 0};         // follows it, sometimes gradually
    glm::quat _groundTilt{1, 0, 0, 0};            // of a dead body on a slope
};
}
