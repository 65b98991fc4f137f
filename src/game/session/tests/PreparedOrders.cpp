#include "PreparedOrders.h"
#include "core/CommandWords.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"

namespace GameMain::Testing
{
using DevServer::GivenItem;

// The player gains `gains` and `gold`, and loses `losses`.
static ExpectedChange Trade(const std::vector<GivenItem>& gains, int64_t gold, const std::vector<GivenItem>& losses)
{
    ItemAmounts change;
    for (const GivenItem& item : gains)
        Add(change, std::to_string(item.Vnum), item.Count);
    for (const GivenItem& item : losses)
        Add(change, std::to_string(item.Vnum), -int64_t(item.Count));
    Add(change, Gold, gold);
    return {.partner = ExpectedChange::Game, .outcomes = {change}};
}

PreparedOrder OrderPreparation::Prepare(const std::string& order)
{
    const VuriZaz::CommandWords words(order);
    const std::string& name = words[0];
    uint32_t number = 0;
    words.Read(1, number);
    for (const DevServer::Quest& quest : _world.quests)
        _character.doneQuests.insert(quest.Index); // or NPCs would open their quest dialogs

    if (name == "refill-bag")
    {
        RefillBag(number);
        return {};
    }
    if (name == "end-quest") return EndQuest(number);
    if (name == "play-cards") return PlayCards();
    if (name == "open-chest") return OpenChest();
    if (name == "craft") return Craft(number);
    if (name == "visit-trader") return VisitTrader(number);
    if (name == "receive-mail") return TakeMail();
    if (name == "receive-missed-mail") return TakeMissedMail();
    if (name == "travel") return Travel();
    if (name == "die") return {{fmt::format("@kill {}", _character.Vid())}};
    if (name == "revive") return {{"say /restart_here"}};
    return {{order}}; // needs no preparation
}

// Gives the player one of each kind of item that behaves differently. The number decides whether the bag is nearly
// full, and whether the player has as much gold as possible.
void OrderPreparation::RefillBag(uint32_t number)
{
    const bool isBagFull = number % 2 != 0, isRich = number % 5 == 0;
    const size_t freeCells = number / 2 % 3; // in a full bag
    DevServer::GameConnection& connection = Connection();
    const auto oldItems = _character.items.Items;
    for (const auto& [cell, item] : oldItems)
        if (cell < ItemSlot_Count) connection.inventory.Take(ItemPos(cell));

    const GameItemData newItems[] = {
        {.Vnum = 27001, .Count = 200},                                              // potions
        {.Vnum = 8000, .Count = 200},                                               // arrows
        {.Vnum = 27004, .Count = 30},                                               // other potions
        {.Vnum = 14, .Count = 1, .Attr = {{{APPLY_STR, 12}, {APPLY_MAX_HP, 500}}}}, // a sword with bonuses
        {.Vnum = 11210, .Count = 1, .Sockets = {28430, 1}},                         // armour with a stone
        {.Vnum = 50821, .Count = 3, .Sockets = {APPLY_STR, 5, 600}},                // dews: bonus, value, seconds
        {.Vnum = 50821, .Count = 3, .Sockets = {APPLY_STR, 9, 600}}, // stronger ones, which need a stack of their own
        {.Vnum = 50300, .Count = 1, .Sockets = {3}},                 // a book about skill 3
        {.Vnum = 25040, .Count = 5},                                 // refine scrolls
        {.Vnum = 90021, .Count = 20},                                // materials for refining
        {.Vnum = 71085, .Count = 20},                                // tools that add a bonus
        {.Vnum = 28430, .Count = 1},                                 // a stone for armour
        {.Vnum = 3000, .Count = 1}};                                 // a sword three cells high
    for (const GameItemData& item : newItems)
        connection.inventory.Put({item});

    if (isBagFull)
    {
        const GameItemData& smallItem = newItems[0];
        size_t i = 0;
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
        {
            if (!_character.items.HasRoom(cell, smallItem.Vnum) || i++ < freeCells) continue;
            GameItemData item = newItems[i % std::size(newItems)];
            if (!_character.items.HasRoom(cell, item.Vnum)) item = smallItem;
            item.Count = uint8_t(1 + i % item.Count);
            connection.inventory.Put(ItemPos(cell), item);
        }
    }
    connection.SetPoint(POINT_GOLD, isRich ? int32_t(INT32_MAX - number % 1000) : 200'000);
}

PreparedOrder OrderPreparation::EndQuest(uint32_t number)
{
    std::vector<const DevServer::Quest*> quests;
    for (const DevServer::Quest& quest : _world.quests)
        if (quest.Level) quests.push_back(&quest); // a main quest, which ends after one answer to its NPC
    const DevServer::Quest& quest = *quests[number % quests.size()];
    const DevServer::DialogPage& lastPage = quest.Pages.back();
    Connection().quests.Restart(quest.Index);
    for (const DevServer::Kills& kills : lastPage.Kills)
        _character.kills[{quest.Index, kills.Race}] = kills.Count;
    _character.objectives.insert(lastPage.Did);
    GiveItems(lastPage.Needs);
    return {{ClickNpc(quest.Race), "answer-dialog 0"}, Trade(lastPage.Items, lastPage.Gold, lastPage.Needs)};
}

PreparedOrder OrderPreparation::PlayCards() // and gives up at once, for the smallest prize
{
    constexpr uint32_t Deck = 79505, Potion = 27001;
    constexpr int32_t Price = 30'000;
    GiveItems({{Deck, 2}}); // one more than is used: a full bag stays full, and the prize may find no room
    if (!FindCell(Deck) || _character.points[POINT_GOLD] < Price) return {};
    ExpectedChange expected = Trade({{Potion, 10}}, -Price, {{Deck}});
    expected.isCertain = true;
    return {{"say /cards o", "say /cards e"}, expected};
}

PreparedOrder OrderPreparation::OpenChest()
{
    constexpr uint32_t Chest = 50010;
    GiveItems({{Chest}});
    const auto cell = FindCell(Chest);
    if (!cell) return {};
    std::vector<GivenItem> contents;
    for (Json& item : DevServer::Entries(_world.web["chests"][std::to_string(Chest)]))
        contents.push_back({.Vnum = uint32_t(DevServer::Number(item, "itemId")),
                            .Count = uint32_t(DevServer::Number(item, "quantity"))});
    return {{fmt::format("use-cell {}", *cell)}, Trade(contents, 0, {{Chest}})};
}

PreparedOrder OrderPreparation::Craft(uint32_t number)
{
    constexpr uint32_t Smith = 20016; // race of the smith's apprentice
    const DevServer::Npc& smith = *FindBy(_world.npcs, Smith, &DevServer::Npc::Race);
    const DevServer::Recipe& recipe = smith.Recipes[number % smith.Recipes.size()];
    std::vector<GivenItem> materials = recipe.Materials;
    if (!recipe.OneOf.empty()) materials.push_back(recipe.OneOf.front());
    GiveItems(materials);

    PreparedOrder craft{{ClickNpc(Smith), "answer-dialog 0"}};
    for (size_t i = 0; i < materials.size(); ++i)
    {
        const auto cell = FindCell(materials[i].Vnum);
        if (!cell) return {}; // the bag was full, and the other materials may be enough for another recipe
        craft.steps.push_back(fmt::format("say /cube add {} {}", i, *cell));
    }
    craft.steps.push_back("say /cube make");
    craft.steps.push_back("say /cube close");
    craft.expected = Trade({{recipe.Vnum, recipe.Count}}, -int64_t(recipe.Gold), materials);
    return craft;
}

PreparedOrder OrderPreparation::VisitTrader(uint32_t number)
{
    constexpr uint32_t FirstTrader = 9001, TraderCount = 3; // races
    return {{ClickNpc(FirstTrader + number % TraderCount)}};
}

PreparedOrder OrderPreparation::TakeMail()
{
    Connection().mailbox.SendMail({.Title = "Pay", .Rewards = {{27001, 150}, {3000, 1}}});
    return {{"take-mail"}};
}

PreparedOrder OrderPreparation::TakeMissedMail() // which came while the player was away
{
    const auto isOwner = [this](const DevServer::Account& account) {
        return std::ranges::any_of(account.characters,
                                   [this](const auto& character) { return &character == &_character; });
    };
    std::ranges::find_if(_world.accounts, isOwner)->AddMail({.Title = "Pay", .Rewards = {{27001, 150}, {3000, 1}}});
    return {{"log-in-again", "take-mail"}};
}

PreparedOrder OrderPreparation::Travel() // to another map and back
{
    if (_character.points[POINT_HP] <= 0) return {}; // a dead player would revive in their village
    return {{"@warp map_b1/square", "wait-for-map map_b1", "@warp map_a1/square", "wait-for-map map_a1"}};
}

// ---- helpers

DevServer::GameConnection& OrderPreparation::Connection() const { return *_world.FindByVid(_character.Vid()).player; }

void OrderPreparation::GiveItems(const std::vector<GivenItem>& items)
{
    for (const GivenItem& item : items)
        Connection().inventory.Put(item.Vnum, item.Count);
}

std::string OrderPreparation::ClickNpc(uint32_t race) const
{
    return fmt::format("click {}", _world.FindNpc(race)->Vid());
}

std::optional<int32_t> OrderPreparation::FindCell(uint32_t itemId) const
{
    for (const auto& [cell, item] : _character.items.Items)
        if (cell < ItemSlot_Count && item.Vnum == itemId) return cell;
    return {};
}
}
