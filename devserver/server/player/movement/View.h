#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The creatures, items and offline shops around the player that the client knows.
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
    struct KnownEntity
    {
        uint32_t vid, revision;
        bool isItem, isShop;
    };
    void Announce(const VisibleEntity& entity, Milliseconds now);
    void AnnounceItem(const GroundItem& item, uint32_t vid);
    void SendOwner(const GroundItem& item, uint32_t vid);
    void SendRemoval(const KnownEntity& entity);

    std::vector<KnownEntity> _known; // sorted by VID
};
}
