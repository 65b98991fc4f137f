#include "world/MapAmbientSound.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace GameMain
{
// Sets the source up before it plays, which may be as soon as it is shown. Later changes would click.
void MapAmbientSound::Created()
{
    _audio = Host()->Get<SoundSource>();
    if (!_audio) return;
    const bool isLoop = Type == AmbientSoundType::Loop;
    _audio->Group = SoundGroup::Environment;
    _audio->InWorld = true;
    _audio->Loop = isLoop;
    _audio->MinDistance = isLoop ? MaxVolumePercent * Range : Range;
    _audio->MaxDistance = isLoop ? Range : Range + 1;
    if (!isLoop) _audio->Volume = 1;
    Update(0);
}

// The listener is the camera, a few steps behind the main character. The sound keeps its direction from the camera, but
// has the distance to the character.
void MapAmbientSound::Update(float)
{
    const Ref<Camera> ear = Way.empty() && Places.empty() ? Ref<Camera>() : Camera::Main();
    if (!ear) return;
    const auto hero =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    const glm::vec3 eye = ear->Host()->Position(), here = hero ? hero->GetPixelPosition() : eye;
    glm::vec3 nearest = Way.empty() ? Places[0] : Way[0];
    const auto hear = [&](glm::vec3 at) {
        if (glm::distance(at, here) < glm::distance(nearest, here)) nearest = at;
    };
    for (size_t i = 1; i < Way.size(); ++i)
    {
        const glm::vec3 piece = Way[i] - Way[i - 1];
        hear(Way[i - 1] + piece * glm::clamp(glm::dot(here - Way[i - 1], piece) / glm::dot(piece, piece), 0.0f, 1.0f));
    }
    for (const glm::vec3 place : Places)
        hear(place);
    const float seen = glm::distance(nearest, eye);
    Host()->SetPosition(seen > 0 ? glm::mix(eye, nearest, glm::distance(nearest, here) / seen) : nearest);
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
    const float loudest = MaxVolumePercent * Range;
    return distance <= loudest ? 0 : (distance - loudest) / (Range - loudest);
}
}
