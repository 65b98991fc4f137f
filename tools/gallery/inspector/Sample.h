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

// A world with something of each kind for the player "corvane", and a trade partner.
extern const char* const SampleWorld;
inline constexpr uint32_t SamplePartner = 2001, LastSampleItem = 22000;
std::vector<VuriZaz::EquipmentItemSet> SampleGear(); // the partner's equipment

// These fill a session with data: first by requests of the player, then by packets for events that other players would
// cause.
inline constexpr int32_t LastQuickSlot = 8; // the last that is filled
void UseItems(GameMain::GameNetworkStream& game, DevServer::GameConnection& server);
void TellSample(DevServer::GameConnection& server);
void OpenStorage(GameMain::EnumMainMenu which); // the player's or the mall's
