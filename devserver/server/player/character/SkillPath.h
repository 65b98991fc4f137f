#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The choice of a skill path, which a dialog offers from level 5 on.
class SkillPath final : public Feature
{
public:
    using Feature::Feature;
    bool IsChoosing() const { return _choosesSince; } // monsters don't attack meanwhile
    void Offer();                                     // opens the dialog, unless the player has a path or is busy
    void OfferLater();                                // at the player's next step, or after a while
    void OnMove(uint8_t function, Milliseconds now);  // EnumFunc
    void Update(Milliseconds now);                    // makes the pending offer if the player hasn't moved for a while
    void Join(uint8_t group);

private:
    Milliseconds _choosesSince = 0; // 0 = the dialog isn't open, or the player walks on and ignores it
    Milliseconds _pendingSince = 0; // when the offer was postponed; 0 = none is pending
};
}
