#include "model/events/LoginEvents.h"
#include "net/packets/CGLogin.h"
#include "net/packets/GCCommunity.h"
#include "runtime/Find.h"
#include "session/GameNetworkStream.h"

// Creating, deleting, renaming and selecting the characters of the account.
namespace GameMain
{
bool GameNetworkStream::SendSelectEmpirePacket(EnumEmpire empire)
{
    if (!SendOrLog(PacketCGEmpire{empire}, "GameNetworkStream.SendSelectEmpirePacket - Error")) return false;
    _empireId = empire;
    return true;
}

bool GameNetworkStream::SendCreateCharacterPacket(uint8_t index, const std::string& name, uint8_t race, uint8_t shape,
                                                  uint8_t statVit, uint8_t statInt, uint8_t statStr, uint8_t statDex)
{
    return SendOrLog(PacketCGPlayerCreate{index, name, race, shape, statVit, statInt, statStr, statDex},
                     "GameNetworkStream.SendCreateCharacterPacket - Error");
}

bool GameNetworkStream::SendDestroyCharacterPacket(uint8_t index, const std::string& code)
{
    return SendOrLog(PacketCGDestroyCharacter{index, code}, "GameNetworkStream.SendDestroyCharacterPacket - Error");
}

bool GameNetworkStream::SendSelectCharacterPacket(uint8_t slot)
{
    return SendOrLog(PacketCGPlayerSelect{slot}, "GameNetworkStream.SendSelectCharacterPacket - Error");
}

void GameNetworkStream::ConnectGameServer(uint8_t slot)
{
    DirectEnterMode_Set(slot);
    BeginConnect(GetAccountCharacterSlotDataStr(slot, ACCOUNT_CHARACTER_SLOT_ADDR),
                 uint16_t(GetAccountCharacterSlotData(slot, ACCOUNT_CHARACTER_SLOT_PORT)));
}

// ---- replies

// Returns null and logs an error if there is no such slot. The text names the packet of a new character, but is also
// logged when one is deleted.
SimplePlayerInformation* GameNetworkStream::FindCharacterSlot(uint8_t slot)
{
    auto& slots = _characters.SimplePlayerInformation;
    if (slot < slots.size()) return &slots[slot];
    Log::Error("NetworkStream.RecvPlayerCreateSuccessPacket - OUT OF RANGE SLOT({0}) > PLAYER_PER_ACCOUNT({1})", slot,
               slots.size());
    return nullptr;
}

template<> void GameNetworkStream::Recv(const PacketGCPlayerCreateSuccess& packet)
{
    SimplePlayerInformation* slot = FindCharacterSlot(packet.AccountCharacterSlot);
    if (!slot) return;
    *slot = packet.SimplePlayerInformation;
    LoginEvents::Instance().OnCreateSuccess();
}

template<> void GameNetworkStream::Recv(const PacketGCCreateFailure& packet)
{
    LoginEvents::Instance().OnCreateFailure(packet.Type);
}

template<> void GameNetworkStream::Recv(const PacketGCDestroyCharacterSuccess& packet)
{
    SimplePlayerInformation* slot = FindCharacterSlot(packet.AccountIndex);
    if (!slot) return;
    LoginEvents::Instance().OnDeleteSuccess(packet.AccountIndex, slot->Id);
    *slot = {};
    _characters.GuildIds[packet.AccountIndex] = 0;
    _characters.GuildNames[packet.AccountIndex] = {};
}

template<> void GameNetworkStream::Recv(const PacketGCPlayerDeleteWrongSocialId&)
{
    LoginEvents::Instance().OnDeleteFailure();
}

template<> void GameNetworkStream::Recv(const PacketGCChangeName& packet)
{
    constexpr int32_t UnknownCharacter = 100; // reason of the failure
    SimplePlayerInformation* character =
        FindBy(_characters.SimplePlayerInformation, packet.PID, &SimplePlayerInformation::Id);
    if (!character) return LoginEvents::Instance().OnCreateFailure(UnknownCharacter);
    character->Name = packet.Name;
    character->ChangeName = false;
    LoginEvents::Instance().OnChangeName(packet.PID, packet.Name);
}

void GameNetworkStream::RegisterSelectHandlers()
{
    On<PacketGCPlayerCreateSuccess>({Phase_Select});
    On<PacketGCCreateFailure>({Phase_Select});
    On<PacketGCDestroyCharacterSuccess>({Phase_Select});
    On<PacketGCPlayerDeleteWrongSocialId>({Phase_Select});
    On<PacketGCChangeName>({Phase_Select});
}
}
