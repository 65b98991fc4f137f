#include "actors/ActorGraphic.h"
#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "drawing/OcclusionFader.h"
#include "model/GameData.h"

namespace GameMain
{
void ActorGraphic::Initialize()
{
    if (_localTransform) return;
    _fadeGroup = Host()->Add<FadeGroup>();
    _localTransform = Object::Create("LocalTransform", Host());
    Object::Create("Effects", _localTransform);
    _modelTransform = Object::Create("Models", _localTransform);
}

void ActorGraphic::ReserveModel(int32_t count)
{
    for (const Ref<ActorModel>& model : std::exchange(_models, {}))
        Destroy(model->Host());
    _motionController = {};
    for (int32_t part = 0; part < count; ++part)
    {
        const Ref<Object> holder = Object::Create(std::string(EnumName(EnumPart(part))), _modelTransform);
        _models.push_back(holder->Add<ActorModel>());
        _models.back()->SetPart(EnumPart(part));
    }
}

void ActorGraphic::ClearEffects()
{
    for (const Ref<ActorEffect>& effect : std::exchange(_effects, {}))
        if (effect) Destroy(effect->Host());
}

Ref<ActorModel> ActorGraphic::GetModel(EnumPart part) const
{
    return size_t(part) < _models.size() ? _models[size_t(part)] : Ref<ActorModel>();
}

Ref<Object> ActorGraphic::FindBoneTransform(EnumPart part, std::string_view bone) const
{
    const Ref<ActorModel> model = GetModel(part);
    return model ? model->GetBone(bone) : Ref<Object>();
}

void ActorGraphic::OnUpdateModels()
{
    for (const Ref<ActorModel>& model : _models)
        model->OnUpdate();
}

void ActorGraphic::SetMotion(const MotionKey& key, float blendTime, int32_t loopCount, float speedRatio, bool isHorse)
{
    if (!_raceData || !_motionController) return;
    RaceAnimationManager& races = GameData::Instance().raceAnimationManager;
    AnimationMap& ownClips = races.GetRace(_race, *_raceData);
    if (ownClips.Has(key)) return _motionController->Play(ownClips.GetClip(key), blendTime, loopCount, speedRatio);

    const Asset<RaceData> commonHorse = isHorse ? Actor::GetStaticHorseData() : nullptr;
    if (!commonHorse) return;
    AnimationMap& commonClips = races.GetRace(Actor::HorseRace, *commonHorse);
    if (!commonClips.Has(key)) return;
    const bool gallops = key.Name() == NAME_HORSE_WILD_ATTACK; // during the attack
    const Asset<AnimationClip> clip =
        gallops ? ownClips.GetClip(MotionKey(key.Mode, NAME_RUN, key.Type)) : commonClips.GetClip(key);
    _motionController->Play(clip, blendTime, loopCount, speedRatio);
}
}
