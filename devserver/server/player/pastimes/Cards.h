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
    void HandleCommand(const CommandWords& words); // "/cards o" begins a game, "/cards e" ends it; see CardGame
    void Begin();
    void End();

    std::optional<CardGame> _game;
    Milliseconds _fieldFullSince = 0;           // 0 = the field isn't full
    std::vector<CommandWords> _delayedCommands; // those that arrived while a full field was shown
};
}
