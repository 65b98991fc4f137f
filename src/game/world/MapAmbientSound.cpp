#include "world/MapAmbientSound.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace GameMain
{
// Sets the source up before it plays, which may be as soon as it is shown. Later changes would be heard as a click.
void MapAmbientSound::Created()
{
    _audio = Host()->Get<SoundSource>();
    if (!_audio) return;
    const bool isLoop = Type == AmbientSoundType::Loop;
    _audio->Group = SoundGroup::Environment;
    _audio->InWorld = true;
    _audio->Loop = isLoop;
    _audio->MinDistance = isLoop ? FullVolumeShare * Range : Range;
    _audio->MaxDistance = isLoop ? Range : Range + 1; // the other types have full volume up to their range
    if (!isLoop) _audio->Volume = 1;
    Update(0);
}

glm::vec3 MapAmbientSound::FindNearestPoint(glm::vec3 listener) const
{
    glm::vec3 nearest = Way.empty() ? Places[0] : Way[0];
    const auto compare = [&](glm::vec3 point) {
        if (glm::distance(point, listener) < glm::distance(nearest, listener)) nearest = point;
    };
    for (size_t i = 1; i < Way.size(); ++i)
    {
        const glm::vec3 begin = Way[i - 1], segment = Way[i] - begin;
        const float fraction = glm::dot(listener - begin, segment) / glm::dot(segment, segment);
        compare(begin + segment * glm::clamp(fraction, 0.0f, 1.0f));
    }
    for (const glm::vec3 position : Places)
        compare(position);
    return nearest;
}

// The speakers hear from the camera, which is a few steps behind the main character. The sound keeps its direction from
// the camera, but gets the distance that it has from the character.
void MapAmbientSound::Update(float)
{
    const bool isSinglePoint = Way.empty() && Places.empty();
    const Ref<Camera> camera = isSinglePoint ? Ref<Camera>() : Camera::Main();
    if (!camera) return;
    const auto character =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    const glm::vec3 cameraPosition = camera->Host()->Position();
    const glm::vec3 listener = character ? character->GetPixelPosition() : cameraPosition;
    const glm::vec3 source = FindNearestPoint(listener);
    const float distanceToCamera = glm::distance(source, cameraPosition);
    if (distanceToCamera > 0)
        Host()->SetPosition(glm::mix(cameraPosition, source, glm::distance(source, listener) / distanceToCamera));
    else
        Host()->SetPosition(source);
}

void MapAmbientSound::UpdateSound(glm::vec3 listener)
{
    if (!_audio) return;
    const float distance = glm::distance(listener, Host()->Position());
    if (distance >= Range)
    {
        _inRange = false;
        return _audio->Stop();
    }
    if (IsDue(!std::exchange(_inRange, true)) && !_audio->IsPlaying()) _audio->Play();
    if (_audio->IsPlaying()) _audio->Blend = CalculateSpatialBlend(distance);
}

bool MapAmbientSound::IsDue(bool hasEntered)
{
    switch (Type)
    {
    case AmbientSoundType::Once: return hasEntered;
    case AmbientSoundType::Loop: return true;
    case AmbientSoundType::Step: break;
    }
    if (_audio->IsPlaying() || Clock::Time() <= _nextPlayTime) return false;
    _nextPlayTime = Clock::Time() + PlayInterval + Random::Float(0.0f, PlayIntervalVariation);
    return true;
}

// Returns 0 (without direction) where the sound is loudest, rising to 1 (from its position) at the edge of its range.
float MapAmbientSound::CalculateSpatialBlend(float distance) const
{
    const float fullVolumeRange = FullVolumeShare * Range;
    return distance <= fullVolumeRange ? 0 : (distance - fullVolumeRange) / (Range - fullVolumeRange);
}
}
