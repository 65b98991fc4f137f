#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include "sound/SoundSource.h"

namespace GameMain
{
// When a sound plays: once when the listener comes near, at intervals, or all the time.
ENUMERATION(AmbientSoundType, uint8_t, Once, Step, Loop)

// The sound of something on a map, such as a river. It controls the SoundSource of its object. A loop plays by itself
// if its source plays when shown; for the other types, call UpdateSound() each frame.
class MapAmbientSound final : public Component
{
public:
    float Range = 20;             // units within which the sound is heard
    float FullVolumeShare = 0.5f; // the part of the range with full volume, from 0 to 1
    AmbientSoundType Type = AmbientSoundType::Loop;
    float PlayInterval = 0, PlayIntervalVariation = 0; // seconds, for Step
    std::vector<glm::vec3> Way; // points along a river, for example: the sound comes from the nearest part of the line
    std::vector<glm::vec3> Places; // positions of fires, for example: the sound comes from the nearest one

    void Created() override;
    void Update(float) override;
    void UpdateSound(glm::vec3 listener);

    static void Fields(auto& self, auto&& field)
    {
        field("Range", self.Range);
        field("FullVolumeShare", self.FullVolumeShare);
        field("Type", self.Type);
        field("PlayInterval", self.PlayInterval);
        field("PlayIntervalVariation", self.PlayIntervalVariation);
        field("Way", self.Way);
        field("Places", self.Places);
    }

private:
    bool IsDue(bool hasEntered);
    glm::vec3 FindNearestPoint(glm::vec3 listener) const; // of `Way` and `Places`
    float CalculateSpatialBlend(float distance) const;

    Ref<SoundSource> _audio;
    double _nextPlayTime = 0; // game time
    bool _inRange = false;
};
}
