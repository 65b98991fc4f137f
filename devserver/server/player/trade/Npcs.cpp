/*
 * Decides what a click on something in the world leads to. Click() sorts out gates, ore veins and
 * quest dialogs, and passes what is left to OfferServices(), which either serves the player at
 * once or asks. The question is kept in _question until ChooseService() receives the answer and
 * opens the chosen window.
 */
#include "server/player/trade/Npcs.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Npcs::Start() { On(&Npcs::Click); }

void Npcs::Click(const PacketCGOnClick& request)
{
    constexpr uint32_t FirstVein = 20047, LastVein = 20059; // races
    constexpr float GateReach = 5;                          // units
    const WorldEntity* entity = _world.FindEntity(request._vid);
    if (!entity) return;
    // Gates are handled before the check for an NPC, so they don't need one.
    if (entity->type == TYPE_WARP) return _player.travel.EnterNearbyGate(Now(), GateReach);
    const Npc* npc = entity->npc;
    if (!npc) return;
    if (npc->Race >= FirstVein && npc->Race <= LastVein) return _player.mining.Mine(*entity);
    if (_player.quests.OpenDialogOf(*npc, request._vid)) return;
    OfferServices(*npc, request._vid);
}

void Npcs::OfferServices(const Npc& npc, uint32_t vid)
{
    const bool canPayWithTokens = _player.inventory.ContainerOf(INVENTORY)->Count(NpcShop::CourtToken);
    const bool hasCourtGoods = npc.Shop.size() > 1;
    // Players without a single token aren't asked about the court's goods. They continue as with
    // any other NPC.
    if (hasCourtGoods && canPayWithTokens) return AskForService(npc, vid);
    if (npc.Recipes.empty()) return Serve(npc, vid);
    const bool onlyCrafts = npc.Shop.empty() && npc.Pages.empty();
    if (onlyCrafts) return _player.crafting.OpenGrid(npc);
    AskForService(npc, vid);
}

void Npcs::Serve(const Npc& npc, uint32_t vid)
{
    // The order is a priority: a shop hides a command, and a command hides the pages. "/storage"
    // would run the chat command "storage" here, while a text without the slash goes to the
    // client.
    if (!npc.Shop.empty())
        _player.npcShop.OpenWindow(npc, vid);
    else if (npc.Command.starts_with('/'))
        _player.chat.RunCommand(npc.Command.substr(1));
    else if (!npc.Command.empty())
        SendCommand(npc.Command);
    else
        _player.dialogs.OpenPages(npc.Pages, vid);
}

void Npcs::AskForService(const Npc& npc, uint32_t vid)
{
    _player.dialogs.Forget(); // the question replaces it
    _question = {&npc, vid};
    // The first answer must agree with ChooseService(), which also looks at whether there are
    // recipes.
    const std::string first = Token(npc.Recipes.empty() ? "SHOP_COURT" : "CRAFT_MAKE");
    const std::string second = Token(npc.Shop.empty() ? "CRAFT_TALK" : "CRAFT_GOODS");
    std::string script = fmt::format("[TITLE_IMAGE]{}[QUESTION 1;{}|2;{}|3;{}]", Token("CRAFT_ASK"), first, second,
                                     Token("SCRIBE_NOTHING"));
    _player.dialogs.SendScript(std::move(script), vid, QUEST_SKIN_NORMAL);
}

bool Npcs::ChooseService(uint8_t answer)
{
    constexpr size_t CourtTab = 1; // the tab of the shop with the goods of the court
    // Takes the question and clears it in one step, so a second answer finds none and returns
    // false.
    const auto [npc, vid] = std::exchange(_question, {});
    if (!npc) return false;
    // Clients count answers from 0, although the script numbers them from 1.
    if (answer == 0 && npc->Recipes.empty())
        _player.npcShop.OpenWindow(*npc, vid, CourtTab);
    else if (answer == 0)
        _player.crafting.OpenGrid(*npc);
    else if (answer == 1)
        Serve(*npc, vid);
    // The third answer, "nothing", opens no window but still counts as handled.
    return true;
}
}
