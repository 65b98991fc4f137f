#pragma once
#include "core/Items.h"
#include "net/Packet.h"

// Packets from the server (GC) about skills, friends, parties, mail, pets and collections. `Fields` lists what is sent:
// see net/Fields.h.
namespace VuriZaz
{
struct PacketGCSkillLevel
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SKILL_LEVEL;
    std::array<uint8_t, 255> Skills{}; // levels by skill ID
    static void Fields(auto& self, auto&& wire) { wire(self.Skills); }
};

struct PlayerSkill
{
    uint8_t MasterType = 0; // the grade: EnumSkillGradeType
    uint8_t Level = 0;
    int32_t NextRead = 0; // when the next skill book may be read; not used
    static void Fields(auto& self, auto&& wire) { wire(self.MasterType, self.Level, self.NextRead); }
};
struct PacketGCSkillLevelNew
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SKILL_LEVEL_NEW;
    std::array<PlayerSkill, 255> Skills{}; // by skill ID
    static void Fields(auto& self, auto&& wire) { wire(self.Skills); }
};

struct PacketGCRequestMakeGuild // asks for the name of a new guild
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_REQUEST_MAKE_GUILD;
    static void Fields(auto&, auto&&) {}
};

struct PacketGCPlayerDeleteWrongSocialId // the code for deleting a character was wrong
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PLAYER_DELETE_WRONG_SOCIAL_ID;
    static void Fields(auto&, auto&&) {}
};

// Friends

OPEN_ENUMERATION(EnumPacketMessengerSubHeader, uint8_t, MESSENGER_SUBHEADER_GC_LIST, MESSENGER_SUBHEADER_GC_LOGIN,
                 MESSENGER_SUBHEADER_GC_LOGOUT, MESSENGER_SUBHEADER_GC_INVITE, MESSENGER_SUBHEADER_GC_MOBILE)
OPEN_ENUMERATION(EnumPacketMessengerConnectedState, uint8_t, MESSENGER_CONNECTED_STATE_OFFLINE,
                 MESSENGER_CONNECTED_STATE_ONLINE, MESSENGER_CONNECTED_STATE_MOBILE)
struct PacketGCMessengerListOnline // a friend, in spite of the name also one who is offline
{
    EnumPacketMessengerConnectedState Connected = MESSENGER_CONNECTED_STATE_OFFLINE;
    std::string CharacterName{};
    static void Fields(auto& self, auto&& wire) { wire(self.Connected, countedText<uint8_t>(self.CharacterName)); }
};
using PacketGCMessengerListOffline = PacketGCMessengerListOnline;
struct PacketGCMessenger
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MESSENGER;
    static constexpr auto Framing = PacketFraming::Dynamic;
    EnumPacketMessengerSubHeader Subheader = MESSENGER_SUBHEADER_GC_INVITE;
    std::vector<PacketGCMessengerListOnline> List{};
    std::string CharacterName{}; // the friend who logged in or out
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Subheader);
        if (self.Subheader == MESSENGER_SUBHEADER_GC_LIST)
            wire(rest(self.List));
        else if (self.Subheader == MESSENGER_SUBHEADER_GC_LOGIN || self.Subheader == MESSENGER_SUBHEADER_GC_LOGOUT)
            wire(countedText<uint8_t>(self.CharacterName));
    }
};

// Party

struct PacketGCPartyInvite
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PARTY_INVITE;
    uint32_t LeaderPID = 0; // a VID, despite its name
    static void Fields(auto& self, auto&& wire) { wire(self.LeaderPID); }
};

struct PacketGCPartyAdd
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PARTY_ADD;
    uint32_t PID = 0;
    std::string Name{};
    static void Fields(auto& self, auto&& wire) { wire(self.PID, text<CharacterNameSize>(self.Name)); }
};

struct PacketGCPartyUpdate
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PARTY_UPDATE;
    uint32_t PID = 0;
    EnumPartyRole State = PARTY_ROLE_NORMAL;
    uint8_t HpPercent = 0;
    std::array<int16_t, 7> Affects{}; // values of the member's bonuses from the party; 0 = none
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.PID, as<uint8_t>(self.State), self.HpPercent, self.Affects);
    }
};

struct PacketGCPartyRemove
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PARTY_REMOVE;
    uint32_t PID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.PID); }
};

struct PacketGCPartyParameter
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PARTY_PARAMETER;
    EnumPartyExpDistributionType DistributeMode = PARTY_EXP_DISTRIBUTION_NON_PARITY;
    static void Fields(auto& self, auto&& wire) { wire(self.DistributeMode); }
};

