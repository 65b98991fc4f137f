#include "net/packets/CGPlay.h"
#include "session/GameRequests.h"

namespace GameMain
{
bool GameRequests::SendScriptAnswerPacket(uint8_t id)
{
    return Ask(PacketCGScriptAnswer{id}, "SendScriptAnswerPacket Packet Error");
}
bool GameRequests::SendScriptButtonPacket(int32_t id)
{
    return Ask(PacketCGScriptButton{id}, "GameNetworkStream.SendScriptButtonPacket - ERROR");
}

bool GameRequests::SendQuestInputStringPacket(const std::string& text)
{
    return Ask(PacketCGQuestInputString{text}, "SendQuestInputStringPacket Packet Error");
}

bool GameRequests::SendQuestConfirmPacket(uint32_t pid, bool accept)
{
    Log::Info(" GameNetworkStream.SendQuestConfirmPacket: {}, {}", pid, accept);
    return Ask(PacketCGQuestConfirm{pid, accept}, "GameNetworkStream.SendQuestConfirmPacket - ERROR");
}

bool GameRequests::SendScriptSelectItemPacket(uint16_t slotPos)
{
    return Ask(PacketCGScriptSelectItem{slotPos}, "SendScriptSelectItemPacket Error");
}

bool GameRequests::SendScriptEventRewardSelectPacket(uint8_t index)
{
    return !CanActMainInstance() ||
           Ask(PacketCGQuestRewardSelect{index}, "GameNetworkStream.SendScriptEventRewardSelectPacket - ERROR");
}
}
