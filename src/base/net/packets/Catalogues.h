#pragma once

// Register the packet types with the map. Each catalogue has a function and a source of its own, as each takes long to
// compile.
namespace VuriZaz
{
class PacketHeaderMap;
void RegisterAllPackets(PacketHeaderMap& map); // calls those below

void RegisterLoginPackets(PacketHeaderMap& map);
void RegisterPlayPackets(PacketHeaderMap& map);
void RegisterTradeAndCommunityPackets(PacketHeaderMap& map);
}
