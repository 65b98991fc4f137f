#include "server/player/items/Crafting.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
std::string Join(const auto& things, std::string_view between, auto write)
{
    std::string all;
    for (const auto& thing : things)
        all += (all.empty() ? "" : std::string(between)) + write(thing);
    return all;
}

std::string Write(const GivenItem& item) { return fmt::format("{},{}", item.Vnum, item.Count); }

std::string WriteMaterials(const Recipe& recipe)
{
    std::string all = Join(recipe.Materials, "&", Write);
    if (!recipe.OneOf.empty()) all += (all.empty() ? "" : "&") + Join(recipe.OneOf, "|", Write);
    return recipe.Gold ? fmt::format("{}/{}", all, recipe.Gold) : all;
}
}

void Crafting::Start()
{
    OnCommand("cube", [this](const CommandWords& words) { Answer(words); });
}

void Crafting::OpenGrid(const Npc& npc)
{
    _npc = &npc;
    _cells.clear();
    SendCommand(fmt::format("cube open {}", npc.Race));
}

void Crafting::Answer(const CommandWords& words)
{
    constexpr uint32_t Places = 24;
    const std::string& what = words[1];
    if (what == "close") _npc = nullptr;
    if (!_npc) return;
    if (what == "r_info")
        SendRecipes(words);
    else if (what == "del")
        _cells.erase(NumberAt(words, 2));
    else if (what == "add")
    {
        if (NumberAt(words, 2) < Places && NumberAt(words, 3) < uint32_t(ItemSlot_Count))
            _cells[NumberAt(words, 2)] = int32_t(NumberAt(words, 3));
        if (const Recipe* recipe = FittingRecipe())
            SendCommand(fmt::format("cube info {} {} {}", recipe->Gold, recipe->Vnum, recipe->Count));
    }
    else if (what == "make")
    {
        const Recipe* recipe = FittingRecipe();
        const bool isForAll = words.Last() == "all";
        if (isForAll) // clients lay only as many stacks as one product needs
            for (const auto& [cell, item] : _player.inventory.ContainerOf(INVENTORY)->Items)
                if (cell < ItemSlot_Count && CountLaid(item.Vnum)) _cells[Places + uint32_t(cell)] = cell;
        uint32_t made = 0;
        while (recipe && Make(*recipe) && ++made && isForAll && FittingRecipe() == recipe)
        {
        }
        std::erase_if(_cells, [](const auto& laid) { return laid.first >= Places; });
        SendCommand(made ? fmt::format("cube success {} {}", recipe->Vnum, made * recipe->Count) : "cube fail");
    }
}

void Crafting::SendRecipes(const CommandWords& words)
{
    const std::vector<Recipe>& recipes = _npc->Recipes;
    if (words.Count() < 4)
    {
        const std::string list =
            Join(recipes, "/", [](const Recipe& recipe) { return fmt::format("{},{}", recipe.Vnum, recipe.Count); });
        return SendCommand(fmt::format("cube r_list {} {} {}", _npc->Race, recipes.size(), list));
    }
    const size_t start = std::min<size_t>(NumberAt(words, 2), recipes.size()),
                 count = std::min<size_t>(NumberAt(words, 3), recipes.size() - start);
    if (count)
        SendCommand(fmt::format("cube m_info {} {} {}", start, count,
                                Join(std::span(recipes).subspan(start, count), "@", WriteMaterials)));
}

int32_t Crafting::CountLaid(uint32_t vnum)
{
    std::set<int32_t> cells; // a cell that was laid twice counts once
    for (const auto& [place, cell] : _cells)
        cells.insert(cell);
    int32_t count = 0;
    for (const int32_t cell : cells)
        if (const GameItemData* item = _player.inventory.ItemAt(ItemPos(cell)); item && item->Vnum == vnum)
            count += item->Count;
    return count;
}

// Returns the recipe that uses everything on the grid and finds enough of it there; null if there is none.
const Recipe* Crafting::FittingRecipe()
{
    const auto isLaid = [&](const GivenItem& item) { return CountLaid(item.Vnum) >= int32_t(item.Count); };
    for (const Recipe& recipe : _npc->Recipes)
    {
        const auto belongs = [&](const auto& entry) {
            const GameItemData* item = _player.inventory.ItemAt(ItemPos(entry.second));
            const auto names = [&](const auto& list) {
                return std::ranges::count(list, item->Vnum, &GivenItem::Vnum) > 0;
            };
            return !item || names(recipe.Materials) || names(recipe.OneOf);
        };
        if (std::ranges::all_of(_cells, belongs) && std::ranges::all_of(recipe.Materials, isLaid) &&
            (recipe.OneOf.empty() || std::ranges::any_of(recipe.OneOf, isLaid)))
            return &recipe;
    }
    return nullptr;
}

bool Crafting::Make(const Recipe& recipe)
{
    if (int64_t(recipe.Gold) > Point(POINT_GOLD)) return false;
    if (!_player.inventory.Give(recipe.Vnum, recipe.Count))
    {
        Inform(NoRoom);
        return false;
    }
    _player.inventory.Pay(recipe.Gold);
    for (const GivenItem& material : recipe.Materials)
        TakeLaid(material.Vnum, material.Count);
    const auto other = std::ranges::find_if(
        recipe.OneOf, [&](const GivenItem& item) { return CountLaid(item.Vnum) >= int32_t(item.Count); });
    if (other != recipe.OneOf.end()) TakeLaid(other->Vnum, other->Count);
    return true;
}

void Crafting::TakeLaid(uint32_t vnum, uint32_t count)
{
    for (const auto& [place, cell] : _cells)
        if (const GameItemData* item = _player.inventory.ItemAt(ItemPos(cell)); count && item && item->Vnum == vnum)
            count -= _player.inventory.GiveAway(ItemPos(cell), uint8_t(std::min<uint32_t>(count, item->Count))).Count;
    // a product in an emptied cell isn't laid.
    std::erase_if(_cells, [this](const auto& laid) { return !_player.inventory.ItemAt(ItemPos(laid.second)); });
}
}
