#pragma once
#include "core/Items.h"
#include "net/Packet.h"

// Requests from the client (CG) for shops, storage and exchange, parties, guilds, friends, pets and collections.
// `Fields` lists what is sent: see net/Fields.h. Where a cell is sent as one byte, numbers above 255 are rejected. Some
// packet types serve several requests, and have a function that creates the packet for each of them:
// `Send(PacketCGGuild::RemoveMember(pid))`.
namespace VuriZaz
{
// Sales use SELL2; SELL isn't used.
OPEN_ENUMERATION(EnumShopSubheader, uint8_t, SHOP_SUBHEADER_CG_END, SHOP_SUBHEADER_CG_BUY, SHOP_SUBHEADER_CG_SELL,
                 SHOP_SUBHEADER_CG_SELL2)
struct PacketCGShop
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SHOP;
    EnumShopSubheader _type = SHOP_SUBHEADER_CG_END;
    uint16_t _pos = 0; // cell of the shop, or of the bag for a sale
    uint8_t _count = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self._type);
        if (self._type == SHOP_SUBHEADER_CG_BUY)
            wire(self._count, as<uint8_t>(self._pos)); // here the count comes first
        else if (self._type == SHOP_SUBHEADER_CG_SELL2)
            wire(as<uint8_t>(self._pos), self._count);
    }
};
inline PacketCGShop PacketCGShopEnd() { return {}; }
inline PacketCGShop PacketCGShopBuy(uint16_t pos, uint8_t count = 1) { return {SHOP_SUBHEADER_CG_BUY, pos, count}; }
inline PacketCGShop PacketCGShopSell(uint16_t pos, uint8_t count) { return {SHOP_SUBHEADER_CG_SELL2, pos, count}; }

struct ShopItemTable
{
    uint32_t ItemId = 0;
    uint8_t Count = 0;
    ItemPos Pos{}; // in the seller's bag
    uint32_t Price = 0;
    uint8_t DisplayPos = 0; // cell of the shop
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.ItemId, self.Count, self.Pos, self.Price, self.DisplayPos);
    }
};
struct PacketCGMyShop // opens a private shop
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_MYSHOP;
    std::string _name{}; // the sign above the shop
    std::vector<ShopItemTable> _items{};
    static void Fields(auto& self, auto&& wire) { wire(text<33>(self._name), counted<uint8_t>(self._items)); }
};

// Storage: the safebox, and the mall for items from the web shop. _safeboxPos is a cell of it.

struct PacketCGSafeboxItemMove
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SAFEBOX_ITEM_MOVE;
    ItemPos _srcPos{SAFEBOX, 0}, _dstPos{SAFEBOX, 0};
    uint8_t _count = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._srcPos, self._dstPos, self._count); }
};

struct PacketCGSafeboxCheckin
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SAFEBOX_CHECKIN;
    uint16_t _safeboxPos = 0;
    ItemPos _srcPos{}; // the player's item
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self._safeboxPos), self._srcPos); }
};

struct PacketCGSafeboxCheckOut
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SAFEBOX_CHECKOUT;
    uint16_t _safeboxPos = 0;
    ItemPos _srcPos{}; // the player's cell that receives the item
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self._safeboxPos), self._srcPos); }
};

struct PacketCGMallCheckout
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_MALL_CHECKOUT;
    uint16_t _safeboxPos = 0;
    ItemPos _dstPos{}; // the player's cell that receives the item
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self._safeboxPos), self._dstPos); }
};

// Exchange

OPEN_ENUMERATION(EnumExchangeSubheader, uint8_t, EXCHANGE_SUBHEADER_CG_START, EXCHANGE_SUBHEADER_CG_ITEM_ADD,
                 EXCHANGE_SUBHEADER_CG_ITEM_DEL, EXCHANGE_SUBHEADER_CG_ELK_ADD, EXCHANGE_SUBHEADER_CG_ACCEPT,
                 EXCHANGE_SUBHEADER_CG_CANCEL)
struct PacketCGExchange
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_EXCHANGE;
    EnumExchangeSubheader _subheader = EXCHANGE_SUBHEADER_CG_START;
    uint32_t _arg1 = 0; // VID of the partner (START), gold (ELK_ADD) or cell of the exchange window (ITEM_DEL)
    uint8_t _arg2 = 0;  // cell of the exchange window that receives the item (ITEM_ADD)
    ItemPos _pos{};     // the player's item (ITEM_ADD)
    static void Fields(auto& self, auto&& wire) { wire(self._subheader, self._arg1, self._arg2, self._pos); }
};

