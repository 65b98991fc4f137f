#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The entities, items and shops around the player that the client knows.
class View final : public Feature
{
public:
    using Feature::Feature;
    void Begin();                                                             // the client knows only its own character
    void Update(const std::vector<VisibleEntity>& visible, Milliseconds now); // sorted by VID
    bool Sees(const WorldEntity& entity) const;
    void AnnounceAgain(); // announces the player anew, also to the own client
    void SendNpcMarks();  // for the atlas

private:
    void Announce(const VisibleEntity& entity, Milliseconds now);
    void TakeAway(uint32_t vid, bool isItem, bool isShop);

    struct Known
    {
        uint32_t vid, revision;
        bool isItem, isShop;
    };
    std::vector<Known> _known; // by VID
};
}
