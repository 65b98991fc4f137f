#include "net/PacketHeaderMap.h"
#include "net/packets/Catalogues.h"
#include "net/packets/LoginCatalogue.h"
#include <charconv>

namespace VuriZaz
{
void RegisterLoginPackets(PacketHeaderMap& map) { AddLoginPackets(map); }

uint32_t PacketCGClientVersion::VersionNumber(std::string_view version)
{
    uint32_t major = 0, minor = 0;
    const char* end = version.data() + version.size();
    const auto first = std::from_chars(version.data(), end, major);
    if (first.ec != std::errc() || first.ptr == end || *first.ptr != '.' ||
        std::from_chars(first.ptr + 1, end, minor).ec != std::errc())
        throw PacketError("No version number: " + std::string(version));
    return major * 1000 + minor;
}
}