// For a request to combine sashes (the acce slot), which isn't used. CLOSE and REFINED are the same.
OPEN_ENUMERATION(EnumAcceCGSubHeader, uint8_t, ACCE_SUBHEADER_CG_CLOSE, ACCE_SUBHEADER_CG_REFINED = 0,
                 ACCE_SUBHEADER_CG_ADD, ACCE_SUBHEADER_CG_REMOVE, ACCE_SUBHEADER_CG_REFINE)

// Party

struct PacketCGPartyInvite
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PARTY_INVITE;
    uint32_t _vid = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._vid); }
};

struct PacketCGPartyInviteAnswer
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PARTY_INVITE_ANSWER;
    uint32_t _vid = 0; // the player who invited
    bool _answer = false;
    static void Fields(auto& self, auto&& wire) { wire(self._vid, boolIs1(self._answer)); }
};

struct PacketCGPartyRemove
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PARTY_REMOVE;
    uint32_t _pid = 0; // the player's own ID to leave the party
    static void Fields(auto& self, auto&& wire) { wire(self._pid); }
};

struct PacketCGPartySetState
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PARTY_SET_STATE;
    uint32_t _pid = 0;
    EnumPartyRole _state = PARTY_ROLE_NORMAL;
    bool _flag = false; // true = assigns the role, false = removes it
    static void Fields(auto& self, auto&& wire) { wire(self._pid, as<uint8_t>(self._state), boolIs1(self._flag)); }
};

struct PacketCGPartyParameter
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PARTY_PARAMETER;
    EnumPartyExpDistributionType _type = PARTY_EXP_DISTRIBUTION_NON_PARITY;
    static void Fields(auto& self, auto&& wire) { wire(self._type); }
};

// Guild

OPEN_ENUMERATION(EnumGuildSubheader, uint8_t, GUILD_SUBHEADER_CG_ADD_MEMBER, GUILD_SUBHEADER_CG_REMOVE_MEMBER,
                 GUILD_SUBHEADER_CG_CHANGE_GRADE_NAME, GUILD_SUBHEADER_CG_CHANGE_GRADE_AUTHORITY,
                 GUILD_SUBHEADER_CG_OFFER, GUILD_SUBHEADER_CG_POST_COMMENT, GUILD_SUBHEADER_CG_DELETE_COMMENT,
                 GUILD_SUBHEADER_CG_REFRESH_COMMENT, GUILD_SUBHEADER_CG_CHANGE_MEMBER_GRADE,
                 GUILD_SUBHEADER_CG_USE_SKILL, GUILD_SUBHEADER_CG_CHANGE_MEMBER_GENERAL,
                 GUILD_SUBHEADER_CG_GUILD_INVITE_ANSWER, GUILD_SUBHEADER_CG_CHARGE_GSP,
                 GUILD_SUBHEADER_CG_DEPOSIT_MONEY, GUILD_SUBHEADER_CG_WITHDRAW_MONEY)
