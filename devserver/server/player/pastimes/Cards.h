#pragma once
#include "server/player/Feature.h"
#include "server/player/pastimes/CardGame.h"

namespace DevServer
{
// The card game and its prizes.
class Cards final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void Leave(); // the player still gets a prize, as the cards are paid for
    void Update(Milliseconds now);

private:
    void Answer(const CommandWords& words);
    void End();
    std::optional<CardGame> _game;
    Milliseconds _fullSince = 0;        // when the field was filled; 0 = it isn't full
    std::vector<CommandWords> _waiting; // what the player asked for while a full field was shown
};
}
