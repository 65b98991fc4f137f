#include "actors/Actor.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "drawing/Camera.h"
#include "drawing/OcclusionFader.h"
#include "entities/CommonEffects.h"
#include "log/Crash.h"
#include "text/ReadNumber.h"

// The effects that are attached to an actor, and the object to which the actor itself is attached.
namespace GameMain
{
void Actor::Attach(Ref<Object> transform)
{
    _attachedTransform = transform;
    if (transform || !_modelTransform) return;
    _modelTransform->SetLocalPosition(glm::vec3(0));
    _modelTransform->SetLocalRotation({1, 0, 0, 0});
}

void Actor::AttachActor(const std::string& bone, Actor& target, EnumPart targetPart)
{
    if (const Ref<Object> followed = target.FindBoneTransform(targetPart, bone)) Attach(followed);
}

void Actor::UpdateAttach()
{
    if (!_attachedTransform) return;
    _modelTransform->SetRotation(_attachedTransform->Rotation());
    _modelTransform->SetPosition(_attachedTransform->Position());
}

// ---- effects

namespace
{
struct EffectFile
{
    int32_t index = 0;       // see AttachingEffect::EffectIndex
    const std::string& file; // empty if there is none; valid until the next call of FindEffectFile()
};

// Finds the file of an effect. A number such as "253" is an effect that all characters share, anything else is an
// address.
EffectFile FindEffectFile(const std::string& numberOrAddress)
{
    static std::string commonFile; // static, to reuse its memory
    int32_t number = 0;
    if (!ReadNumber(numberOrAddress, number))
        return {int32_t(std::hash<std::string>()(numberOrAddress)), numberOrAddress};
    const CommonEffect* effect = CommonEffects::Find(uint32_t(number));
    commonFile = effect ? effect->file : "";
    return {number, commonFile};
}
}

void Actor::RemoveEffect(size_t index) // of _attachingEffects
{
    EndEffect(_attachingEffects[index].EffectInstance);
    _attachingEffects.erase(_attachingEffects.begin() + ptrdiff_t(index));
}

void Actor::AddEffect(AttachingEffect effect)
{
    DetachEffect(effect.EffectIndex);
    if (!effect.BoneName.empty()) effect.BoneTransform = FindBoneTransform(effect.Part, effect.BoneName);
    if (!effect.BoneTransform) effect.BoneName.clear();
    UpdateEffectTransform(effect);
    _attachingEffects.push_back(std::move(effect));
}

// Always returns 0. To detach the effect, callers use the number that they have passed.
int32_t Actor::AttachEffect(EnumPart part, const std::string& bone, const std::string& numberOrAddress,
                            Ref<IParticleEffect>& instance, glm::vec3 position, glm::vec3 rotation, bool isSmoke)
{
    instance = {};
    const EffectFile effect = FindEffectFile(numberOrAddress);
    if (effect.file.empty()) return 0;
    DetachEffect(effect.index);
    if (!GetModel(part))
    {
        Log::Error(" attach effect {} to bone {} of part {} failed, model not found!", effect.file, bone,
                   EnumName(part));
        return 0;
    }
    instance = ShowEffect(effect.file, _shownPosition);
    if (!instance) return 0;
    AddEffect({.EffectIndex = effect.index,
               .EffectInstance = instance,
               .Part = part,
               .BoneName = bone,
               .Position = position,
               .Rotation = rotation,
               .IsSmoke = isSmoke});
    return 0;
}

int32_t Actor::AttachEffect(EnumPart part, const std::string& bone, const std::string& effect, glm::vec3 position)
{
    constexpr bool IsSmoke = false;
    Ref<IParticleEffect> instance;
    return AttachEffect(part, bone, effect, instance, position, glm::vec3(0), IsSmoke);
}

int32_t Actor::AttachEffect(const std::string& effect) { return AttachEffect(PART_MAIN, "", effect, glm::vec3(0)); }

Routine Actor::AttachEffectAsync(EnumPart part, std::string bone, std::string numberOrAddress, glm::vec3 position,
                                 std::function<void(int32_t)> onEnd)
{
    EffectFile effect = FindEffectFile(numberOrAddress);
    if (effect.file.empty()) co_return;
    const bool isAddress = effect.file == numberOrAddress;
    // Unlike in AttachEffect(), all effects with an address share one number, so the next one replaces this one.
    if (isAddress) effect.index = 0;
    DetachEffect(effect.index);
    if (!GetModel(part))
        Log::Error(" attach effect {} to bone {} of part {} failed, model not found!", effect.file, bone,
                   EnumName(part));
    else if (EffectManager::Instantiated())
    {
        constexpr bool IsDestroyOnEnd = false;
        const auto creating = EffectManager::Instance().CreateEffectInstanceAsync(effect.file, glm::vec3(0),
                                                                                  {1, 0, 0, 0}, IsDestroyOnEnd);
        AttachingEffect attached{.EffectIndex = effect.index, .Part = part, .BoneName = bone, .Position = position};
        // Runs even if the actor has been destroyed meanwhile, which ends this routine.
        creating.OnEnd(EffectManager::Instance(),
                       [actor = Ref(*this), attached, file = effect.file](const auto& task) mutable {
                           attached.EffectInstance = task.Status() == TaskStatus::Done ? task.Result() : nullptr;
                           if (!attached.EffectInstance)
                               Log::Error("Effect {} not found!", file);
                           else if (actor)
                               actor->AddEffect(attached);
                           else
                               EndEffect(attached.EffectInstance);
                       });
        co_await creating;
    }
    if (onEnd) onEnd(0);
}

Ref<IParticleEffect> Actor::AttachSmokeEffect(uint8_t index)
{
    constexpr bool IsSmoke = true;
    Ref<IParticleEffect> smoke;
    if (_raceData && index < _raceData->Smokes.size())
        AttachEffect(PART_MAIN, _raceData->SmokeBoneName, _raceData->Smokes[index], smoke, _raceData->SmokePosition,
                     _raceData->SmokeRotation, IsSmoke);
    return smoke;
}

// Returns whether an effect is a sign above the head that would hang in the air alone, because the character lies on
// the ground or is below the bottom of the screen.
bool Actor::IsSignWithoutBody(const AttachingEffect& effect, glm::vec3 effectPosition) const
{
    constexpr float HeadHeight = 1.7f, ShoulderHeight = 1.3f; // metres
    constexpr uint32_t Empires = 3;                           // the effect of empire n is EFFECT_EMPIRE + n
    const uint32_t index = uint32_t(effect.EffectIndex);
    const bool isEmpireSign = index > EFFECT_EMPIRE && index <= EFFECT_EMPIRE + Empires;
    if (isEmpireSign && (IsDead() || IsDieMotion() || IsStandUpMotion())) return true;

    const bool isAboveHead = effectPosition.y > _shownPosition.y + HeadHeight;
    const bool isSign = isEmpireSign || isAboveHead; // those of empires are attached at the hips and drawn higher
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !isSign) return false;
    const glm::vec3 shoulders = camera->ToViewport(_shownPosition + glm::vec3(0, ShoulderHeight, 0));
    const bool isBeforeCamera = shoulders.z > 0, isBelowScreen = shoulders.y < 0;
    return isBeforeCamera && isBelowScreen;
}

