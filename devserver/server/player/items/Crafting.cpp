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
    if (const Recipe* recipe = MatchingRecipe(CellsOnGrid()))
        SendCommand(fmt::format("cube info {} {} {}", recipe->Gold, recipe->Vnum, recipe->Count));
}

void Crafting::CraftFromGrid(bool isRepeated)
{
    BagCells cells = CellsOnGrid();
    const Recipe* recipe = MatchingRecipe(cells);
    if (isRepeated) cells = CellsWithSameItems(std::move(cells)); // clients put only enough for one product on the grid
    uint32_t timesMade = 0;
    while (recipe && Craft(*recipe, cells))
    {
        ++timesMade;
        if (!isRepeated || MatchingRecipe(cells) != recipe) break;
    }
    if (!timesMade) return SendCommand("cube fail");
    // A later item in the bag cell of a used up one doesn't belong to the grid.
    std::erase_if(_grid, [&](const auto& entry) { return !std::ranges::count(cells, entry.second); });
    const uint32_t count = timesMade * recipe->Count;
    _player.inventory.ReportReceived(recipe->Vnum, count);
    SendCommand(fmt::format("cube success {} {}", recipe->Vnum, count));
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

Crafting::BagCells Crafting::CellsOnGrid()
{
    BagCells cells;
    for (const auto& [gridCell, bagCell] : _grid)
        if (_player.inventory.ItemAt(ItemPos(bagCell)) && !std::ranges::count(cells, bagCell)) cells.push_back(bagCell);
    return cells;
}

Crafting::BagCells Crafting::CellsWithSameItems(BagCells cells)
{
    std::set<uint32_t> kinds;
    for (const int32_t cell : cells)
        kinds.insert(_player.inventory.ItemAt(ItemPos(cell))->Vnum);
    for (const auto& [cell, item] : _player.inventory.ContainerOf(INVENTORY)->Items)
        if (cell < ItemSlot_Count && kinds.contains(item.Vnum) && !std::ranges::count(cells, cell))
            cells.push_back(cell);
    return cells;
}

bool Crafting::HaveEnough(const BagCells& cells, const GivenItem& material)
{
    uint32_t count = 0;
    for (const int32_t cell : cells)
        if (const GameItemData& item = *_player.inventory.ItemAt(ItemPos(cell)); item.Vnum == material.Vnum)
            count += item.Count;
    return count >= material.Count;
}

// Returns the recipe that uses all kinds of items in these cells and finds enough of each.
const Recipe* Crafting::MatchingRecipe(const BagCells& cells)
{
    const auto hasEnough = [&](const GivenItem& material) { return HaveEnough(cells, material); };
    for (const Recipe& recipe : _npc->Recipes)
    {
        const auto isNeeded = [&](int32_t cell) {
            const uint32_t itemId = _player.inventory.ItemAt(ItemPos(cell))->Vnum;
            return FindBy(recipe.Materials, itemId, &GivenItem::Vnum) || FindBy(recipe.OneOf, itemId, &GivenItem::Vnum);
        };
        if (std::ranges::all_of(cells, isNeeded) && std::ranges::all_of(recipe.Materials, hasEnough) &&
            (recipe.OneOf.empty() || std::ranges::any_of(recipe.OneOf, hasEnough)))
            return &recipe;
    }
    return nullptr;
}

bool Crafting::Craft(const Recipe& recipe, BagCells& cells)
{
    if (int64_t(recipe.Gold) > Point(POINT_GOLD)) return false;
    if (!_player.inventory.Put(recipe.Vnum, recipe.Count, {.isSilent = true}))
    {
        Inform(NoRoom);
        return false;
    }
    _player.inventory.Pay(recipe.Gold);
    for (const GivenItem& material : recipe.Materials)
        Use(material, cells);
    const auto chosen =
        std::ranges::find_if(recipe.OneOf, [&](const GivenItem& material) { return HaveEnough(cells, material); });
    if (chosen != recipe.OneOf.end()) Use(*chosen, cells);
    return true;
}

void Crafting::Use(const GivenItem& material, BagCells& cells)
{
    uint32_t missing = material.Count;
    for (const int32_t cell : cells)
    {
        const GameItemData& item = *_player.inventory.ItemAt(ItemPos(cell));
        if (!missing || item.Vnum != material.Vnum) continue;
        missing -= _player.inventory.Take(ItemPos(cell), uint8_t(std::min<uint32_t>(missing, item.Count))).Count;
    }
    std::erase_if(cells, [this](int32_t cell) { return !_player.inventory.ItemAt(ItemPos(cell)); });
}
}