struct PacketCGGuild
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_GUILD;
    EnumGuildSubheader _subheader = GUILD_SUBHEADER_CG_REFRESH_COMMENT;
    uint32_t _id = 0;       // see the parameters of the functions below
    uint8_t _grade = 0;     // number of a rank; 1 or 0 as the answer to an invitation
    std::string _comment{}; // or the new name of a rank
    uint8_t _flags = 0;     // bits of EnumGuildAuth: what members of the rank may do

    static PacketCGGuild AddMember(uint32_t vid) { return {._subheader = GUILD_SUBHEADER_CG_ADD_MEMBER, ._id = vid}; }
    static PacketCGGuild RemoveMember(uint32_t pid)
    {
        return {._subheader = GUILD_SUBHEADER_CG_REMOVE_MEMBER, ._id = pid};
    }
    static PacketCGGuild ChangeGrade(uint8_t grade, std::string name)
    {
        return {._subheader = GUILD_SUBHEADER_CG_CHANGE_GRADE_NAME, ._grade = grade, ._comment = std::move(name)};
    }
    static PacketCGGuild ChangeAuthority(uint8_t grade, uint8_t flags)
    {
        return {._subheader = GUILD_SUBHEADER_CG_CHANGE_GRADE_AUTHORITY, ._grade = grade, ._flags = flags};
    }
    static PacketCGGuild Offer(uint32_t exp) { return {._subheader = GUILD_SUBHEADER_CG_OFFER, ._id = exp}; }
    static PacketCGGuild AddComment(std::string comment)
    {
        return {._subheader = GUILD_SUBHEADER_CG_POST_COMMENT, ._comment = std::move(comment)};
    }
    static PacketCGGuild DeleteComment(uint32_t id)
    {
        return {._subheader = GUILD_SUBHEADER_CG_DELETE_COMMENT, ._id = id};
    }
    static PacketCGGuild RefreshComments() { return {GUILD_SUBHEADER_CG_REFRESH_COMMENT}; }
    static PacketCGGuild ChangeMemberGrade(uint32_t pid, uint8_t grade)
    {
        return {._subheader = GUILD_SUBHEADER_CG_CHANGE_MEMBER_GRADE, ._id = pid, ._grade = grade};
    }
    static PacketCGGuild InviteAnswer(uint32_t guildId, bool answer)
    {
        return {._subheader = GUILD_SUBHEADER_CG_GUILD_INVITE_ANSWER, ._id = guildId, ._grade = answer};
    }

    static void Fields(auto& self, auto&& wire)
    {
        wire(self._subheader);
        switch (self._subheader)
        {
        case GUILD_SUBHEADER_CG_CHANGE_GRADE_NAME: return wire(self._grade, text<9>(self._comment));
        case GUILD_SUBHEADER_CG_CHANGE_GRADE_AUTHORITY: return wire(self._grade, self._flags);
        case GUILD_SUBHEADER_CG_REFRESH_COMMENT: return;
        case GUILD_SUBHEADER_CG_POST_COMMENT:
        {
            // The length is sent, too, although the text has a fixed size.
            auto length = uint8_t(ToLatin1(self._comment).size());
            return wire(length, text<51>(self._comment));
        }
        case GUILD_SUBHEADER_CG_CHANGE_MEMBER_GRADE:
        case GUILD_SUBHEADER_CG_GUILD_INVITE_ANSWER: return wire(self._id, self._grade);
        default: return wire(self._id);
        }
    }
};

struct PacketCGGuildAnswerMake // founds a guild
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ANSWER_MAKE_GUILD;
    std::string _name{};
    static void Fields(auto& self, auto&& wire) { wire(text<GuildNameSize>(self._name)); }
};

// Friends

OPEN_ENUMERATION(EnumMessengerSubheader, uint8_t, MESSENGER_SUBHEADER_CG_ADD_BY_VID, MESSENGER_SUBHEADER_CG_ADD_BY_NAME,
                 MESSENGER_SUBHEADER_CG_REMOVE)
struct PacketCGMessenger
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_MESSENGER;
    EnumMessengerSubheader _subheader = MESSENGER_SUBHEADER_CG_ADD_BY_VID;
    uint32_t _vid = 0;
    std::string _name{};

    static PacketCGMessenger AddByVID(uint32_t vid)
    {
        return {._subheader = MESSENGER_SUBHEADER_CG_ADD_BY_VID, ._vid = vid};
    }
    static PacketCGMessenger AddByName(std::string name)
    {
        return {._subheader = MESSENGER_SUBHEADER_CG_ADD_BY_NAME, ._name = std::move(name)};
    }
    static PacketCGMessenger RemoveByName(std::string name)
    {
        return {._subheader = MESSENGER_SUBHEADER_CG_REMOVE, ._name = std::move(name)};
    }

    static void Fields(auto& self, auto&& wire)
    {
        wire(self._subheader);
        if (self._subheader == MESSENGER_SUBHEADER_CG_ADD_BY_VID)
            wire(self._vid);
        else
            wire(text<CharacterNameSize>(self._name));
    }
};

// Pets and collections

ENUMERATION(EnumPetCommand, uint8_t, Pick)
struct PacketCGPetCommand
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PET_COMMAND;
    uint32_t VID = 0; // the pet
    EnumPetCommand Command = EnumPetCommand::Pick;
    uint32_t Arg1 = 0; // VID of the item to pick up
    uint32_t Arg2 = 0; // not used
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.Command, self.Arg1, self.Arg2); }
};

struct PacketCGCollectionAdd // hands an item in to a collection
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_COLLECTION;
    uint32_t CollectionId = 0;
    uint16_t ItemPos = 0; // bag cell
    static void Fields(auto& self, auto&& wire) { wire(self.CollectionId, self.ItemPos); }
};
}