static bool IsFanGlow(const AttachingEffect& effect) // its file is small and upside down
{
    constexpr int32_t First = GLOW_FAN, Last = GLOW_FAN + 2;
    return effect.BoneTransform && !effect.IsSmoke && effect.EffectIndex >= First && effect.EffectIndex <= Last;
}

void Actor::UpdateEffectTransform(AttachingEffect& effect) const
{
    constexpr float FanGlowScale = 10;
    if (!effect.BoneTransform && !effect.BoneName.empty())
        effect.BoneTransform = FindBoneTransform(effect.Part, effect.BoneName); // of a new model
    const Ref<Object>& followed = effect.BoneTransform ? effect.BoneTransform : _localTransform;

    glm::quat rotation = followed->Rotation();
    if (effect.BoneTransform && effect.IsSmoke)
        rotation = FromAngles(followed->Angles() + effect.Rotation);
    else if (IsFanGlow(effect))
        rotation = FromAngles(followed->Angles() + glm::vec3(180, 0, 0));

    const glm::vec3 position = followed->PointToWorld(effect.Position);
    float scale = IsFanGlow(effect) ? FanGlowScale : 1;
    const bool isHidden = _fadeGroup->HasFadedAway() || IsSignWithoutBody(effect, position);
    if (isHidden) scale = 0;
    effect.EffectInstance->SetTRS(position, rotation, scale);
}

void Actor::UpdateAttachingInstances()
{
    for (size_t i = _attachingEffects.size(); i-- > 0;) // from the end, because effects are removed meanwhile
    {
        AttachingEffect& effect = _attachingEffects[i];
        if (effect.EffectInstance && effect.EffectInstance->IsAlive())
            UpdateEffectTransform(effect);
        else
            RemoveEffect(i);
    }
}

void Actor::DetachEffect(int32_t index)
{
    const auto found = std::ranges::find(_attachingEffects, index, &AttachingEffect::EffectIndex);
    if (found != _attachingEffects.end()) RemoveEffect(size_t(found - _attachingEffects.begin()));
}

void Actor::DetachEffect(Ref<IParticleEffect> effect)
{
    const auto found = std::ranges::find(_attachingEffects, effect, &AttachingEffect::EffectInstance);
    if (found != _attachingEffects.end()) RemoveEffect(size_t(found - _attachingEffects.begin()));
}

void Actor::ClearAttachingEffect()
{
    _hasRaceEffects = false;
    for (AttachingEffect& effect : std::exchange(_attachingEffects, {}))
        try
        {
            EndEffect(effect.EffectInstance);
        }
        catch (const std::exception& failure)
        {
            Crash::Log("error while destroying all attached effects");
            Crash::Report(failure);
        }
}

void Actor::HideAllAttachingEffect()
{
    for (const AttachingEffect& effect : _attachingEffects)
        if (effect.EffectInstance) effect.EffectInstance->Hide();
}

void Actor::ShowAllAttachingEffect()
{
    for (const AttachingEffect& effect : _attachingEffects)
        if (effect.EffectInstance) effect.EffectInstance->Show();
}
}