struct PacketGCPartyLink // a member's character has come into view
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PARTY_LINK;
    uint32_t PID = 0, VID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.PID, self.VID); }
};
struct PacketGCPartyUnlink : PacketGCPartyLink // a member's character has left the view
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PARTY_UNLINK;
};
struct PacketGCPartySetState // has no header and isn't used
{
    uint32_t VID = 0;
    uint8_t State = 0, Flag = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.State, self.Flag); }
};

// Mail

struct MailReward
{
    uint32_t Vnum = 0;
    uint8_t Count = 0;
    std::array<uint32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    ItemAttributes Attributes{};
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count, self.Sockets, self.Attributes); }
};
struct Mail
{
    uint16_t MailId = 0;
    bool IsRead = false, IsTaken = false;
    std::string Title{}, Message{};
    uint32_t SentTime = 0, ExpirtTime = 0; // Unix seconds
    std::vector<MailReward> Rewards{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.MailId, boolNonZero(self.IsRead), boolNonZero(self.IsTaken), text<33>(self.Title),
             text<256>(self.Message), self.SentTime, self.ExpirtTime, counted<uint8_t>(self.Rewards));
    }
};
// A list with a byte 1 before each element; any other byte ends it.
template<class T> struct MarkedFormat : WireFormat
{
    static constexpr uint8_t HasElement = 1, End = 0;
    T& value;
    void Read(PacketReader& reader) const
    {
        value.clear();
        uint8_t marker = 0;
        reader(marker);
        while (marker == HasElement)
        {
            reader(value.emplace_back());
            reader(marker);
        }
    }
    void Write(PacketWriter& writer) const
    {
        for (const auto& element : value)
            writer(HasElement, element);
        writer(End);
    }
};
template<class T> auto marked(T& value) { return MarkedFormat<T>{{}, value}; }

struct PacketGCMail
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MAIL;
    static constexpr auto Framing = PacketFraming::IgnoredLength;
    uint8_t SubHeader = 0; // 0 = all mails, 1 = new or changed ones
    std::vector<Mail> Mails{};
    static void Fields(auto& self, auto&& wire) { wire(self.SubHeader, marked(self.Mails)); }
};

// Pets

struct PacketGCPetInfo // a pet has come, changed or gone
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PET_INFO;
    uint32_t VID = 0;
    uint32_t Vnum = 0; // the kind of pet; 0 = the pet is gone
    std::string Name{};
    uint32_t Options = 0; // bits of EPetOption
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.Vnum, text<25>(self.Name), self.Options); }
};

// Collections

OPEN_ENUMERATION(EnumCollectionSubHeaders, uint8_t, COLLECTION_SUBHEADER_PROGRESS, COLLECTION_SUBHEADER_ADDED,
                 COLLECTION_SUBHEADER_COMPLETED, COLLECTION_SUBHEADER_ADD_FAIL)
struct PacketCollectionItem
{
    uint32_t CollectionId = 0;
    bool IsCompleted = false;
    std::array<uint32_t, 5> Items{}; // handed in already, as IDs of CollectionItem rows; 0 = missing
    static void Fields(auto& self, auto&& wire) { wire(self.CollectionId, boolIs1(self.IsCompleted), self.Items); }
};
struct PacketGCCollection
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_COLLECTION;
    EnumCollectionSubHeaders Type = COLLECTION_SUBHEADER_PROGRESS;
    std::vector<PacketCollectionItem> Collections{}; // for COLLECTION_SUBHEADER_PROGRESS
    uint32_t CollectionId = 0;                       // that has got an item, or is completed
    uint32_t ItemId = 0;                             // of the CollectionItem row for the added item
    uint8_t Reason = 0;                              // why an item was refused; the meaning of its values is unknown
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Type);
        if (self.Type == COLLECTION_SUBHEADER_PROGRESS)
        {
            auto count = int16_t(self.Collections.size());
            wire(pad(2), count);
            if (count < 0) count = 0; // an empty list
            wire(times(self.Collections, size_t(count)));
        }
        else if (self.Type == COLLECTION_SUBHEADER_ADDED)
            wire(self.CollectionId, self.ItemId);
        else if (self.Type == COLLECTION_SUBHEADER_COMPLETED)
            wire(self.CollectionId);
        else if (self.Type == COLLECTION_SUBHEADER_ADD_FAIL)
            wire(self.Reason);
        else
            throw PacketError("A collection packet of type " + std::to_string(self.Type) + " has an unknown length");
    }
};
}
