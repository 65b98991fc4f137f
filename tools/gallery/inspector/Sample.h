#pragma once
#include "net/packets/GCItems.h"
#include <vector>

namespace GameMain
{
class GameNetworkStream;
enum class EnumMainMenu : int32_t;
}
namespace DevServer
{
class GameConnection;
}

// The world of the local server as JSON. The account "corvane" has items of each kind. The types of
// attributes are EnumApplyTypes.
extern const char* const SampleWorld;
inline constexpr uint32_t SamplePartner = 2001;           // VID of the trade partner
inline constexpr uint32_t LastSampleItem = 22000;         // item ID; the other items arrive before it
std::vector<VuriZaz::EquipmentItemSet> SampleEquipment(); // of the trade partner

// Sends requests of the player: puts on equipment, and fills the belt and the quick slots.
void UseSampleItems(GameMain::GameNetworkStream& game, DevServer::GameConnection& server);
inline constexpr int32_t LastQuickSlot = 8; // is filled last

// Sends the player packets about chat, a quest, party, guild and trade, as if other players were there.
void SendSampleData(DevServer::GameConnection& server);

void OpenStorage(GameMain::EnumMainMenu menu); // Mall, or else the player's own storage
