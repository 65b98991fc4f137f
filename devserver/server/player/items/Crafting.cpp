#include "server/player/items/Crafting.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr uint32_t GridCellCount = 24;

std::string Join(const auto& entries, std::string_view separator, auto toText)
{
    std::string text;
    for (const auto& entry : entries)
    {
        if (!text.empty()) text += separator;
        text += toText(entry);
    }
    return text;
}

std::string MaterialText(const GivenItem& item) { return fmt::format("{},{}", item.Vnum, item.Count); }

// Returns the price of a recipe as the client reads it: "101,2&102,1&103,1|104,1/500" means two 101, one 102, either a
// 103 or a 104, and 500 gold.
std::string PriceText(const Recipe& recipe)
{
    std::string text = Join(recipe.Materials, "&", MaterialText);
    if (!recipe.OneOf.empty()) text += (text.empty() ? "" : "&") + Join(recipe.OneOf, "|", MaterialText);
    return recipe.Gold ? fmt::format("{}/{}", text, recipe.Gold) : text;
}
}

void Crafting::Start()
{
    OnCommand("cube", [this](const CommandWords& words) { HandleCommand(words); });
}

void Crafting::OpenGrid(const Npc& npc)
{
    _npc = &npc;
    _grid.clear();
    SendCommand(fmt::format("cube open {}", npc.Race));
}

void Crafting::HandleCommand(const CommandWords& words)
{
    const std::string& action = words[1];
    if (action == "close") _npc = nullptr;
    if (!_npc) return;
    if (action == "r_info")
        SendRecipes(words);
    else if (action == "del")
        _grid.erase(NumberAt(words, 2));
    else if (action == "add")
        AddToGrid(NumberAt(words, 2), NumberAt(words, 3));
    else if (action == "make")
        CraftFromGrid(words.Last() == "all");
}

void Crafting::AddToGrid(uint32_t gridCell, uint32_t bagCell)
{
    if (gridCell < GridCellCount && bagCell < uint32_t(ItemSlot_Count)) _grid[gridCell] = int32_t(bagCell);
    if (const Recipe* recipe = MatchingRecipe())
        SendCommand(fmt::format("cube info {} {} {}", recipe->Gold, recipe->Vnum, recipe->Count));
}

void Crafting::CraftFromGrid(bool isRepeated)
{
    const Recipe* recipe = MatchingRecipe();
    // Clients put only as many stacks on the grid as one product needs. The others get cells behind the real ones.
    if (isRepeated)
        for (const auto& [cell, item] : _player.inventory.ContainerOf(INVENTORY)->Items)
            if (cell < ItemSlot_Count && CountOnGrid(item.Vnum)) _grid[GridCellCount + uint32_t(cell)] = cell;
    uint32_t timesMade = 0;
    while (recipe && Craft(*recipe))
    {
        ++timesMade;
        if (!isRepeated || MatchingRecipe() != recipe) break;
    }
    std::erase_if(_grid, [](const auto& entry) { return entry.first >= GridCellCount; });
    if (timesMade)
        SendCommand(fmt::format("cube success {} {}", recipe->Vnum, timesMade * recipe->Count));
    else
        SendCommand("cube fail");
}

// "/cube r_info" requests the list of products, "/cube r_info 0 5" the prices of the first five.
void Crafting::SendRecipes(const CommandWords& words)
{
    const std::vector<Recipe>& recipes = _npc->Recipes;
    if (words.Count() < 4)
    {
        const auto productText = [](const Recipe& recipe) { return fmt::format("{},{}", recipe.Vnum, recipe.Count); };
        return SendCommand(
            fmt::format("cube r_list {} {} {}", _npc->Race, recipes.size(), Join(recipes, "/", productText)));
    }
    const size_t start = std::min<size_t>(NumberAt(words, 2), recipes.size());
    const size_t count = std::min<size_t>(NumberAt(words, 3), recipes.size() - start);
    if (!count) return;
    const std::string prices = Join(std::span(recipes).subspan(start, count), "@", PriceText);
    SendCommand(fmt::format("cube m_info {} {} {}", start, count, prices));
}

int32_t Crafting::CountOnGrid(uint32_t itemId)
{
    std::set<int32_t> bagCells; // a bag cell that is in two cells of the grid counts once
    for (const auto& [gridCell, bagCell] : _grid)
        bagCells.insert(bagCell);
    int32_t count = 0;
    for (const int32_t cell : bagCells)
        if (const GameItemData* item = _player.inventory.ItemAt(ItemPos(cell)); item && item->Vnum == itemId)
            count += item->Count;
    return count;
}

// Returns the recipe that uses everything on the grid and finds enough of it there; null if there is none.
const Recipe* Crafting::MatchingRecipe()
{
    const auto isOnGrid = [this](const GivenItem& material) { return IsOnGrid(material); };
    for (const Recipe& recipe : _npc->Recipes)
    {
        const auto isNeeded = [&](const auto& entry) {
            const GameItemData* item = _player.inventory.ItemAt(ItemPos(entry.second));
            return !item || FindBy(recipe.Materials, item->Vnum, &GivenItem::Vnum) ||
                   FindBy(recipe.OneOf, item->Vnum, &GivenItem::Vnum);
        };
        if (std::ranges::all_of(_grid, isNeeded) && std::ranges::all_of(recipe.Materials, isOnGrid) &&
            (recipe.OneOf.empty() || std::ranges::any_of(recipe.OneOf, isOnGrid)))
            return &recipe;
    }
    return nullptr;
}

bool Crafting::Craft(const Recipe& recipe)
{
    if (int64_t(recipe.Gold) > Point(POINT_GOLD)) return false;
    if (!_player.inventory.Put(recipe.Vnum, recipe.Count))
    {
        Inform(NoRoom);
        return false;
    }
    _player.inventory.Pay(recipe.Gold);
    for (const GivenItem& material : recipe.Materials)
        TakeFromGrid(material.Vnum, material.Count);
    const auto chosen =
        std::ranges::find_if(recipe.OneOf, [this](const GivenItem& material) { return IsOnGrid(material); });
    if (chosen != recipe.OneOf.end()) TakeFromGrid(chosen->Vnum, chosen->Count);
    return true;
}

void Crafting::TakeFromGrid(uint32_t itemId, uint32_t count)
{
    for (const auto& [gridCell, bagCell] : _grid)
    {
        const GameItemData* item = _player.inventory.ItemAt(ItemPos(bagCell));
        if (!count || !item || item->Vnum != itemId) continue;
        const auto taken = uint8_t(std::min<uint32_t>(count, item->Count));
        count -= _player.inventory.Take(ItemPos(bagCell), taken).Count;
    }
    // Frees the grid's cells of used up items: a later item in the same bag cell doesn't belong to the grid.
    std::erase_if(_grid, [this](const auto& entry) { return !_player.inventory.ItemAt(ItemPos(entry.second)); });
}
}
