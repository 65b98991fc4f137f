#include "net/packets/CGTradeAndCommunity.h"
#include "session/GameRequests.h"

namespace GameMain
{
bool GameRequests::SendShopBuyPacket(uint16_t pos)
{
    return SendIfCanAct(PacketCGShopBuy(pos), "SendShopBuyPacket Error");
}

// Only the bag's items can be sold.
bool GameRequests::SendShopSellPacket(int32_t slotNumber, uint8_t itemCount, EnumWindow)
{
    return SendIfCanAct(PacketCGShopSell(uint16_t(slotNumber), itemCount), "SendShopSellPacket Error");
}

bool GameRequests::SendShopEndPacket()
{
    return SendIfCanAct(PacketCGShopEnd(), "GameNetworkStream.SendShopEndPacket - ERROR");
}

bool GameRequests::SendBuildPrivateShopPacket(const std::string& name, const std::vector<ShopItemTable>& stocks)
{
    return SendNamed(name, PacketCGMyShop{name, stocks}, "GameNetworkStream.SendBuildPrivateShopPacket - ERROR");
}

bool GameRequests::SendSafeboxCheckInPacket(EnumWindow type, int32_t srcPos, int32_t safeboxPos)
{
    return SendOrLog(PacketCGSafeboxCheckin{uint16_t(safeboxPos), ItemPos(type, srcPos)},
                     "SendSafeboxCheckInPacket Error");
}

bool GameRequests::SendSafeboxCheckoutPacket(EnumWindow type, int32_t dstPos, int32_t safeboxPos)
{
    return SendOrLog(PacketCGSafeboxCheckOut{uint16_t(safeboxPos), ItemPos(type, dstPos)},
                     "SendSafeboxCheckoutPacket Error");
}

bool GameRequests::SendSafeboxItemMovePacket(int32_t srcPos, int32_t dstPos, uint8_t count)
{
    return SendOrLog(PacketCGSafeboxItemMove{ItemPos(SAFEBOX, srcPos), ItemPos(SAFEBOX, dstPos), count},
                     "SendSafeboxItemMovePacket Error");
}

// Items from the mall can only go to the first 256 cells of the bag.
bool GameRequests::SendMallCheckoutPacket(uint16_t mallPos, int32_t bagPos)
{
    if (bagPos < 0 || bagPos > UINT8_MAX)
        return LogFailure(
            fmt::format("GameNetworkStream.SendMallCheckoutPacket(slotNumber={}) - Strange cell", bagPos));
    return SendOrLog(PacketCGMallCheckout{mallPos, ItemPos(bagPos)}, "SendMallCheckoutPacket Error");
}

bool GameRequests::SendExchangeStartPacket(uint32_t vid)
{
    return SendIfCanAct(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_START, ._arg1 = vid},
                        "GameNetworkStream.SendExchangeStartPacket - ERROR");
}

bool GameRequests::SendExchangeItemAddPacket(ItemPos pos, uint8_t displayPos)
{
    return SendIfCanAct(
        PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ITEM_ADD, ._arg2 = displayPos, ._pos = pos},
        "GameNetworkStream.SendExchangeItemAddPacket - ERROR");
}

bool GameRequests::SendExchangeItemRemovePacket(uint8_t displayPos)
{
    return SendIfCanAct(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ITEM_DEL, ._arg1 = displayPos},
                        "GameNetworkStream.SendExchangeItemRemovePacket - ERROR");
}

bool GameRequests::SendExchangeGoldAddPacket(uint32_t goldAmount)
{
    return SendIfCanAct(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ELK_ADD, ._arg1 = goldAmount},
                        "GameNetworkStream.SendExchangeGoldAddPacket - ERROR");
}

bool GameRequests::SendExchangeAcceptPacket()
{
    return SendIfCanAct(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ACCEPT},
                        "GameNetworkStream.SendExchangeAcceptPacket - ERROR");
}

bool GameRequests::SendExchangeEndPacket()
{
    return SendIfCanAct(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_CANCEL},
                        "GameNetworkStream.SendExchangeEndPacket - ERROR");
}
}
