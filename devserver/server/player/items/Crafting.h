#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Crafting by NPCs. All requests and replies are text: "/cube add 3 12" puts the item in the bag's cell 12 into cell 3
// of the crafting grid. The item itself stays in the bag.
class Crafting final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void OpenGrid(const Npc& npc);

private:
    void HandleCommand(const CommandWords& words);
    void AddToGrid(uint32_t gridCell, uint32_t bagCell);
    void CraftFromGrid(bool isRepeated); // isRepeated: as often as the materials in the bag allow
    bool Craft(const Recipe& recipe);    // false if the player can't pay or has no room
    void SendRecipes(const CommandWords& words);
    int32_t CountOnGrid(uint32_t itemId);
    bool IsOnGrid(const GivenItem& material) { return CountOnGrid(material.Vnum) >= int32_t(material.Count); }
    const Recipe* MatchingRecipe(); // null if none matches the items on the grid
    void TakeFromGrid(uint32_t itemId, uint32_t count);

    const Npc* _npc = nullptr;         // null = the grid is closed
    std::map<uint32_t, int32_t> _grid; // bag cells, by the cells of the grid
};
}
