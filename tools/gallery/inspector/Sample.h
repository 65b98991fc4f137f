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
class GameVisitor;
}

// A world with something of each kind for the player "corvane", and who trades with him.
extern const char* const SampleWorld;
inline constexpr uint32_t SamplePartner = 2001, LastSampleItem = 22000;
std::vector<VuriZaz::EquipmentItemSet> SampleGear(); // what he wears

// What a session has seen after a while: first the player asks, then the server tells what nobody else is there to cause.
inline constexpr int32_t LastQuickSlot = 8; // the last that is filled
void UseItems(GameMain::GameNetworkStream& game, DevServer::GameVisitor& server);
void TellSample(DevServer::GameVisitor& server);
void OpenStorage(GameMain::EnumMainMenu which); // the player's or the mall's
