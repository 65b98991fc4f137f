#pragma once
#include "core/Singleton.h"
#include "sound/Sound.h"
#include <glm/vec3.hpp>

namespace GameMain
{
// Short sounds of the many characters around the player: only some are heard, the nearest first. As it stands here all are
// silent; tests put their own in its place by deriving from it.
class AudioEventManager : public SingletonBehaviour<AudioEventManager>
{
public:
    // Whose sound it is says the actor's number; steps and the like are movement sounds. Those of the main actor are always heard.
    virtual void RequestAudioEvent(glm::vec3 /*position*/, Asset<Sound> /*clip*/, float /*volume*/, float /*pitch*/, int32_t /*actorId*/,
                                   bool /*isMovementSound*/, bool /*isMainActor*/)
    {
    }
};
}
