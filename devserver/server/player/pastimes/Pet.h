#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The pet that follows the player. Only one can be out.
class Pet final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void Leave(); // together with the player
    void CallOrSendBack(ItemPos egg);
    void SendBack();
    void Update(Milliseconds now);
    bool Feed(ItemPos food); // false if no pet is out

private:
    void Show(uint32_t eggItemId);
    void Restore(); // shows the pet that comes along from another map
    glm::vec2 PositionAhead(glm::vec2 player, float distance) const;

    uint32_t _vid = 0; // 0 = none is out
};
}
