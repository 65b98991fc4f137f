#pragma once
#include "net/packets/CGOfflineShop.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCGuild.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCOfflineShop.h"

namespace VuriZaz
{
// Adds the packets for items outside the bag, shops and exchange, and for friends, parties, guilds, mail, skills, pets
// and collections. `map` is a PacketHeaderMap, or has the same Add functions.
void AddTradeAndCommunityPackets(auto& map)
{
    // Requests
    map.template Add<PacketCGShop, PacketCGMyShop, PacketCGSafeboxItemMove, PacketCGSafeboxCheckin,
                     PacketCGSafeboxCheckOut, PacketCGMallCheckout, PacketCGExchange, PacketCGPartyInvite,
                     PacketCGPartyInviteAnswer, PacketCGPartyRemove, PacketCGPartySetState, PacketCGPartyParameter,
                     PacketCGGuild, PacketCGGuildAnswerMake, PacketCGMessenger, PacketCGPetCommand,
                     PacketCGCollectionAdd, PacketCGNewOfflineshop>();

    // Items and trade
    map.template Add<PacketGCItemUpdate, PacketGCItemGroundAdd, PacketGCItemGroundDel, PacketGCItemOwnership,
                     PacketGCShop, PacketGCShopSign, PacketGCExchange, PacketGCItemDel, PacketGCMallDel,
                     PacketGCSafeboxWrongPassword, PacketGCSafeboxSize, PacketGCSafeboxMoneyChange, PacketGCMallOpen,
                     PacketGCRefineInformationNew, PacketGCViewEquip, PacketGCAcce, PacketGCNewOfflineshop>();

    // Community
    map.template Add<PacketGCSkillLevel, PacketGCSkillLevelNew, PacketGCRequestMakeGuild,
                     PacketGCPlayerDeleteWrongSocialId, PacketGCMessenger, PacketGCGuild, PacketGCLandList,
                     PacketGCPartyInvite, PacketGCPartyAdd, PacketGCPartyUpdate, PacketGCPartyRemove,
                     PacketGCPartyParameter, PacketGCPartyLink, PacketGCPartyUnlink, PacketGCMail, PacketGCPetInfo,
                     PacketGCCollection>();
}
}
