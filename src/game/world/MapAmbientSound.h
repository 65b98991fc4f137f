#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include "sound/SoundSource.h"

namespace GameMain
{
ENUMERATION(AmbientSoundType, uint8_t, Once, Step, Loop) // when the listener comes near; at intervals; all the time

// The sound of a place on a map. It controls the SoundSource of its object. A loop plays by itself if its source plays
// when shown; for the other types, call UpdateSound() each frame.
class MapAmbientSound final : public Component
{
public:
    float Range = 20, MaxVolumePercent = 0.5f; // range of hearing in units, and the share of it with full volume
    AmbientSoundType Type = AmbientSoundType::Loop;
    float PlayInterval = 0, PlayIntervalVariation = 0; // seconds, for Step
    std::vector<glm::vec3> Way;                        // course of a river: the sound comes from its nearest point
    std::vector<glm::vec3> Places;                     // of many fires, for example: the sound comes from the nearest

    void Created() override;
    void Update(float) override;
    void UpdateSound(glm::vec3 listener);

    static void Fields(auto& self, auto&& field)
    {
        field("Range", self.Range);
        field("MaxVolumePercent", self.MaxVolumePercent);
        field("Type", self.Type);
        field("PlayInterval", self.PlayInterval);
        field("PlayIntervalVariation", self.PlayIntervalVariation);
        field("Way", self.Way);
        field("Places", self.Places);
    }

private:
    bool IsDue(bool hasEntered);
    float CalculateSpatialBlend(float distance) const;

    Ref<SoundSource> _audio;
    double _nextPlayTime = 0;
    bool _inRange = false;
};
}
