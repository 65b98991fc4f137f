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
void AddPlayPackets(auto& map)
{
    map.template Add<PacketCGMove, PacketCGSyncPosition, PacketCGOnClick, PacketCGFishing, PacketCGAttack,
                     PacketCGTarget, PacketCGShoot, PacketCGUseSkill, PacketCGFlyTargeting, PacketCGAddFlyTargeting,
                     PacketCGAttackKey, PacketCGItemPickUp, PacketCGItemUse, PacketCGItemUseToItem, PacketCGItemMove,
                     PacketCGItemDrop, PacketCGGiveItem, PacketCGRefineItem, PacketCGQuickSlotAdd, PacketCGQuickSlotDel,
                     PacketCGQuickSlotSwap, PacketCGScriptAnswer, PacketCGScriptButton, PacketCGScriptSelectItem,
                     PacketCGQuestInputString, PacketCGQuestConfirm, PacketCGQuestRewardSelect, PacketCGChat,
                     PacketCGWhisper>();

    map.template Add<PacketGCPoints, PacketGCPointChange, PacketGCItemSet, PacketGCItemSet2, PacketGCSafeboxSet,
                     PacketGCMallSet, PacketGCQuickSlotAdd, PacketGCQuickSlotDel, PacketGCQuickSlotSwap,
                     PacketGCAffectAdd, PacketGCAffectRemove, PacketGCTime, PacketGCChangeSkillGroup, PacketGCLoverInfo,
                     PacketGCLovePointUpdate, PacketGCFishing>();

    map.template Add<PacketGCCharacterAdd, PacketGCCharacterAdditionalInfo, PacketGCCharacterUpdate,
                     PacketGCCharacterUpdate2, PacketGCCharacterDelete, PacketGCObserverMove, PacketGCWarp, PacketGCPVP,
                     PacketGCDuelStart>();

    map.template Add<PacketGCMove, PacketGCSyncPosition, PacketGCOwnership, PacketGCStun, PacketGCDead, PacketGCTarget,
                     PacketGCDamageInfo, PacketGCChangeSpeed, PacketGCWalkMode, PacketGCCreateFly, PacketGCFlyTargeting,
                     PacketGCAddFlyTargeting, PacketGCDigMotion>();

    map.template Add<PacketGCChat, PacketGCWhisper, PacketGCQuestInfo, PacketGCScript, PacketGCScriptBinary,
                     PacketGCQuestConfirm>();

    map.template Add<PacketGCSpecialEffect, PacketGCSpecificEffect, PacketGCNPCPosition, PacketGCChannel,
                     PacketGCMarkDiffData, PacketGCTargetCreateNew, PacketGCTargetUpdate, PacketGCTargetDelete>();
}
}
