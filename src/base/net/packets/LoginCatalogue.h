#pragma once
#include "net/packets/CGLogin.h"
#include "net/packets/GCLogin.h"

namespace VuriZaz
{
// Adds the packets of login and character selection. `map` is a PacketHeaderMap, or has the same Add functions.
void AddLoginPackets(auto& map)
{
    map.template Add<PacketCGHandshake, PacketCGTimeSync, PacketCGKeyAgreement, PacketCGPong, PacketCGClientVersion,
                     PacketCGLogin3, PacketCGLogin2, PacketCGEmpire, PacketCGPlayerCreate, PacketCGDestroyCharacter,
                     PacketCGPlayerSelect, PacketCGEnterGame>();
    map.template Add<PacketGCHandshake, PacketGCBlank, PacketKeyAgreement, PacketKeyAgreementCompleted, PacketGCPhase,
                     PacketGCPing, PacketGCAuthSuccess, PacketGCLoginSuccess, PacketGCLoginFailure, PacketGCLoginKey,
                     PacketGCEmpire, PacketGCPlayerCreateSuccess, PacketGCCreateFailure,
                     PacketGCDestroyCharacterSuccess, PacketGCChangeName, PacketGCMainCharacter,
                     PacketGCMainCharacter2_EMPIRE, PacketGCMainCharacter3_BGM, PacketGCMainCharacter4_BGM_VOL>();
    // These types have a second header. HEADER_GC_NONE is here for GetSize() only: a received one is skipped.
    map.template AddWithHeader<PacketGCBlank>(Opcode::HEADER_GC_NONE);
    map.template AddWithHeader<PacketGCLoginSuccess>(Opcode::HEADER_GC_LOGIN_SUCCESS3);
}
}
