#pragma once

// Each catalogue of records has a line here and in Catalogues.cpp. Their sources are separate, as each takes long to
// compile.
namespace VuriZaz
{
class PacketHeaderMap;
void RegisterAllPackets(PacketHeaderMap& map);

void RegisterLoginPackets(PacketHeaderMap& map);
void RegisterPlayPackets(PacketHeaderMap& map);
void RegisterTradeAndCommunityPackets(PacketHeaderMap& map);
}
