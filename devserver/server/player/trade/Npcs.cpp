#include "server/player/trade/Npcs.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCItems.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Npcs::Start() { On(&Npcs::Click); }

void Npcs::Click(const PacketCGOnClick& request)
{
    const WorldEntity* entity = _world.FindEntity(request._vid);
    const Npc* npc = entity ? entity->npc : nullptr;
    constexpr uint32_t FirstVein = 20047, LastVein = 20059;
    constexpr float ArmLength = 5;
    if (entity && entity->type == TYPE_WARP) return _player.travel.EnterNearbyGate(Now(), ArmLength);
    if (!npc) return;
    if (npc->Race >= FirstVein && npc->Race <= LastVein) return _player.mining.Start(*entity);
    if (_player.quests.SpeakTo(*npc, request._vid)) return;
    if (npc->Shop.size() > 1 && _player.inventory.ContainerOf(INVENTORY)->Count(NpcShop::CourtToken))
        AskWhatIsWanted(*npc, request._vid);
    else if (npc->Recipes.empty())
        Serve(*npc, request._vid);
    else if (npc->Shop.empty() && npc->Pages.empty())
        _player.crafting.OpenGrid(*npc);
    else
        AskWhatIsWanted(*npc, request._vid);
}

void Npcs::Serve(const Npc& npc, uint32_t vid)
{
    if (!npc.Shop.empty())
        _player.npcShop.OpenWindow(npc, vid);
    else if (npc.Command.starts_with('/'))
        _player.chat.RunCommand(npc.Command.substr(1));
    else if (!npc.Command.empty())
        SendCommand(npc.Command);
    else
        _player.dialogs.OpenPages(npc.Pages, vid);
}

void Npcs::AskWhatIsWanted(const Npc& npc, uint32_t vid)
{
    _player.dialogs.Close();
    _asking = {&npc, vid};
    const std::string other = Token(npc.Shop.empty() ? "CRAFT_TALK" : "CRAFT_GOODS");
    const std::string first = Token(npc.Recipes.empty() ? "SHOP_COURT" : "CRAFT_MAKE");
    _player.dialogs.SendScript(fmt::format("[TITLE_IMAGE]{}[QUESTION 1;{}|2;{}|3;{}]", Token("CRAFT_ASK"), first, other,
                                           Token("SCRIBE_NOTHING")),
                               vid, QUEST_SKIN_NORMAL);
}

bool Npcs::AnswerWhatIsWanted(uint8_t answer)
{
    const auto [npc, vid] = std::exchange(_asking, {});
    if (!npc) return false;
    if (answer == 0 && npc->Recipes.empty())
        _player.npcShop.OpenWindow(*npc, vid, 1);
    else if (answer == 0)
        _player.crafting.OpenGrid(*npc);
    else if (answer == 1)
        Serve(*npc, vid);
    return true;
}
}
