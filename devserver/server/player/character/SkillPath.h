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
    void Offer();                                     // lets the player choose a path, unless there is one
    void OfferLater();
    void OnMove(bool isAttack, Milliseconds now);
    void Remind(Milliseconds now); // offers what is due, if the player hasn't moved for a while
    void Join(uint8_t group);

private:
    Milliseconds _choosesSince = 0; // 0 = the dialog isn't open
    Milliseconds _due = 0;          // when the choice became due: it opens at the player's next step, or after a while
};
}
