#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Crafting by NPCs. All requests and answers are text: "/cube add 3 12" lays the bag's cell 12 into place 3 of the
// crafting grid.
class Crafting final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void OpenGrid(const Npc& npc);

private:
    void Answer(const CommandWords& words);
    bool Make(const Recipe& recipe);
    void SendRecipes(const CommandWords& words);
    int32_t CountLaid(uint32_t vnum);
    const Recipe* FittingRecipe(); // null if none fits the items on the grid
    void TakeLaid(uint32_t vnum, uint32_t count);

    const Npc* _npc = nullptr;          // null = the grid is closed
    std::map<uint32_t, int32_t> _cells; // bag cells, by the places of the grid where they lie
};
}
