#include "net/PacketHeaderMap.h"
#include "net/packets/Catalogues.h"
#include "net/packets/TradeAndCommunityCatalogue.h"

namespace VuriZaz
{
void RegisterTradeAndCommunityPackets(PacketHeaderMap& map) { AddTradeAndCommunityPackets(map); }
}
