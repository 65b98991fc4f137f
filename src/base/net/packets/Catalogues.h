#pragma once

// One line for each catalogue of records, here and in Catalogues.cpp. Their sources stand apart, as each takes long to compile.
namespace VuriZaz
{
class PacketHeaderMap;
void RegisterAllPackets(PacketHeaderMap& map);

void RegisterLoginPackets(PacketHeaderMap& map);
void RegisterPlayPackets(PacketHeaderMap& map);
void RegisterTradePackets(PacketHeaderMap& map);
}
