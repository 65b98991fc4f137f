#pragma once
#include "actors/ActorEffect.h"
#include "actors/ActorModel.h"
#include "assets/Assets.h"
#include "races/RaceData.h"
#include "runtime/Routine.h"

namespace GameMain
{
// The objects that show an actor: "LocalTransform" turns, below its "Models" stands a holder for each part, and
// "Effects" is for what shines around it.
class ActorGraphic : public Component
{
public:
    void Created() override { Initialize(); }
    virtual void Initialize(); // once

    void ReserveModel(int32_t count); // instead of those before
    Ref<ActorModel> GetModel(EnumPart part) const;
    void KeepEffect(Ref<ActorEffect> effect) { _effects.push_back(effect); }
    void ClearEffects(); // with the objects of those that were kept
    Ref<Object> FindBoneTransform(EnumPart part, std::string_view bone) const;

    // Starts the clip of a motion. What a horse's own race lacks is taken from the common one.
    void SetMotion(const MotionKey& key, float blendTime, int32_t loopCount, float speedRatio, bool isHorse);

protected:
    void OnUpdateModels();

    uint32_t _race = 0;
    Asset<RaceData> _raceData;
    Ref<Object> _localTransform, _modelTransform;
    Ref<OneBody> _body;                   // how much of him is seen
    std::vector<Ref<ActorModel>> _models; // by EnumPart
    std::vector<Ref<ActorEffect>> _effects;
    Ref<ActorMotionController> _motionController;
    glm::quat _rotation{1, 0, 0, 0}, _seenRotation{1, 0, 0, 0}, _lean{1, 0, 0, 0};
};
}
