#include "world/MapAmbientSound.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace GameMain
{
void MapAmbientSound::Started()
{
    if (!_audio) return;
    const bool isLoop = Type == AmbientSoundType::Loop;
    _audio->Group = SoundGroup::Environment;
    _audio->InWorld = true;
    _audio->Loop = isLoop;
    _audio->MinDistance = isLoop ? MaxVolumePercent * Range : Range;
    _audio->MaxDistance = isLoop ? Range : Range + 1;
    if (!isLoop) _audio->Volume = 1;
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

// From everywhere where it is loudest, from its place at the edge.
float MapAmbientSound::CalculateSpatialBlend(float distance) const
{
    const float loudest = MaxVolumePercent * Range;
    return distance <= loudest ? 0 : (distance - loudest) / (Range - loudest);
}
}
