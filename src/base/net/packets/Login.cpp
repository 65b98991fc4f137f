#include "net/PacketHeaderMap.h"
#include "net/packets/Catalogues.h"
#include "net/packets/LoginCatalogue.h"
#include <charconv>

namespace VuriZaz
{
// In a source of its own, as this call instantiates the readers of all these packets, which takes long to compile.
void RegisterLoginPackets(PacketHeaderMap& map) { AddLoginPackets(map); }

uint32_t PacketCGClientVersion::VersionNumber(std::string_view version)
{
    uint32_t major = 0, minor = 0;
    const char* end = version.data() + version.size();
    const auto [point, majorError] = std::from_chars(version.data(), end, major);
    const bool hasPoint = majorError == std::errc() && point != end && *point == '.';
    if (!hasPoint || std::from_chars(point + 1, end, minor).ec != std::errc())
        throw PacketError("No version number: " + std::string(version));
    return major * 1000 + minor;
}
}
