#include "actors/Actor.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "drawing/Camera.h"
#include "drawing/InSight.h"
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
struct EffectName
{
    int32_t index = 0;
    const std::string& file; // empty if there is none; valid until the next call of Resolve()
};

// Finds the file of an effect. A number such as "253" is an effect that all characters share, anything else is an
// address.
EffectName Resolve(const std::string& text)
{
    static std::string known; // static, to reuse its memory
    int32_t number = 0;
    if (!ReadNumber(text, number)) return {int32_t(std::hash<std::string>()(text)), text};
    const CommonEffect* effect = CommonEffects::Find(uint32_t(number));
    known = effect ? effect->file : "";
    return {number, known};
}
}

void Actor::RemoveEffect(size_t i)
{
    EndEffect(_attachingEffects[i].EffectInstance);
    _attachingEffects.erase(_attachingEffects.begin() + ptrdiff_t(i));
}

void Actor::AddEffect(AttachingEffect effect)
{
    DetachEffect(effect.EffectIndex);
    if (!effect.BoneName.empty()) effect.BoneTransform = FindBoneTransform(effect.Part, effect.BoneName);
    if (!effect.BoneTransform) effect.BoneName.clear();
    PlaceEffect(effect);
    _attachingEffects.push_back(std::move(effect));
}

int32_t Actor::AttachEffect(EnumPart part, const std::string& bone, const std::string& text,
                            Ref<IParticleEffect>& instance, glm::vec3 position, glm::vec3 rotation, bool isSmoke)
{
    instance = {};
    const EffectName effect = Resolve(text);
    if (effect.file.empty()) return 0;
    DetachEffect(effect.index);
    if (!GetModel(part))
        Log::Error(" attach effect {} to bone {} of part {} failed, model not found!", effect.file, bone,
                   EnumName(part));
    else if ((instance = ShowEffect(effect.file, _position, {1, 0, 0, 0}, false)))
        AddEffect({effect.index, instance, part, bone, {}, position, rotation, isSmoke});
    return 0;
}

int32_t Actor::AttachEffect(EnumPart part, const std::string& bone, const std::string& effect, glm::vec3 position)
{
    Ref<IParticleEffect> instance;
    return AttachEffect(part, bone, effect, instance, position, glm::vec3(0), false);
}

int32_t Actor::AttachEffect(const std::string& effect) { return AttachEffect(PART_MAIN, "", effect, glm::vec3(0)); }

Routine Actor::AttachEffectAsync(EnumPart part, std::string bone, std::string text, glm::vec3 position,
                                 std::function<void(int32_t)> onEnd)
{
    EffectName effect = Resolve(text);
    if (effect.file.empty()) co_return;
    if (effect.file == text) effect.index = 0;
    DetachEffect(effect.index);
    if (!GetModel(part))
        Log::Error(" attach effect {} to bone {} of part {} failed, model not found!", effect.file, bone,
                   EnumName(part));
    else if (EffectManager::Instantiated())
    {
        const auto creating =
            EffectManager::Instance().CreateEffectInstanceAsync(effect.file, glm::vec3(0), {1, 0, 0, 0}, false);
        AttachingEffect record{effect.index, {}, part, bone, {}, position, glm::vec3(0), false};
        creating.OnEnd(EffectManager::Instance(),
                       [self = Ref(*this), record, file = effect.file](const auto& ended) mutable {
                           record.EffectInstance = ended.Status() == TaskStatus::Done ? ended.Result() : nullptr;
                           if (!record.EffectInstance)
                               Log::Error("Effect {} not found!", file);
                           else if (self)
                               self->AddEffect(record);
                           else
                               EndEffect(record.EffectInstance); // the actor has gone
                       });
        co_await creating;
    }
    if (onEnd) onEnd(0);
}

Ref<IParticleEffect> Actor::AttachSmokeEffect(uint8_t index)
{
    Ref<IParticleEffect> smoke;
    if (_raceData && index < _raceData->Smokes.size())
        AttachEffect(PART_MAIN, _raceData->SmokeBoneName, _raceData->Smokes[index], smoke, _raceData->SmokePosition,
                     _raceData->SmokeRotation, true);
    return smoke;
}

// Returns whether a sign above a character would seem to belong to nobody, because the character lies on the
// ground or is below the edge of the picture.
bool Actor::IsLostSign(const AttachingEffect& effect, glm::vec3 place) const
{
    constexpr float Head = 1.7f, Shoulders = 1.3f;
    const uint32_t index = uint32_t(effect.EffectIndex);
    const bool isOfEmpire = index > EFFECT_EMPIRE && index <= EFFECT_EMPIRE + 3; // attached at the hips
    if (isOfEmpire && (IsDead() || IsDieMotion() || IsStandUpMotion())) return true;
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !(isOfEmpire || place.y > _position.y + Head)) return false;
    const glm::vec3 seen = camera->ToViewport(_position + glm::vec3(0, Shoulders, 0));
    return seen.z > 0 && seen.y < 0;
}

void Actor::PlaceEffect(AttachingEffect& effect) const
{
    constexpr int32_t FirstFanGlow = 236, LastFanGlow = 238; // drawn small and upside down
    if (!effect.BoneTransform && !effect.BoneName.empty())
        effect.BoneTransform = FindBoneTransform(effect.Part, effect.BoneName); // of a new model
    const Ref<Object>& bone = effect.BoneTransform ? effect.BoneTransform : _localTransform;
    glm::quat rotation = bone->Rotation();
    const bool isFanGlow = effect.BoneTransform && !effect.IsSmoke && effect.EffectIndex >= FirstFanGlow &&
                           effect.EffectIndex <= LastFanGlow;
    if (effect.BoneTransform && effect.IsSmoke)
        rotation = FromAngles(bone->Angles() + effect.Rotation);
    else if (isFanGlow)
        rotation = FromAngles(bone->Angles() + glm::vec3(180, 0, 0));
    const glm::vec3 place = bone->PointToWorld(effect.Position);
    effect.EffectInstance->SetTRS(place, rotation,
                                  _body->IsGone() || IsLostSign(effect, place) ? 0
                                  : isFanGlow                                  ? 10
                                                                               : 1);
}

void Actor::UpdateAttachingInstances()
{
    for (size_t i = _attachingEffects.size(); i-- > 0;)
        if (AttachingEffect& effect = _attachingEffects[i]; effect.EffectInstance && effect.EffectInstance->IsAlive())
            PlaceEffect(effect);
        else
            RemoveEffect(i);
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
    _effectInitialized = false;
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
