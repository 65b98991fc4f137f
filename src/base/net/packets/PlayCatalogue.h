#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCCombat.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCQuest.h"
#include "net/packets/GCWorld.h"

namespace VuriZaz
{
// Adds the packets of a character in the world, except trade and community. `map` is a PacketHeaderMap, or has the same
// Add functions.
void AddPlayPackets(auto& map)
{
    // Requests
    map.template Add<PacketCGMove, PacketCGSyncPosition, PacketCGOnClick, PacketCGFishing, PacketCGAttack,
                     PacketCGTarget, PacketCGShoot, PacketCGUseSkill, PacketCGFlyTargeting, PacketCGAddFlyTargeting,
                     PacketCGAttackKey, PacketCGItemPickUp, PacketCGItemUse, PacketCGItemUseToItem, PacketCGItemMove,
                     PacketCGItemDrop, PacketCGGiveItem, PacketCGRefineItem, PacketCGQuickSlotAdd, PacketCGQuickSlotDel,
                     PacketCGQuickSlotSwap, PacketCGScriptAnswer, PacketCGScriptButton, PacketCGScriptSelectItem,
                     PacketCGQuestInputString, PacketCGQuestConfirm, PacketCGQuestRewardSelect, PacketCGChat,
                     PacketCGWhisper>();

    // The player's own character
    map.template Add<PacketGCPoints, PacketGCPointChange, PacketGCItemSet, PacketGCItemSet2, PacketGCSafeboxSet,
                     PacketGCMallSet, PacketGCQuickSlotAdd, PacketGCQuickSlotDel, PacketGCQuickSlotSwap,
                     PacketGCAffectAdd, PacketGCAffectRemove, PacketGCTime, PacketGCChangeSkillGroup, PacketGCLoverInfo,
                     PacketGCLovePointUpdate, PacketGCFishing>();

    // Characters in view
    map.template Add<PacketGCCharacterAdd, PacketGCCharacterAdditionalInfo, PacketGCCharacterUpdate,
                     PacketGCCharacterUpdate2, PacketGCCharacterDelete, PacketGCObserverMove, PacketGCWarp, PacketGCPVP,
                     PacketGCDuelStart>();

    // Movement and combat
    map.template Add<PacketGCMove, PacketGCSyncPosition, PacketGCOwnership, PacketGCStun, PacketGCDead, PacketGCTarget,
                     PacketGCDamageInfo, PacketGCChangeSpeed, PacketGCWalkMode, PacketGCCreateFly, PacketGCFlyTargeting,
                     PacketGCAddFlyTargeting, PacketGCDigMotion>();

    // Chat and quests
    map.template Add<PacketGCChat, PacketGCWhisper, PacketGCQuestInfo, PacketGCScript, PacketGCScriptBinary,
                     PacketGCQuestConfirm>();

    // The world
    map.template Add<PacketGCSpecialEffect, PacketGCSpecificEffect, PacketGCNPCPosition, PacketGCChannel,
                     PacketGCMarkDiffData, PacketGCTargetCreateNew, PacketGCTargetUpdate, PacketGCTargetDelete>();
}
}
