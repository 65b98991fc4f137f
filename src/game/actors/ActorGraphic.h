#pragma once
#include "actors/ActorEffect.h"
#include "actors/ActorModel.h"
#include "assets/Assets.h"
#include "races/RaceData.h"
#include "runtime/Routine.h"

namespace GameMain
{
// The objects that show an actor. "LocalTransform" turns. Its child "Models" has a holder for each part, and its
// child "Effects" is for effects around the actor.
class ActorGraphic : public Component
{
public:
    void Created() override { Initialize(); }
    virtual void Initialize(); // once

    void ReserveModel(int32_t count); // replaces the models of before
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
    Ref<OneBody> _body;                   // decides how much of the actor is visible
    std::vector<Ref<ActorModel>> _models; // by EnumPart
    std::vector<Ref<ActorEffect>> _effects;
    Ref<ActorMotionController> _motionController;
    glm::quat _rotation{1, 0, 0, 0}, _seenRotation{1, 0, 0, 0}, _lean{1, 0, 0, 0};
};
}
