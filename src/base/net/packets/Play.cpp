#include "net/PacketHeaderMap.h"
#include "net/packets/Catalogues.h"
#include "net/packets/PlayCatalogue.h"

namespace VuriZaz
{
void RegisterPlayPackets(PacketHeaderMap& map) { AddPlayPackets(map); }
}
