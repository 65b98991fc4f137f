#pragma once
#include "core/Items.h"
#include "net/Packet.h"

// Packets from the server (GC) about items on the ground, in storage, in shops and exchanges, about upgrades (refining)
// and the equipment of others. `Fields` lists what is sent: see net/Fields.h.
namespace VuriZaz
{
inline constexpr size_t ShopSlotCount = 40;

struct PacketGCItemUpdate // an item of the player has changed
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ITEM_UPDATE;
    ItemPos Cell{};
    uint8_t Count = 0;
    std::array<int32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    ItemAttributes Attributes{};
    static void Fields(auto& self, auto&& wire) { wire(self.Cell, self.Count, self.Sockets, self.Attributes); }
};

struct PacketGCItemUse // not used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ITEM_USE;
    ItemPos Cell{};
    uint32_t ChVID = 0, VictimVID = 0, Vnum = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Cell, self.ChVID, self.VictimVID, self.Vnum); }
};

struct PacketGCItemGroundAdd // an item comes into view
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ITEM_GROUND_ADD;
    float X = 0, Y = 0, Z = 0;
    uint32_t VID = 0, Vnum = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(hundredths(self.X), hundredths(self.Y), hundredths(self.Z), self.VID, self.Vnum);
    }
};

struct PacketGCItemGroundDel
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ITEM_GROUND_DEL;
    uint32_t VID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID); }
};

struct PacketGCItemOwnership
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ITEM_OWNERSHIP;
    uint32_t VID = 0;      // the item on the ground
    uint32_t OwnerVID = 0; // the only character that may pick it up; 0 = everybody may
    std::string Name{};    // of the owner
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.OwnerVID, text<CharacterNameSize>(self.Name)); }
};

// Shops

// SOLDOUT is the one in use; the client ignores SOLD_OUT.
OPEN_ENUMERATION(EnumPacketShopSubHeader, uint8_t, SHOP_SUBHEADER_GC_START, SHOP_SUBHEADER_GC_END,
                 SHOP_SUBHEADER_GC_UPDATE_ITEM, SHOP_SUBHEADER_GC_UPDATE_PRICE, SHOP_SUBHEADER_GC_OK,
                 SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY, SHOP_SUBHEADER_GC_SOLDOUT, SHOP_SUBHEADER_GC_INVENTORY_FULL,
                 SHOP_SUBHEADER_GC_INVALID_POS, SHOP_SUBHEADER_GC_SOLD_OUT, SHOP_SUBHEADER_GC_START_EX,
                 SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY_EX)
using ShopSlots = std::array<GameShopItemData, ShopSlotCount>;
struct PacketGCShopStart
{
    uint32_t VID = 0;
    ShopSlots Items{};
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.Items); }
};
struct PacketGCShopUpdateItem
{
    uint8_t Pos = 0;
    GameShopItemData Item{};
    static void Fields(auto& self, auto&& wire) { wire(self.Pos, self.Item); }
};
struct PacketGCShopUpdatePrice // the client ignores it
{
    int32_t Amount = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Amount); }
};
struct PacketShopTab
{
    std::string Name{};
    EnumShopCoinType CoinType = SHOP_COIN_TYPE_GOLD;
    ShopSlots Items{};
    static void Fields(auto& self, auto&& wire) { wire(text<33>(self.Name), self.CoinType, self.Items); }
};
struct PacketGCShopStartEx
{
    uint32_t OwnerVID = 0;
    std::vector<PacketShopTab> Tabs{};
    static void Fields(auto& self, auto&& wire) { wire(self.OwnerVID, counted<uint8_t>(self.Tabs)); }
};
struct PacketGCShop
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SHOP;
    static constexpr auto Framing = PacketFraming::Dynamic;
    EnumPacketShopSubHeader Subheader = SHOP_SUBHEADER_GC_END;
    std::optional<PacketGCShopStart> ShopStart{}; // only the field that belongs to Subheader is used
    std::optional<PacketGCShopUpdateItem> ShopUpdateItem{};
    std::optional<PacketGCShopUpdatePrice> ShopUpdatePrice{};
    std::optional<PacketGCShopStartEx> ShopStartEx{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Subheader);
        switch (self.Subheader)
        {
        case SHOP_SUBHEADER_GC_START: return wire(self.ShopStart);
        case SHOP_SUBHEADER_GC_UPDATE_ITEM: return wire(self.ShopUpdateItem);
        case SHOP_SUBHEADER_GC_UPDATE_PRICE: return wire(self.ShopUpdatePrice);
        case SHOP_SUBHEADER_GC_START_EX: return wire(self.ShopStartEx);
        default: return;
        }
    }
};

