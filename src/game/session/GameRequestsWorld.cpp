#include "core/Timer.h"
#include "entities/IGameEntity.h"
#include "entities/Rotation.h"
#include "machine/Random.h"
#include "model/GamePlayer.h"
#include "net/packets/CGPlay.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "runtime/Numbers.h"
#include "session/GameRequests.h"
#include "world/MapManager.h"

namespace GameMain
{
constexpr int32_t DegreesPerStep = 5; // packets have rotations in such steps, to fit into a byte

bool GameRequests::CanActMainInstance()
{
    const Ref<IGameEntity> main = GamePlayer::Instance().GetMainActor();
    return main && !main->IsSoul() && main->CanAct();
}

bool GameRequests::SendCharacterStatePacket(glm::vec3 destination, float rotation, uint8_t func, uint8_t arg)
{
    if (!CanActMainInstance()) return true;
    if (!_castId) _castId = uint32_t(Random::Int(1, 9'999'999)); // any first number
    if (func == FUNC_COMBO) _castId++;
    const float degrees = ServerRotation(rotation);
    const glm::vec2 global = MapManager::Instance().LocalToGlobalPosition({destination.x, destination.z});
    const PacketCGMove move{.Func = func,
                            .Arg = arg,
                            .Rotation = uint8_t(Truncate<int32_t>(degrees / DegreesPerStep)),
                            .X = Truncate<int32_t>(global.x),
                            .Y = Truncate<int32_t>(global.y),
                            .Time = ElapsedTimer::GetServerTime(),
                            .CastId = func == FUNC_COMBO ? _castId : 0};
    if (Send(move)) return true;
    Log::Error("GameNetworkStream.SendCharacterStatePacket(Time={}, Position=({}, {}), Rotation={}, Func={}, Arg={}) - "
               "PACKET SEND ERROR",
               move.Time, move.X, move.Y, degrees, func, arg);
    return false;
}

bool GameRequests::SendAttackPacket(uint32_t skill, uint32_t victimVid)
{
    return SendIfCanAct(PacketCGAttack{uint8_t(skill), victimVid, _castId}, "Send Battle Attack Packet Error");
}

bool GameRequests::SendTargetPacket(uint32_t vid) { return Send(PacketCGTarget{vid}); }
bool GameRequests::SendShootPacket(uint32_t skillIndex) { return Send(PacketCGShoot{uint8_t(skillIndex)}); }

bool GameRequests::SendFlyTargetingPacket(uint32_t vid, glm::vec3 position)
{
    const glm::vec2 global = MapManager::Instance().LocalToGlobalPosition({position.x, position.z});
    return Send(PacketCGFlyTargeting{vid, Truncate<int32_t>(global.x), Truncate<int32_t>(global.y)});
}

// For further targets the server expects a scene position. Both requests have whole units; the server tells the other
// clients hundredths.
bool GameRequests::SendAddFlyTargetingPacket(uint32_t vid, glm::vec3 position)
{
    return SendOrLog(PacketCGAddFlyTargeting{{vid, Truncate<int32_t>(position.x), Truncate<int32_t>(position.z)}},
                     "GameNetworkStream.SendAddFlyTargetingPacket - ERROR");
}

bool GameRequests::SendUseSkillPacket(int32_t skillIndex, uint32_t targetVid)
{
    return SendOrLog(PacketCGUseSkill{skillIndex, targetVid},
                     "GameNetworkStream.SendUseSkillPacket - SEND PACKET ERROR");
}

bool GameRequests::SendOnClickPacket(uint32_t victimVid)
{
    return SendOrLog(PacketCGOnClick{victimVid}, "Send On_Click Packet Error");
}
bool GameRequests::SendFishingPacket(int32_t rotation)
{
    return SendOrLog(PacketCGFishing{uint8_t(rotation / DegreesPerStep)}, "SendFishingPacket Packet Error");
}

bool GameRequests::SendPickPetCommandPacket(uint32_t petVid, uint32_t vid)
{
    return SendOrLog(PacketCGPetCommand{petVid, EnumPetCommand::Pick, vid},
                     "Send SendPickPetCommandPacket Packet Error");
}
}
