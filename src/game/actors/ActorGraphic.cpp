#include "actors/ActorGraphic.h"
#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "drawing/InSight.h"
#include "model/GameData.h"

namespace GameMain
{
void ActorGraphic::Initialize()
{
    if (_localTransform) return;
    _body = Host()->Add<OneBody>();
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
    AnimationMap* map = &races.GetRace(_race, *_raceData);
    MotionKey played = key;
    if (!map->Has(key))
    {
        const Asset<RaceData> horse = isHorse ? Actor::GetStaticHorseData() : nullptr;
        if (!horse) return;
        AnimationMap& common = races.GetRace(Actor::HorseRace, *horse);
        if (!common.Has(key)) return;
        if (key.Name() == NAME_HORSE_WILD_ATTACK)
            played = MotionKey(key.Mode, NAME_RUN, key.Type); // gallops during the attack
        else
            map = &common;
    }
    _motionController->Play(map->GetClip(played), blendTime, loopCount, speedRatio);
}
}