struct PacketGCShopSign // above a player who has a private shop
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SHOP_SIGN;
    uint32_t VID = 0;
    std::string Sign{};
    static void Fields(auto& self, auto&& wire) { wire(self.VID, text<33>(self.Sign)); }
};

OPEN_ENUMERATION(EnumExchangeSubHeader, uint8_t, EXCHANGE_SUBHEADER_GC_START, EXCHANGE_SUBHEADER_GC_ITEM_ADD,
                 EXCHANGE_SUBHEADER_GC_ITEM_DEL, EXCHANGE_SUBHEADER_GC_ELK_ADD, EXCHANGE_SUBHEADER_GC_ACCEPT,
                 EXCHANGE_SUBHEADER_GC_END, EXCHANGE_SUBHEADER_GC_ALREADY, EXCHANGE_SUBHEADER_GC_LESS_ELK)
struct PacketGCExchange
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_EXCHANGE;
    EnumExchangeSubHeader Subheader = EXCHANGE_SUBHEADER_GC_START;
    bool IsMe = false; // true = the player's own side, false = the partner's
    // VID of the partner (START), vnum (ITEM_ADD), cell to clear (ITEM_DEL), gold (ELK_ADD), or 1 = accepted (ACCEPT)
    uint32_t Arg1 = 0;
    ItemPos Arg2{};    // ITEM_ADD: its Cell is the cell of the exchange window; the window type isn't used
    uint32_t Arg3 = 0; // ITEM_ADD: count
    std::array<uint32_t, ITEM_SOCKET_SLOT_MAX_NUM> Values{}; // ITEM_ADD: sockets
    ItemAttributes Attributes{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Subheader, boolIs1(self.IsMe), self.Arg1, self.Arg2, self.Arg3, self.Values, self.Attributes);
    }
};

// Storage

struct PacketGCItemDel // of the safebox
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SAFEBOX_DEL;
    uint8_t Pos = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Pos); }
};
struct PacketGCMallDel : PacketGCItemDel
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MALL_DEL;
};

struct PacketGCSafeboxWrongPassword
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SAFEBOX_WRONG_PASSWORD;
    static void Fields(auto&, auto&&) {}
};

struct PacketGCSafeboxSize
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SAFEBOX_SIZE;
    uint8_t Size = 0; // rows of cells
    static void Fields(auto& self, auto&& wire) { wire(self.Size); }
};

struct PacketGCSafeboxMoneyChange
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SAFEBOX_MONEY_CHANGE;
    uint32_t Money = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Money); }
};

struct PacketGCMallOpen
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MALL_OPEN;
    uint8_t Size = 0; // cells
    static void Fields(auto& self, auto&& wire) { wire(self.Size); }
};

// Refining

