#include "net/PacketHeaderMap.h"
#include "net/packets/CGLogin.h"
#include "net/packets/Catalogues.h"
#include "net/packets/GCLogin.h"
#include <charconv>

namespace VuriZaz
{
void RegisterLoginPackets(PacketHeaderMap& map)
{
    map.Add<PacketCGHandshake, PacketCGTimeSync, PacketCGKeyAgreement, PacketCGPong, PacketCGClientVersion, PacketCGLogin3, PacketCGLogin2, PacketCGEmpire,
            PacketCGPlayerCreate, PacketCGDestroyCharacter, PacketCGPlayerSelect, PacketCGEnterGame>();
    map.Add<PacketGCHandshake, PacketGCBlank, PacketKeyAgreement, PacketKeyAgreementCompleted, PacketGCPhase, PacketGCPing, PacketGCAuthSuccess,
            PacketGCLoginSuccess, PacketGCLoginFailure, PacketGCLoginKey, PacketGCEmpire, PacketGCPlayerCreateSuccess, PacketGCCreateFailure,
            PacketGCDestroyCharacterSuccess, PacketGCChangeName, PacketGCMainCharacter, PacketGCMainCharacter2_EMPIRE, PacketGCMainCharacter3_BGM,
            PacketGCMainCharacter4_BGM_VOL>();
    map.AddUnder<PacketGCBlank>(Opcode::HEADER_GC_NONE);
    map.AddUnder<PacketGCLoginSuccess>(Opcode::HEADER_GC_LOGIN_SUCCESS3);
}

uint32_t PacketCGClientVersion::VersionNumber(std::string_view version)
{
    uint32_t major = 0, minor = 0;
    const char* end = version.data() + version.size();
    const auto first = std::from_chars(version.data(), end, major);
    if (first.ec != std::errc() || first.ptr == end || *first.ptr != '.' || std::from_chars(first.ptr + 1, end, minor).ec != std::errc())
        throw PacketError("No version number: " + std::string(version));
    return major * 1000 + minor;
}
}
