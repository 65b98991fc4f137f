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
    void SendRecipes(const CommandWords& words);

    using BagCells = std::vector<int32_t>; // those whose items may be used up, each once
    BagCells CellsOnGrid();
    BagCells CellsWithSameItems(BagCells cells);          // also those that aren't on the grid
    const Recipe* MatchingRecipe(const BagCells& cells);  // null if none matches the items there
    bool Craft(const Recipe& recipe, BagCells& cells);    // false if the player can't pay or has no room
    void Use(const GivenItem& material, BagCells& cells); // removes the cells that get empty
    bool HaveEnough(const BagCells& cells, const GivenItem& material);

    const Npc* _npc = nullptr;         // null = the grid is closed
    std::map<uint32_t, int32_t> _grid; // bag cells, by the cells of the grid
};
}
