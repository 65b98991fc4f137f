#include "net/PacketHeaderMap.h"
#include "net/packets/Catalogues.h"
#include "net/packets/TradeAndCommunityCatalogue.h"

namespace VuriZaz
{
// In a source of its own, as this call instantiates the readers of all these packets, which takes long to compile.
void RegisterTradeAndCommunityPackets(PacketHeaderMap& map) { AddTradeAndCommunityPackets(map); }
}
