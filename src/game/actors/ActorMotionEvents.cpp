#include "actors/Actor.h"
#include "actors/BowString.h"
#include "actors/Effects.h"
#include "core/AssetManager.h"
#include "core/Log.h"
#include "core/MathExtensions.h"
#include "effects/AudioEventManager.h"
#include "effects/FlyManager.h"
#include "entities/CharacterManager.h"
#include "machine/Random.h"
#include "sound/SoundSource.h"
#include "world/CameraShakeController.h"
#include "world/MapManager.h"

// Motion events: sounds, effects, shots and other things that happen at certain moments of a motion, as its file says.
// Events are skipped if the file of their effect, sound or projectile is missing.
namespace GameMain
{
static constexpr float MetresPerCentimetre = 0.01f; // the files have centimetres

void Actor::MotionEventProcess(const MotionEventData& event)
{
    switch (event.Type)
    {
    case MOTION_EVENT_TYPE_EFFECT: return ShowMotionEffect(static_cast<const MotionEventDataEffect&>(event));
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
    case MOTION_EVENT_TYPE_SCREEN_FLASHING: return; // the game shows no flashes
    default: Log::Info(" Frame: ({}), Event: {}", event.Frame, EnumName(event.Type));
    }
}

void Actor::ShowMotionEffect(const MotionEventDataEffect& event)
{
    const glm::vec3 position = event.EffectPosition * MetresPerCentimetre;
    if (!Assets::Exists(event.EffectFileName)) return;
    if (event.IsIndependent) // at a position in the scene
    {
        PlayEffect(event.EffectFileName, position, _localTransform->Rotation());
        return;
    }
    const bool staysBehind = event.IsAttaching && !event.IsFollowing; // begins at the bone, but doesn't move with it
    if (!staysBehind)
    {
        AttachEffect(PART_MAIN, event.IsAttaching ? event.AttachingBoneName : "", event.EffectFileName, position);
        return;
    }
    Ref<Object> bone = FindBoneTransform(PART_MAIN, event.AttachingBoneName);
    const bool isBoneOfGround = event.AttachingBoneName == "Bip01 Footsteps"; // not all models have it
    if (!bone && isBoneOfGround) bone = Host()->Parent() ? Host()->Parent() : Host();
    if (bone) PlayEffect(event.EffectFileName, bone->PointToWorld(position), bone->Rotation());
}

void Actor::ShakeScreen(const MotionEventDataScreenWaving& event) const
{
    constexpr float MaxPower = 200;
    const Ref<IGameEntity> main =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : nullptr;
    if (!main || !CameraShakeController::Instantiated()) return;
    const float distance = glm::distance(_pixelPosition, main->GetPixelPosition());
    if (distance <= float(event.AffectingRange) * MetresPerCentimetre)
        CameraShakeController::Instance().DoShake(float(event.Power) / MaxPower, event.DurationTime);
}

void Actor::ProcessMotionEventSound(const MotionEventData& event, EnumAnimationType type, EnumAnimationName name)
{
    const std::string& file = static_cast<const MotionEventDataSound&>(event).SoundFileName;
    if (!Assets::Exists(file)) return;
    const auto sound = AssetManager::LoadAssetSync<Sound>(file);
    if (!sound) return;
    const bool isMovement = type == TYPE_WAIT || type == TYPE_MOVE || name == NAME_WALK || name == NAME_RUN;
    const float volume = isMovement ? Random::Float(0.4f, 0.8f) : Random::Float(0.2f, 0.5f);
    PlaySound(sound, volume, isMovement ? Random::Float(0.85f, 1.15f) : 1, isMovement);
}

// The local player's actor has its own sound source, which is audible in any crowd.
void Actor::PlaySound(const Asset<Sound>& sound, float volume, float pitch, bool isMovement) const
{
    if (_soundSource)
    {
        _soundSource->Pitch = pitch;
        _soundSource->PlayOnce(sound, volume);
    }
    else if (AudioEventManager::Instantiated())
    {
        constexpr bool IsMainActor = false;
        AudioEventManager& sounds = AudioEventManager::Instance();
        if (_isDead) sounds.ResetCellThrottle(Host()->Position()); // makes a fall audible in a crowd
        sounds.RequestAudioEvent(Host()->Position(), sound, volume, pitch, Id(), isMovement, IsMainActor);
    }
}

void Actor::PlayHitSound(std::string_view material) const
{
    const uint32_t variant = Clock::Frame() % 2 + 1; // each material has two sounds
    PlaySound(AssetManager::LoadAssetSync<Sound>(fmt::format("sound/hit-{}-{}.ogg", material, variant)), 0.4f);
}

void Actor::Shoot(const MotionEventDataFly& event)
{
    const Ref<ActorModel> leftHand = GetModel(PART_WEAPON_LEFT);
    if (const Ref<BowString> bow = leftHand ? leftHand->Host()->FindInChildren<BowString>() : nullptr) bow->Release();
    if (!_flyTarget.IsValidTarget() || !FlyManager::Instantiated() || !Assets::Exists(event.FlyFileName)) return;
    const auto fly = AssetManager::LoadAssetSync<FlyAsset>(event.FlyFileName);
    if (!fly) return;
    const Ref<Object> bone = event.IsAttaching ? FindBoneTransform(PART_MAIN, event.AttachingBoneName) : nullptr;
    const glm::vec3 start = (bone ? bone : Host())->PointToWorld(event.FlyPosition * MetresPerCentimetre);
    constexpr bool CanAttack = true;
    const Ref<FlyingInstance> projectile = FlyManager::Instance().CreateFlyingInstanceFlyTarget(
        fly->FlyData, start, std::make_shared<FlyTarget>(_flyTarget), CanAttack);
    if (!projectile) return;
    projectile->SetEventHandler(_flyEventHandler);
    projectile->SetOwner(_vid);
    projectile->SetSkillIndex(_motion.Skill);
    if (_flyEventHandler) _flyEventHandler->OnShoot(_motion.Skill);
}

// Moves the actor at once to a position before its target.
void Actor::Warp()
{
    constexpr float DistanceToTarget = 2.7f; // metres
    if (!_flyTarget.IsValidTarget()) return;
    const glm::vec3 target = _flyTarget.TargetPosition();
    const glm::vec3 goal = target - NormalizedOrZero(target - _pixelPosition) * DistanceToTarget;
    if (!MapManager::Instantiated() || !MapManager::Instance().IsAttrOn(goal.x, goal.z, AttrFlags::Block))
        SetPixelPosition(goal);
    LookAt(target.x, target.z);
    OnWarp();
}

void Actor::ShowEffectAtTarget(const MotionEventDataEffectToTarget& event)
{
    if (!Assets::Exists(event.EffectFileName)) return;
    const glm::vec3 position = event.EffectPosition * MetresPerCentimetre;
    if (event.IsFishingEffect)
    {
        EndEffect(_fishingEffect);
        _fishingEffect = ShowEffect(event.EffectFileName, _fishingPosition);
    }
    else if (_flyTarget.IsObject() && event.IsFollowing)
    {
        if (auto* target = dynamic_cast<Actor*>(_flyTarget.GetFlyTarget()))
            target->AttachEffect(PART_MAIN, "", event.EffectFileName, position);
    }
    else if (_flyTarget.IsValidTarget())
        PlayEffect(event.EffectFileName, _flyTarget.TargetPosition() + position);
}
}
