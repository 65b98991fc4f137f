#include "net/PacketHeaderMap.h"
#include "net/packets/Catalogues.h"
#include "net/packets/TradeCatalogue.h"

namespace VuriZaz
{
void RegisterTradePackets(PacketHeaderMap& map) { AddTradePackets(map); }
}
