#include "net/packets/Catalogues.h"

namespace VuriZaz
{
void RegisterAllPackets(PacketHeaderMap& map)
{
    RegisterLoginPackets(map);
    RegisterPlayPackets(map);
    RegisterTradeAndCommunityPackets(map);
}
}
