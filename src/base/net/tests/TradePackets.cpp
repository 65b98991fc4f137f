#include "net/packets/CGOfflineShop.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCGuild.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCOfflineShop.h"
#include "net/testing/ExpectWire.h"
#include "testing/Testing.h"

using namespace VuriZaz;
using VuriZaz::Testing::ExpectWire;
using VuriZaz::Testing::ReadWire;
using VuriZaz::Testing::WireSize;

// Returns the size of a struct without a header.
static size_t SizeOnWire(const auto& record)
{
    PacketWriter writer;
    writer(record);
    return writer.Size();
}

// The values in these packets only have to differ, so that the bytes show each field in its place.
TEST(TradePackets, RequestsMatchWireBytes)
{
    ExpectWire(PacketCGShopEnd(), "32 00");
    ExpectWire(PacketCGShopBuy(7), "32 01 01 07");
    ExpectWire(PacketCGShopSell(7, 2), "32 03 07 02");
    ExpectWire(PacketCGMyShop{"Ann", {{0, 0, ItemPos(5), 1000, 2}}},
               "37 41 6E 6E 00*30 01 00*5 01 05 00 E8 03 00 00 02");
    ExpectWire(PacketCGSafeboxCheckin{3, ItemPos(5)}, "46 03 01 05 00");
    ExpectWire(PacketCGExchange{EXCHANGE_SUBHEADER_CG_CANCEL}, "1B 05 00*5 01 FF FF"); // 01 FF FF = no cell
    ExpectWire(PacketCGPartySetState{7, PARTY_ROLE_TANKER, true}, "4B 07 00*3 03 01");
    ExpectWire(PacketCGGuild::RefreshComments(), "50 07");
    ExpectWire(PacketCGGuild::AddComment("0123456789"), "50 05 0A 30 31 32 33 34 35 36 37 38 39 00*41");
    ExpectWire(PacketCGGuild::ChangeAuthority(2, 6), "50 03 02 06");
    ExpectWire(PacketCGMessenger::RemoveByName("Ann"), "43 02 41 6E 6E 00*22");
    ExpectWire(PacketCGPetCommand{7, EnumPetCommand::Pick, 9}, "AB 07 00*3 00 09 00*3 00*4");
    ExpectWire(PacketCGCollectionAdd{7, 300}, "AC 07 00*3 2C 01");

    ExpectWire(PacketCGNewOfflineshop::SendForceCloseShop(), "F5 04 00 02");
    ExpectWire(PacketCGNewOfflineshop::SendBuyItem(1, 2, {5}, 3, true),
               "F5 19 00 06 01 00*3 02 00*3 03 00*3 05 00*7 01");
    ExpectWire(PacketCGNewOfflineshop::SendAuctionCreate(ItemPos(5), {9}, 60), "F5 13 00 16 3C 00*3 01 05 00 09 00*7");
    const auto shop = PacketCGNewOfflineshop::SendShopCreate({0, 1440, std::string(64, 'x'), 77},
                                                             std::vector<OfflineshopShopItemInfo>(3));
    constexpr size_t ItemCountOffset = 4 + 4 + 4 + 65; // after prefix and subheader, owner, duration and name
    EXPECT_EQ(Pack(shop).size(), ItemCountOffset + 4 + 3 * 11);
    EXPECT_EQ(Pack(shop)[ItemCountOffset], 3) << "must be the real number of items, not the given 77";
}

TEST(TradePackets, OversizedValuesAreRejected)
{
    Platform::Testing::CapturedLog log;
    EXPECT_TRUE(Pack(PacketCGShopSell(284, 1)).empty()) << "truncated, it would sell another item";
    EXPECT_TRUE(Pack(PacketCGMallCheckout{256, {}}).empty());
    EXPECT_TRUE(Pack(PacketCGMyShop{"", std::vector<ShopItemTable>(256)}).empty());
    EXPECT_TRUE(Pack(PacketCGNewOfflineshop::SendShopCreate({}, std::vector<OfflineshopShopItemInfo>(256))).empty());
    EXPECT_TRUE(Pack(PacketCGGuild::AddComment(std::string(51, 'x'))).empty());
    EXPECT_EQ(log.Take().size(), 5u);
}

