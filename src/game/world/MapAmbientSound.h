#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"
#include "sound/SoundSource.h"

namespace GameMain
{
ENUMERATION(AmbientSoundType, uint8_t, Once, Step, Loop) // on coming near; now and then; all the time

// The voice of a place on a map, beside the SoundSource that has its sound. One that goes on all the time plays by itself if
// its source says so; the others need somebody who calls UpdateSound in each frame.
class MapAmbientSound final : public Component
{
public:
    float Range = 20, MaxVolumePercent = 0.5f; // heard within; the share of it that is as loud as can be
    AmbientSoundType Type = AmbientSoundType::Loop;
    float PlayInterval = 0, PlayIntervalVariation = 0; // seconds, for Step
    std::vector<glm::vec3> Way;                        // of a river: it is heard from where that is nearest
    std::vector<glm::vec3> Places;                     // of many fires: the nearest is heard

    void Created() override;
    void Update(float) override;
    void UpdateSound(glm::vec3 listener);

    static void Fields(auto& self, auto&& field)
    {
        field("Range", self.Range), field("MaxVolumePercent", self.MaxVolumePercent), field("Type", self.Type);
        field("PlayInterval", self.PlayInterval), field("PlayIntervalVariation", self.PlayIntervalVariation);
        field("Way", self.Way), field("Places", self.Places);
    }

private:
    bool IsDue(bool hasEntered);
    float CalculateSpatialBlend(float distance) const;

    Ref<SoundSource> _audio;
    double _nextPlayTime = 0;
    bool _inRange = false;
};
}
