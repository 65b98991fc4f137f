#pragma once
#include "net/packets/CGOfflineShop.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCGuild.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCOfflineShop.h"

namespace VuriZaz
{
void AddTradeAndCommunityPackets(auto& map)
{
    map.template Add<PacketCGShop, PacketCGMyShop, PacketCGSafeboxItemMove, PacketCGSafeboxCheckin,
                     PacketCGSafeboxCheckOut, PacketCGMallCheckout, PacketCGExchange, PacketCGPartyInvite,
                     PacketCGPartyInviteAnswer, PacketCGPartyRemove, PacketCGPartySetState, PacketCGPartyParameter,
                     PacketCGGuild, PacketCGGuildAnswerMake, PacketCGMessenger, PacketCGPetCommand,
                     PacketCGCollectionAdd, PacketCGNewOfflineshop>();

    map.template Add<PacketGCItemUpdate, PacketGCItemGroundAdd, PacketGCItemGroundDel, PacketGCItemOwnership,
                     PacketGCShop, PacketGCShopSign, PacketGCExchange, PacketGCItemDel, PacketGCMallDel,
                     PacketGCSafeboxWrongPassword, PacketGCSafeboxSize, PacketGCSafeboxMoneyChange, PacketGCMallOpen,
                     PacketGCRefineInformationNew, PacketGCViewEquip, PacketGCAcce, PacketGCNewOfflineshop>();

    map.template Add<PacketGCSkillLevel, PacketGCSkillLevelNew, PacketGCRequestMakeGuild,
                     PacketGCPlayerDeleteWrongSocialId, PacketGCMessenger, PacketGCGuild, PacketGCLandList,
                     PacketGCPartyInvite, PacketGCPartyAdd, PacketGCPartyUpdate, PacketGCPartyRemove,
                     PacketGCPartyParameter, PacketGCPartyLink, PacketGCPartyUnlink, PacketGCMail, PacketGCPetInfo,
                     PacketGCCollection>();
}
}