// In bytes; `1 +` is the subheader.
TEST(TradePackets, RecordsHaveExpectedSizes)
{
    PacketGCShop shop{SHOP_SUBHEADER_GC_START, PacketGCShopStart{}, {}, {}, {}};
    PacketGCGuild guild;
    guild.Subheader = GUILD_SUBHEADER_GC_INFO;
    guild.GuildInfo.emplace();
    PacketGCNewOfflineshop entity;
    entity.SubHeader = SUBHEADER_GC_INSERT_SHOP_ENTITY;
    entity.InsertShopEntity.emplace();
    EXPECT_EQ(WireSize(shop), 1 + 1724u);
    EXPECT_EQ(WireSize(PacketGCItemUpdate{}), 37u);
    EXPECT_EQ(WireSize(PacketGCItemUse{}), 15u);
    EXPECT_EQ(WireSize(PacketGCItemGroundAdd{}), 20u);
    EXPECT_EQ(WireSize(PacketGCItemOwnership{}), 33u);
    EXPECT_EQ(WireSize(PacketGCShopSign{}), 37u);
    EXPECT_EQ(WireSize(PacketGCExchange{}), 46u);
    EXPECT_EQ(WireSize(PacketGCRefineInformationNew{}), 59u);
    EXPECT_EQ(WireSize(PacketGCRefineInformation{}), 58u);
    EXPECT_EQ(WireSize(PacketGCViewEquip{}), 1220u);
    EXPECT_EQ(WireSize(PacketGCAcce{}), 22u);
    EXPECT_EQ(SizeOnWire(PacketAcce{}), 22u);
    EXPECT_EQ(SizeOnWire(PacketGCAcceMaterial{}), 3u);
    EXPECT_EQ(SizeOnWire(PacketGCAcceResult{}), 12u);
    EXPECT_EQ(SizeOnWire(PacketGCPartySetState{}), 6u);
    EXPECT_EQ(WireSize(PacketGCSkillLevelNew{}), 1530u);
    EXPECT_EQ(WireSize(PacketGCPartyAdd{}), 29u);
    EXPECT_EQ(WireSize(PacketGCPartyUpdate{}), 20u);
    EXPECT_EQ(WireSize(PacketGCPartyUnlink{}), 8u);
    EXPECT_EQ(WireSize(PacketGCPetInfo{}), 37u);
    EXPECT_EQ(WireSize(guild), 1 + 35u);
    EXPECT_EQ(WireSize(entity), 1 + 85u);
    EXPECT_EQ(WireSize(PacketCGNewOfflineshop::SendFilterRequest({})), 1 + 117u);
    EXPECT_EQ(WireSize(PacketCGNewOfflineshop::SendOfferCreate({})), 1 + 51u);
}

TEST(TradePackets, ListsEndWithPacketOrCount)
{
    EXPECT_EQ(ReadWire<PacketGCMessenger>("00").List.size(), 0u);
    const auto friends = ReadWire<PacketGCMessenger>("00 01 03 41 6E 6E 00 02 42 6F").List;
    ASSERT_EQ(friends.size(), 2u);
    EXPECT_EQ(friends[0].CharacterName, "Ann");
    EXPECT_EQ(friends[1].CharacterName, "Bo");

    const auto members = ReadWire<PacketGCGuild>("02 01 00*12 02 00*11 01 41 00*24 03 00*12").GuildList;
    ASSERT_EQ(members.size(), 3u);
    EXPECT_EQ(members[1].Name, "A");
    EXPECT_THROW(ReadWire<PacketGCGuild>("02 01 00*11"), EndOfData);
    EXPECT_THROW(ReadWire<PacketGCGuild>("04"), PacketError); // GUILD_SUBHEADER_GC_ADD, whose fields aren't known
    EXPECT_EQ(ReadWire<PacketGCGuild>("03 02 01 00*10 02 00*10").GuildGrade.size(), 2u);
    EXPECT_THROW(ReadWire<PacketGCGuild>("03 02 01 00*10 01 00*10"), PacketError); // grade 1 comes twice
    EXPECT_EQ(ReadWire<PacketGCGuild>("10 07 00*3 41*12").GuildName.at(0).Name, std::string(12, 'A'));
    EXPECT_TRUE(ReadWire<PacketGCGuild>("08 00*34 02").GuildInfo->HasLand);

    const auto land = ReadWire<PacketGCLandList>("01 00*3 6A FF FF FF FA 00*3 00*12").Lands.at(0);
    // The packet has -150 and 250 hundredths, which are cut to whole units.
    EXPECT_EQ(land.X, -1);
    EXPECT_EQ(land.Y, 2);
    EXPECT_THROW(ReadWire<PacketGCLandList>("00*25"), EndOfData);

    const auto mails = ReadWire<PacketGCMail>("00 01 07 00 02 00 41*33 00*256 00*8 C8 00*7600 00").Mails;
    ASSERT_EQ(mails.size(), 1u);
    EXPECT_EQ(mails[0].Rewards.size(), 200u);
    EXPECT_TRUE(mails[0].IsRead);
    EXPECT_EQ(mails[0].Title.size(), 33u);

    EXPECT_EQ(ReadWire<PacketGCCollection>("00 00 00 FF FF").Collections.size(), 0u); // the count is -1
    EXPECT_EQ(ReadWire<PacketGCCollection>("00 00 00 02 00 00*50").Collections.size(), 2u);
    EXPECT_THROW(ReadWire<PacketGCCollection>("04"), PacketError);

    const auto owner =
        ReadWire<PacketGCNewOfflineshop>("02 00*73 01 00*3 02 00*3 01 00*3 00*61 00*122 00*51").ShopOpenOwner;
    EXPECT_EQ(owner->Items.size(), 1u);
    EXPECT_EQ(owner->SoldItems.size(), 2u);
    EXPECT_EQ(owner->Offers.size(), 1u);
    // 2148 items of 61 bytes are the most that MaxPacketSize allows.
    EXPECT_THROW(ReadWire<PacketGCNewOfflineshop>("07 64 08 00 00"), EndOfData) << "2148 items could still arrive";
    EXPECT_ANY_THROW(ReadWire<PacketGCNewOfflineshop>("07 FF FF FF FF"));
    EXPECT_THROW(ReadWire<PacketGCNewOfflineshop>("FF"), PacketError);
}
