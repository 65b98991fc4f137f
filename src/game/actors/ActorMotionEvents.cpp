#include "actors/Actor.h"
#include "actors/BowString.h"
#include "actors/Effects.h"
#include "core/AssetManager.h"
#include "core/Log.h"
#include "effects/AudioEventManager.h"
#include "effects/FlyManager.h"
#include "entities/CharacterManager.h"
#include "machine/Random.h"
#include "sound/SoundSource.h"
#include "world/CameraShakeController.h"
#include "world/MapManager.h"

// The motion events of an actor. Files have centimetres.
namespace GameMain
{
static constexpr float Metres = 0.01f;

void Actor::MotionEventProcess(const MotionEventData& event)
{
    switch (event.Type)
    {
    case MOTION_EVENT_TYPE_EFFECT: return ShowEffectOf(static_cast<const MotionEventDataEffect&>(event));
    case MOTION_EVENT_TYPE_SCREEN_WAVING: return ShakeScreen(static_cast<const MotionEventDataScreenWaving&>(event));
    case MOTION_EVENT_TYPE_SOUND: return ProcessMotionEventSound(event, TYPE_NONE, NAME_NONE);
    case MOTION_EVENT_TYPE_FLY: return Shoot(static_cast<const MotionEventDataFly&>(event));
    case MOTION_EVENT_TYPE_CHARACTER_SHOW:
    case MOTION_EVENT_TYPE_CHARACTER_HIDE:
        _isHiding = event.Type == MOTION_EVENT_TYPE_CHARACTER_HIDE;
        return SetHiding(_isHiding);
    case MOTION_EVENT_TYPE_WARP: return Warp();
    case MOTION_EVENT_TYPE_EFFECT_TO_TARGET:
        return ShowEffectAtTarget(static_cast<const MotionEventDataEffectToTarget&>(event));
    case MOTION_EVENT_TYPE_SPECIAL_ATTACKING: return OpenSplashArea(static_cast<const MotionEventDataAttack&>(event));
    case MOTION_EVENT_TYPE_SCREEN_FLASHING: return;
    default: Log::Info(" Frame: ({}), Event: {}", event.Frame, EnumName(event.Type));
    }
}

void Actor::ShowEffectOf(const MotionEventDataEffect& event)
{
    const glm::vec3 position = event.EffectPosition * Metres;
    if (!Assets::Exists(event.EffectFileName)) return; // the file may be missing
    if (event.IsIndependent)
        ShowEffect(event.EffectFileName, position, _localTransform->Rotation(), true);
    else if (!event.IsAttaching || event.IsFollowing)
        AttachEffect(PART_MAIN, event.IsAttaching ? event.AttachingBoneName : "", event.EffectFileName, position);
    else
    {
        Ref<Object> bone = FindBoneTransform(PART_MAIN, event.AttachingBoneName);
        if (!bone && event.AttachingBoneName == "Bip01 Footsteps") bone = Host()->Parent() ? Host()->Parent() : Host();
        if (bone) ShowEffect(event.EffectFileName, bone->PointToWorld(position), bone->Rotation(), true);
    }
}

void Actor::ShakeScreen(const MotionEventDataScreenWaving& event) const
{
    const Ref<IGameEntity> main =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : nullptr;
    if (main && CameraShakeController::Instantiated() &&
        glm::distance(_pixelPosition, main->GetPixelPosition()) <= float(event.AffectingRange) * Metres)
        CameraShakeController::Instance().DoShake(float(event.Power) / 200, event.DurationTime, false);
}

void Actor::ProcessMotionEventSound(const MotionEventData& event, EnumAnimationType type, EnumAnimationName name)
{
    const std::string& file = static_cast<const MotionEventDataSound&>(event).SoundFileName;
    if (!Assets::Exists(file)) return; // the file may be missing
    const auto sound = AssetManager::LoadAssetSync<Sound>(file);
    if (!sound) return;
    const bool isMovement = type == TYPE_WAIT || type == TYPE_MOVE || name == NAME_WALK || name == NAME_RUN;
    const float volume = isMovement ? Random::Float(0.4f, 0.8f) : Random::Float(0.2f, 0.5f);
    PlaySound(sound, volume, isMovement ? Random::Float(0.85f, 1.15f) : 1, isMovement);
}

// The player has a sound source of their own, which is audible in any crowd.
void Actor::PlaySound(const Asset<Sound>& sound, float volume, float pitch, bool isMovement) const
{
    if (_audioSource)
    {
        _audioSource->Pitch = pitch;
        _audioSource->PlayOnce(sound, volume);
    }
    else if (AudioEventManager::Instantiated())
    {
        AudioEventManager& sounds = AudioEventManager::Instance();
        if (_isRealDead) sounds.ResetCellThrottle(Host()->Position()); // makes a fall audible in a crowd
        sounds.RequestAudioEvent(Host()->Position(), sound, volume, pitch, Id(), isMovement, false);
    }
}

void Actor::PlayHitSound(std::string_view matter) const
{
    PlaySound(AssetManager::LoadAssetSync<Sound>(fmt::format("sound/hit-{}-{}.ogg", matter, Clock::Frame() % 2 + 1)),
              0.4f, 1, false);
}

void Actor::Shoot(const MotionEventDataFly& event)
{
    const Ref<ActorModel> leftHand = GetModel(PART_WEAPON_LEFT);
    if (const Ref<BowString> bow = leftHand ? leftHand->Host()->InChildren<BowString>() : nullptr) bow->Release();
    if (!_flyTarget.IsValidTarget() || !FlyManager::Instantiated() || !Assets::Exists(event.FlyFileName)) return;
    const auto fly = AssetManager::LoadAssetSync<FlyAsset>(event.FlyFileName);
    if (!fly) return;
    const Ref<Object> bone = event.IsAttaching ? FindBoneTransform(PART_MAIN, event.AttachingBoneName) : nullptr;
    const glm::vec3 start = (bone ? bone : Host())->PointToWorld(event.FlyPosition * Metres);
    const Ref<FlyingInstance> flying = FlyManager::Instance().CreateFlyingInstanceFlyTarget(
        fly->FlyData, start, std::make_shared<FlyTarget>(_flyTarget), true);
    if (!flying) return;
    flying->SetEventHandler(_flyEventHandler);
    flying->SetOwner(_selfVID);
    flying->SetSkillIndex(_motion.Skill);
    if (_flyEventHandler) _flyEventHandler->OnShoot(_motion.Skill);
}

void Actor::Warp()
{
    constexpr float Before = 2.7f; // metres from the target
    if (!_flyTarget.IsValidTarget()) return;
    const glm::vec3 target = _flyTarget.TargetPosition(), way = target - _pixelPosition;
    const float length = glm::length(way);
    const glm::vec3 goal = target - (length < 0.00001f ? glm::vec3(0) : way / length) * Before;
    if (!MapManager::Instantiated() || !MapManager::Instance().IsAttrOn(goal.x, goal.z, AttrFlags::Block))
        SetPixelPosition(goal);
    LookAt(target.x, target.z);
    OnWarp();
}

void Actor::ShowEffectAtTarget(const MotionEventDataEffectToTarget& event)
{
    if (!Assets::Exists(event.EffectFileName)) return; // the file may be missing
    const glm::vec3 position = event.EffectPosition * Metres;
    if (event.IsFishingEffect)
    {
        EndEffect(_fishingEffect);
        _fishingEffect = ShowEffect(event.EffectFileName, _fishingPosition, {1, 0, 0, 0}, false);
    }
    else if (_flyTarget.IsObject() && event.IsFollowing)
    {
        if (auto* other = dynamic_cast<Actor*>(_flyTarget.GetFlyTarget()))
            other->AttachEffect(PART_MAIN, "", event.EffectFileName, position);
    }
    else if (_flyTarget.IsValidTarget())
        ShowEffect(event.EffectFileName, _flyTarget.TargetPosition() + position, {1, 0, 0, 0}, true);
}
}
