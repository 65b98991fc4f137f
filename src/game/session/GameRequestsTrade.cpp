#include "net/packets/CGTrade.h"
#include "session/GameRequests.h"

namespace GameMain
{
bool GameRequests::SendShopBuyPacket(uint16_t pos)
{
    return !CanActMainInstance() || Ask(PacketCGShopBuy(pos), "SendShopBuyPacket Error");
}

// Only the bag's items can be sold.
bool GameRequests::SendShopSellPacket(int32_t slotNumber, uint8_t itemCount, EnumWindow)
{
    return !CanActMainInstance() || Ask(PacketCGShopSell(uint16_t(slotNumber), itemCount), "SendShopSellPacket Error");
}

bool GameRequests::SendShopEndPacket()
{
    return !CanActMainInstance() || Ask(PacketCGShopEnd(), "GameNetworkStream.SendShopEndPacket - ERROR");
}

bool GameRequests::SendBuildPrivateShopPacket(const std::string& name, const std::vector<ShopItemTable>& stocks)
{
    return AskNamed(name, PacketCGMyShop{name, stocks}, "GameNetworkStream.SendBuildPrivateShopPacket - ERROR");
}

bool GameRequests::SendSafeboxCheckInPacket(EnumWindow type, int32_t srcPos, int32_t safeboxPos)
{
    return Ask(PacketCGSafeboxCheckin{uint16_t(safeboxPos), ItemPos(type, srcPos)}, "SendSafeboxCheckInPacket Error");
}

bool GameRequests::SendSafeboxCheckoutPacket(EnumWindow type, int32_t attachedSlotPos, int32_t slotNumber)
{
    return Ask(PacketCGSafeboxCheckOut{uint16_t(slotNumber), ItemPos(type, attachedSlotPos)},
               "SendSafeboxCheckoutPacket Error");
}

bool GameRequests::SendSafeboxItemMovePacket(int32_t srcPos, int32_t dstPos, uint8_t count)
{
    return Ask(PacketCGSafeboxItemMove{ItemPos(SAFEBOX, srcPos), ItemPos(SAFEBOX, dstPos), count},
               "SendSafeboxItemMovePacket Error");
}

bool GameRequests::SendMallCheckoutPacket(uint16_t attachedSlotPos, int32_t slotNumber)
{
    if (slotNumber < 0 || slotNumber > 255)
        return Failed(
            fmt::format("GameNetworkStream.SendMallCheckoutPacket(slotNumber={}) - Strange cell", slotNumber));
    return Ask(PacketCGMallCheckout{attachedSlotPos, ItemPos(slotNumber)}, "SendMallCheckoutPacket Error");
}

bool GameRequests::SendExchangeStartPacket(uint32_t vid)
{
    return !CanActMainInstance() ||
           Ask(PacketCGExchange{EXCHANGE_SUBHEADER_CG_START, vid}, "GameNetworkStream.SendExchangeStartPacket - ERROR");
}

bool GameRequests::SendExchangeItemAddPacket(ItemPos pos, uint8_t displayPos)
{
    return !CanActMainInstance() || Ask(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ITEM_ADD, 0, displayPos, pos},
                                        "GameNetworkStream.SendExchangeItemAddPacket - ERROR");
}

bool GameRequests::SendExchangeItemRemovePacket(uint8_t displayPos)
{
    return !CanActMainInstance() || Ask(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ITEM_DEL, displayPos},
                                        "GameNetworkStream.SendExchangeItemRemovePacket - ERROR");
}

bool GameRequests::SendExchangeGoldAddPacket(uint32_t goldAmount)
{
    return !CanActMainInstance() || Ask(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ELK_ADD, goldAmount},
                                        "GameNetworkStream.SendExchangeGoldAddPacket - ERROR");
}

bool GameRequests::SendExchangeAcceptPacket()
{
    return !CanActMainInstance() ||
           Ask(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ACCEPT}, "GameNetworkStream.SendExchangeAcceptPacket - ERROR");
}

bool GameRequests::SendExchangeEndPacket()
{
    return !CanActMainInstance() ||
           Ask(PacketCGExchange{EXCHANGE_SUBHEADER_CG_CANCEL}, "GameNetworkStream.SendExchangeEndPacket - ERROR");
}
}
