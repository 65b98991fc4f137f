#include "net/packets/CGPlay.h"
#include "session/GameRequests.h"

namespace GameMain
{
bool GameRequests::SendScriptAnswerPacket(uint8_t id)
{
    return SendOrLog(PacketCGScriptAnswer{id}, "SendScriptAnswerPacket Packet Error");
}
bool GameRequests::SendScriptButtonPacket(int32_t id)
{
    return SendOrLog(PacketCGScriptButton{id}, "GameNetworkStream.SendScriptButtonPacket - ERROR");
}

bool GameRequests::SendQuestInputStringPacket(const std::string& text)
{
    return SendOrLog(PacketCGQuestInputString{text}, "SendQuestInputStringPacket Packet Error");
}

bool GameRequests::SendQuestConfirmPacket(uint32_t pid, bool accept)
{
    Log::Info(" GameNetworkStream.SendQuestConfirmPacket: {}, {}", pid, accept);
    return SendOrLog(PacketCGQuestConfirm{pid, accept}, "GameNetworkStream.SendQuestConfirmPacket - ERROR");
}

bool GameRequests::SendScriptSelectItemPacket(uint16_t slotPos)
{
    return SendOrLog(PacketCGScriptSelectItem{slotPos}, "SendScriptSelectItemPacket Error");
}

bool GameRequests::SendScriptEventRewardSelectPacket(uint8_t index)
{
    return SendIfCanAct(PacketCGQuestRewardSelect{index},
                        "GameNetworkStream.SendScriptEventRewardSelectPacket - ERROR");
}
}