struct RefineMaterial
{
    uint32_t Vnum = 0, Count = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count); }
};
struct RefineTable
{
    uint32_t SrcVnum = 0, ResultVnum = 0;
    uint8_t MaterialCount = 0; // how many of the five below are used
    int32_t Cost = 0;          // gold
    int32_t Prob = 0;          // chance of success in percent
    std::array<RefineMaterial, 5> Materials{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.SrcVnum, self.ResultVnum, self.MaterialCount, self.Cost, self.Prob, self.Materials);
    }
};
struct PacketGCRefineInformationNew
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_REFINE_INFORMATION_NEW;
    uint8_t Type = 0; // kind of upgrade, repeated in PacketCGRefineItem
    uint8_t Pos = 0;  // bag cell of the item
    VuriZaz::RefineTable RefineTable{};
    static void Fields(auto& self, auto&& wire) { wire(self.Type, self.Pos, self.RefineTable); }
};
struct PacketGCRefineInformation // not used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_REFINE_INFORMATION;
    uint8_t Pos = 0;
    VuriZaz::RefineTable RefineTable{};
    static void Fields(auto& self, auto&& wire) { wire(self.Pos, self.RefineTable); }
};
struct PacketGCDragonSoulRefine // not used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_DRAGON_SOUL_REFINE;
    uint8_t SubType = 0;
    ItemPos Pos{};
    static void Fields(auto& self, auto&& wire) { wire(self.SubType, self.Pos); }
};

// Equipment of another player

struct EquipmentItemSet
{
    uint32_t Vnum = 0;
    uint8_t Count = 0;
    std::array<int32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    ItemAttributes Attributes{};
    bool HasAnyAttribute() const
    {
        return std::ranges::any_of(Attributes, [](const auto& a) { return a.Type != APPLY_NONE; });
    }
    bool HasAttribute(uint8_t type) const
    {
        return std::ranges::find(Attributes, type, &PlayerItemAttribute::Type) != Attributes.end();
    }
    bool HasAnySocket() const
    {
        return std::ranges::any_of(Sockets, [](int32_t s) { return s != 0; });
    }
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count, self.Sockets, self.Attributes); }
};
struct PacketGCViewEquip
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_VIEW_EQUIP;
    uint32_t VID = 0;
    std::array<EquipmentItemSet, 32> Equips{}; // by equipment slot
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.Equips); }
};

// Combining sashes (the acce slot). Its window shows how much of an item's bonuses a sash absorbs.

OPEN_ENUMERATION(EnumAcceGCSubHeader, uint8_t, ACCE_SUBHEADER_GC_OPEN, ACCE_SUBHEADER_GC_CLOSE, ACCE_SUBHEADER_GC_ADDED,
                 ACCE_SUBHEADER_GC_REMOVED)
struct PacketGCAcce // the client ignores it
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ACCE;
    EnumAcceGCSubHeader SubType = ACCE_SUBHEADER_GC_OPEN;
    bool IsWindow = false;
    uint32_t Price = 0;
    uint8_t Pos = 0;            // cell of the window
    VuriZaz::ItemPos ItemPos{}; // the player's item
    uint32_t ItemId = 0;
    uint32_t MinAbs = 0, MaxAbs = 0; // absorption, lowest and highest possible
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.SubType, boolIs1(self.IsWindow), self.Price, self.Pos, self.ItemPos, self.ItemId, self.MinAbs,
             self.MaxAbs);
    }
};

// These have no header and aren't used.
struct PacketAcce
{
    uint8_t SubHeader = 0;
    bool Window = false;
    uint32_t Price = 0;
    uint8_t Pos = 0;
    VuriZaz::ItemPos ItemPos{};
    uint32_t ItemVnum = 0, MinAbs = 0, MaxAbs = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.SubHeader, boolIs1(self.Window), self.Price, self.Pos, self.ItemPos, self.ItemVnum, self.MinAbs,
             self.MaxAbs);
    }
};
struct PacketGCAcceMaterial
{
    uint8_t Here = 0;
    uint16_t Cell = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Here, self.Cell); }
};
struct PacketGCAcceResult
{
    uint32_t ItemId = 0, MinAbs = 0, MaxAbs = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.ItemId, self.MinAbs, self.MaxAbs); }
};
}
