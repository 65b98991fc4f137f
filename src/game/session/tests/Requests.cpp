#include "SessionTest.h"
#include "entities/Rotation.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "net/packets/CGOfflineShop.h"
#include "net/packets/CGPlay.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/testing/ExpectWire.h"
#include "testing/FakeWorld.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Testing::ScriptedServer;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
// A character in the world, and a server that records the requests.
struct Requests : SessionTest
{
    Requests()
    {
        world.Add(hero);
        player.SetMainCharacterIndex(7);
        hero.AnswerCanAct = true;
        game.Connect("127.0.0.1", server.Port());
        TakeEvents();
    }
    std::vector<std::string> TakeRequests() // all since the last call, as bytes: "3D 04 03 02 01"
    {
        constexpr uint32_t EndMark = 0xFFFFFFFF;
        game.SendTargetPacket(EndMark);
        std::vector<std::string> requests;
        auto& received = server.Client().Unanswered;
        while (FramesUntil([&] { return !received.empty(); }))
        {
            const auto packet = std::move(received.front());
            received.pop_front();
            if (packet->OpCode == PacketCGTarget::Header && packet->As<PacketCGTarget>()._vid == EndMark)
                return requests;
            requests.push_back(VuriZaz::Testing::ToHex(packet->Pack()));
        }
        ADD_FAILURE() << "the last request should arrive";
        return requests;
    }

    ScriptedServer server;
    FakeMap map{{2000, 100}};
    FakeEntity hero{7};
};
constexpr glm::vec3 Position{2000 - 1234.7f, 3, 467.3f}; // 1234.7, 567.3 on the server: sent as 123400, 56700
}

// "00*22" stands for 22 bytes of 00.
TEST_F(Requests, RequestsHaveServerFormat)
{
    SteppedClock clock;
    ElapsedTimer::Init();
    ElapsedTimer::SetServerTime(1000);
    game.RegisterEmoticon("(sweat)");
    player.AppendPartyMember(0x70, "Hero");
    player.LinkPartyMember(0x70, 7);
    const std::pair<bool, std::string_view> rows[] = {
        {game.SendCharacterStatePacket(Position, 270, 1, 0),
         "07 01 00 36 08 E2 01 00 7C DD 00 00 E8 03 00 00 00 00 00 00"},
        {game.SendTargetPacket(0x01020304), "3D 04 03 02 01"},
        {game.SendShootPacket(5), "36 05"},
        {game.SendFlyTargetingPacket(9, Position), "33 09 00 00 00 08 E2 01 00 7C DD 00 00"},
        {game.SendAddFlyTargetingPacket(9, Position), "35 09 00 00 00 D4 2A 01 00 6C B6 00 00"}, // a scene position
        {game.SendUseSkillPacket(5, 9), "34 05 00 00 00 09 00 00 00"},
        {game.SendOnClickPacket(9), "1A 09 00 00 00"},
        {game.SendFishingPacket(94), "52 12"}, // 18 steps of 5 degrees
        {game.SendPickPetCommandPacket(9, 8), "AB 09 00 00 00 00 08 00 00 00 00 00 00 00"},
        {game.SendChatPacket("Hi", CHAT_TYPE_SHOUT), "03 07 00 06 48 69 00"},
        {game.SendEmoticon(EMOTICON_SWEAT), "03 0C 00 00 28 73 77 65 61 74 29 00"},
        {game.SendWhisperPacket("Ann", "Hi"), "13 1F 00 41 6E 6E 00*22 48 69 00"},

        {game.SendItemPickUpPacket(9), "0F 09 00 00 00"},
        {game.SendItemUsePacket(5), "0B 01 05 00"},
        {game.SendItemMovePacket(5, 260, 3), "0D 01 05 00 01 04 01 03"},
        {game.SendItemUseToItemPacket(5, 6), "3C 01 05 00 01 06 00"},
        {game.SendItemDropPacket(EQUIPMENT, 5, 3), "14 02 05 00 00 00 00 00 03"},
        {game.SendGiveItemPacket(9, ItemPos(5), 3), "53 09 00 00 00 01 05 00 03"},
        {game.SendRefinePacket(5, 3), "60 05 03"},
        {game.SendCollectionAddPacket(9, 260), "AC 09 00 00 00 04 01"},
        {game.SendQuickSlotAddPacket(8, SLOT_TYPE_SKILL, 5), "10 08 02 05"},
        {game.SendQuickSlotDelPacket(8), "11 08"},
        {game.SendQuickSlotMovePacket(8, 5), "12 08 05"},

        {game.SendShopBuyPacket(5), "32 01 01 05"},
        {game.SendShopSellPacket(5, 3, INVENTORY), "32 03 05 03"},
        {game.SendShopEndPacket(), "32 00"},
        {game.SendBuildPrivateShopPacket("A", {{9, 3, ItemPos(5), 7, 2}}),
         "37 41 00*32 01 09 00 00 00 03 01 05 00 07 00 00 00 02"},
        {game.SendSafeboxCheckInPacket(INVENTORY, 5, 6), "46 06 01 05 00"},
        {game.SendSafeboxCheckoutPacket(5, 6), "47 06 01 05 00"},
        {game.SendSafeboxItemMovePacket(5, 6, 3), "4D 03 05 00 03 06 00 03"},
        {game.SendMallCheckoutPacket(5, 6), "45 05 01 06 00"},
        {game.SendExchangeStartPacket(9), "1B 00 09 00 00 00 00 01 FF FF"},
        {game.SendExchangeItemAddPacket(ItemPos(5), 6), "1B 01 00 00 00 00 06 01 05 00"},
        {game.SendExchangeItemRemovePacket(6), "1B 02 06 00 00 00 00 01 FF FF"},
        {game.SendExchangeGoldAddPacket(1'000'000), "1B 03 40 42 0F 00 00 01 FF FF"},
        {game.SendExchangeAcceptPacket(), "1B 04 00 00 00 00 00 01 FF FF"},
        {game.SendExchangeEndPacket(), "1B 05 00 00 00 00 00 01 FF FF"},

        {game.SendPartyInvitePacket(9), "48 09 00 00 00"},
        {game.SendPartyInviteAnswerPacket(9, true), "49 09 00 00 00 01"},
        {game.SendPartyExitPacket(), "4A 70 00 00 00"},
        {game.SendPartyParameterPacket(PARTY_EXP_DISTRIBUTION_PARITY), "4E 01"},
        {game.SendPartySetStatePacket(9, PARTY_ROLE_TANKER, true), "4B 09 00 00 00 03 01"},
        {game.SendGuildAddMemberPacket(9), "50 00 09 00 00 00"},
        {game.SendGuildRemoveMemberPacket(9), "50 01 09 00 00 00"},
        {game.SendGuildChangeGradeNamePacket(5, "A"), "50 02 05 41 00*8"},
        {game.SendGuildChangeGradeAuthorityPacket(5, 3), "50 03 05 03"},
        {game.SendGuildOfferPacket(0x100000009), "50 04 09 00 00 00"}, // the packet has only the low 32 bits
        {game.SendGuildBoardAddCommentRequest("Hi"), "50 05 02 48 69 00*49"},
        {game.SendGuildBoardDeleteCommentRequest(9), "50 06 09 00 00 00"},
        {game.SendGuildBoardRefreshCommentsRequest(9), "50 07"},
        {game.SendGuildChangeMemberGradePacket(9, 5), "50 08 09 00 00 00 05"},
        {game.SendGuildInviteAnswerPacket(9, true), "50 0B 09 00 00 00 01"},
        {game.SendAnswerMakeGuildPacket("A"), "51 41 00*12"},
        {game.SendMessengerAddByVIDPacket(9), "43 00 09 00 00 00"},
        {game.SendMessengerAddByNamePacket("A"), "43 01 41 00*24"},
        {game.SendMessengerRemovePacket("A", "B"), "43 02 41 00*24"},

        {game.SendScriptAnswerPacket(5), "1D 05"},
        {game.SendScriptButtonPacket(-2), "42 FE FF FF FF"},
        {game.SendQuestInputStringPacket("A"), "1E 41 00*64"},
        {game.SendQuestConfirmPacket(9, true), "1F 09 00 00 00 01"},
        {game.SendScriptSelectItemPacket(5), "72 05 00 00 00"},
        {game.SendScriptEventRewardSelectPacket(5), "20 05"},

        {game.SendOfflineShopClick(9), "F5 08 00 1A 09 00 00 00"},
        {game.SendOfflineShopClickOwner(), "F5 04 00 05"},
        {game.SendOfflineShopBuyItem(1, 2, 3, 4, true),
         "F5 19 00 06 01 00 00 00 02 00 00 00 04 00 00 00 03 00 00 00 00 00 00 00 01"},
        {game.SendOfflineShopEditItem(9, {3}), "F5 10 00 09 09 00 00 00 03 00 00 00 00 00 00 00"},
        {game.SendOfflineShopRemoveItem(9), "F5 08 00 08 09 00 00 00"},
        {game.SendOfflineShopAddItem({ItemPos(5), {3}}), "F5 0F 00 07 01 05 00 03 00 00 00 00 00 00 00"},
        {game.SendOfflineShopClose(), "F5 04 00 02"},
        {game.SendOfflineShopSafeboxOpen(), "F5 04 00 0F"},
        {game.SendOfflineShopSafeboxClose(), "F5 04 00 12"},
        {game.SendOfflineShopTakeMoney(3), "F5 0C 00 11 03 00 00 00 00 00 00 00"},
        {game.SendOfflineShopTakeItem(9), "F5 08 00 10 09 00 00 00"},
        {game.SendOfflineShopCreate({9, 8, "A"}, {{ItemPos(5), {3}}}),
         "F5 5C 00 00 09 00 00 00 08 00 00 00 41 00*64 01 00 00 00 01 05 00 03 00 00 00 00 00 00 00"},
        {game.SendOfflineFilterRequest({}), "F5 79 00 0A 00*117"},
    };
    const std::vector<std::string> requests = TakeRequests();
    ASSERT_EQ(requests.size(), std::size(rows));
    for (size_t i = 0; i < requests.size(); i++)
    {
        const auto& [isSent, bytes] = rows[i];
        EXPECT_TRUE(isSent) << bytes;
        EXPECT_EQ(requests[i], VuriZaz::Testing::ToHex(VuriZaz::Testing::FromHex(bytes)));
    }
}

// The dropped requests return true, except for dropping items and offline shops.
TEST_F(Requests, RequestsAreDroppedWhileCharacterCannotAct)
{
    const auto sendAll = [this] { // returns the results of the functions, 1 = true
        std::string results;
        for (const bool result : {game.SendCharacterStatePacket({}, 0, 1, 0),
                                  game.SendAttackPacket(0, 9),
                                  game.SendItemPickUpPacket(9),
                                  game.SendItemUsePacket(5),
                                  game.SendItemMovePacket(5, 6, 1),
                                  game.SendItemUseToItemPacket(5, 6),
                                  game.SendQuickSlotAddPacket(1, SLOT_TYPE_SKILL, 5),
                                  game.SendQuickSlotDelPacket(1),
                                  game.SendQuickSlotMovePacket(1, 2),
                                  game.SendShopBuyPacket(5),
                                  game.SendShopSellPacket(5, 1, INVENTORY),
                                  game.SendShopEndPacket(),
                                  game.SendExchangeStartPacket(9),
                                  game.SendExchangeItemAddPacket(ItemPos(5), 1),
                                  game.SendExchangeItemRemovePacket(1),
                                  game.SendExchangeGoldAddPacket(1),
                                  game.SendExchangeAcceptPacket(),
                                  game.SendExchangeEndPacket(),
                                  game.SendScriptEventRewardSelectPacket(1),
                                  game.SendItemDropPacket(INVENTORY, 5, 1),
                                  game.SendOfflineShopClick(9),
                                  game.SendOfflineShopClickOwner(),
                                  game.SendOfflineShopBuyItem(1, 2, 3, 4, false),
                                  game.SendOfflineShopEditItem(9, {}),
                                  game.SendOfflineShopRemoveItem(9),
                                  game.SendOfflineShopAddItem({}),
                                  game.SendOfflineShopCreate({}, {}),
                                  game.SendOfflineShopClose(),
                                  game.SendOfflineShopSafeboxOpen(),
                                  game.SendOfflineShopSafeboxClose(),
                                  game.SendOfflineShopTakeMoney(1),
                                  game.SendOfflineShopTakeItem(9),
                                  game.SendOfflineFilterRequest({})})
            results += result ? '1' : '0';
        return results;
    };
    const std::string results = std::string(19, '1') + std::string(14, '0');
    hero.AnswerCanAct = false;
    EXPECT_EQ(sendAll(), results);
    hero.AnswerCanAct = hero.AnswerIsSoul = true;
    EXPECT_EQ(sendAll(), results);
    constexpr uint32_t HiddenVid = 8;
    player.SetMainCharacterIndex(HiddenVid);
    EXPECT_EQ(sendAll(), results);
    EXPECT_THAT(TakeRequests(), IsEmpty());
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(Requests, ChatIsLimitedAndSlashRepeatsCommand)
{
    const auto sentLength = [this](std::string_view message) -> size_t { // 0 = nothing was sent
        // The size includes the 0 after the message. Bytes are written like "03 ".
        constexpr size_t HeaderSize = 5, CharactersPerByte = 3;
        EXPECT_TRUE(game.SendChatPacket(std::string(message), CHAT_TYPE_TALKING));
        const std::vector<std::string> requests = TakeRequests();
        return requests.empty() ? 0 : (requests[0].size() + 1) / CharactersPerByte - HeaderSize;
    };
    EXPECT_EQ(sentLength(std::string(511, 'a')), 511u);
    EXPECT_EQ(sentLength(std::string(512, 'a')), 0u);
    EXPECT_EQ(sentLength(""), 0u);
    EXPECT_EQ(sentLength("/"), 1u) << "there is no command to repeat yet";

    constexpr std::string_view Command = "/skillup 5";
    EXPECT_EQ(sentLength(Command), Command.size());
    EXPECT_EQ(sentLength("/"), Command.size());
    sentLength("/safebox_password 1234");
    sentLength("/mall_password 1234");
    EXPECT_EQ(sentLength("/"), Command.size()) << "passwords should not be repeated";
    EXPECT_FALSE(game.SendEmoticon(EMOTICON_FISH)); // no texts of emoticons are registered
}

TEST_F(Requests, AttacksCarryNumberOfComboStep)
{
    for (const uint8_t func : {FUNC_COMBO, FUNC_MOVE, FUNC_COMBO})
    {
        game.SendCharacterStatePacket({}, 0, func, 0);
        game.SendAttackPacket(0, 9);
    }
    const std::vector<std::string> requests = TakeRequests(); // movement and attack in turn
    ASSERT_EQ(requests.size(), 6u);
    const auto stepNumber = [&](size_t i) { // its lowest byte
        constexpr size_t InMovement = 16, InAttack = 6;
        return VuriZaz::Testing::FromHex(requests[i]).at(i % 2 ? InAttack : InMovement);
    };
    const uint8_t first = stepNumber(0);
    EXPECT_EQ(stepNumber(1), first);
    EXPECT_EQ(stepNumber(2), 0) << "a movement without an attack has none";
    EXPECT_EQ(stepNumber(3), first);
    EXPECT_EQ(stepNumber(4), uint8_t(first + 1));
    EXPECT_EQ(stepNumber(5), uint8_t(first + 1));
}

TEST_F(Requests, EquipmentCannotBeTakenOffDuringAttack)
{
    const GameTables tables{{{"ItemData", "Id,Type\n11,ITEM_TYPE_WEAPON\n"}}};
    player.SetItemData(ItemPos(Equipment_Weapon), {.Vnum = 11, .Count = 1});
    const auto countSentRequests = [this] {
        constexpr int32_t PotionCell = 6;
        EXPECT_TRUE(game.SendItemMovePacket(Equipment_Weapon, 5, 1));
        EXPECT_TRUE(game.SendItemUsePacket(Equipment_Weapon));
        EXPECT_TRUE(game.SendItemUsePacket(PotionCell));
        return TakeRequests().size();
    };
    EXPECT_EQ(countSentRequests(), 3u);
    screens.EventErrorMessage.Add(*this, [](const std::string& reason) { RecordEvent(reason); });
    hero.AnswerIsAttacking = true;
    EXPECT_EQ(countSentRequests(), 1u);
    EXPECT_EQ(TakeEvents(), "CANNOT_TAKE_OFF_IN_FIGHT CANNOT_TAKE_OFF_IN_FIGHT")
        << "the weapon should neither be moved nor used, but the potion can be drunk";
    hero.AnswerCanAct = false;
    EXPECT_EQ(countSentRequests(), 0u);
    EXPECT_EQ(TakeEvents(), "GAME_SHOP_CANNOT_DO_NOW GAME_SHOP_CANNOT_DO_NOW GAME_SHOP_CANNOT_DO_NOW");
}

TEST_F(Requests, ValuesTooLargeForPacketAreRefused)
{
    const std::pair<bool, std::string_view> rows[] = {
        {game.SendItemDropPacket(INVENTORY, 260, 1), "SendItemDropPacket(slotPos=260) - Strange cell"},
        {game.SendMallCheckoutPacket(5, 260), "SendMallCheckoutPacket(slotNumber=260) - Strange cell"},
        {game.SendRefinePacket(260, 1), "SendRefinePacket Error"},
        {game.SendSafeboxCheckInPacket(INVENTORY, 5, 260), "SendSafeboxCheckInPacket Error"},
    };
    const std::vector<std::string> lines = log.Take();
    for (const auto& [isSent, error] : rows)
    {
        EXPECT_FALSE(isSent) << error;
        EXPECT_THAT(lines, testing::Contains(testing::HasSubstr(std::string(error))));
    }
    EXPECT_FALSE(game.SendSafeboxWithdrawMoneyPacket(5)) << "the server has no such request";
    EXPECT_THAT(TakeRequests(), IsEmpty());
}

TEST_F(Requests, PartyMemberOutOfViewIsNotRemoved)
{
    player.AppendPartyMember(9, "Ann"); // has no VID
    player.SetMainCharacterIndex(0);
    EXPECT_FALSE(game.SendPartyRemovePacketVID(0));
    EXPECT_FALSE(game.SendPartyExitPacket());
    EXPECT_THAT(TakeRequests(), IsEmpty());
}

TEST_F(Requests, QuickBarSendsRequests)
{
    constexpr int32_t ItemSlot = 0, WaterSlot = 1, EmptySlot = 2, LastSlot = 31, UnusableSlot = 32;
    constexpr uint8_t ItemCell = 5, WaterCell = 6;
    constexpr uint32_t WaterOfLife = 50804;
    const GameTables tables{{{"ItemData", "Id,Type\n50804,ITEM_TYPE_USE\n"}}};
    RecordOn(model.EventShowAutoPotionUI, "auto-potions");
    player.SetItemData(ItemPos(WaterCell), {.Vnum = WaterOfLife, .Count = 1});
    player.AddQuickSlot(ItemSlot, SLOT_TYPE_INVENTORY, ItemCell);
    player.AddQuickSlot(WaterSlot, SLOT_TYPE_INVENTORY, WaterCell);
    player.AddQuickSlot(UnusableSlot, SLOT_TYPE_INVENTORY, ItemCell);
    EXPECT_TRUE(player.RequestUseGlobalQuickSlot(ItemSlot));
    EXPECT_FALSE(player.RequestUseGlobalQuickSlot(WaterSlot));
    EXPECT_FALSE(player.RequestUseGlobalQuickSlot(EmptySlot));
    EXPECT_FALSE(player.RequestUseGlobalQuickSlot(UnusableSlot));
    EXPECT_EQ(TakeEvents(), "auto-potions") << "water should only open its window";
    player.RequestAddToEmptyLocalQuickSlot(SLOT_TYPE_SKILL, 4);
    player.RequestMoveGlobalQuickSlotToLocalQuickSlot(WaterSlot, 3);
    player.RequestDeleteGlobalQuickSlot(LastSlot);
    player.RequestDeleteGlobalQuickSlot(UnusableSlot);
    EXPECT_THAT(TakeRequests(), ElementsAre("0B 01 05 00", "10 02 02 04", "12 01 03", "11 1F"));
}

TEST_F(Requests, TargetChangesAreSent)
{
    SteppedClock clock;
    ElapsedTimer::Init();
    clock.Step(10);
    constexpr uint32_t AnnVid = 8, BobVid = 9;
    FakeEntity ann{AnnVid, "Ann"}, bob{BobVid, "Bob"};
    world.Add(ann);
    world.Add(bob);
    hero.AnswerCanChangeTarget = hero.AnswerIsTargetableInstance = true;
    RecordOn(model.EventRefreshTargetBoardByVID, "board");
    RecordOn(model.EventCloseTargetBoard, "close");
    player.SetTarget(AnnVid, true);
    player.SetTarget(BobVid, false); // too early
    clock.Step(2);
    player.SetTarget(BobVid, false);
    EXPECT_EQ(TakeEvents(), "Ann.OnTargeted() Hero.SetFlyTargetInstance(8) Ann.OnUntargeted() Bob.OnTargeted() "
                            "Hero.SetFlyTargetInstance(9)");
    player.NotifyCharacterUpdate(AnnVid);
    player.NotifyCharacterUpdate(BobVid);
    hero.AnswerIsTargetableInstance = false;
    player.NotifyCharacterUpdate(BobVid);
    EXPECT_EQ(TakeEvents(), "board:9 Bob.OnUntargeted() Hero.ClearFlyTargetInstance() close");
    EXPECT_FALSE(player.IsTarget());
    EXPECT_THAT(TakeRequests(), ElementsAre("3D 08 00 00 00", "3D 09 00 00 00", "3D 00 00 00 00"));

    hero.AnswerIsTargetableInstance = true;
    player.SetTarget(AnnVid, true);
    hero.AnswerCanChangeTarget = false; // still shooting
    player.NotifyCharacterDead(AnnVid);
    EXPECT_FALSE(player.IsTarget());
    EXPECT_THAT(TakeRequests(), ElementsAre("3D 08 00 00 00", "3D 00 00 00 00"));
}

TEST(Rotations, ServerAndSceneFaceTheSameDirection)
{
    const FakeMap map;
    for (const float rotation : {0.f, 30.f, 90.f, 181.f, 270.f})
    {
        const glm::vec2 step = map.LocalToGlobalPosition(DirectionOf(rotation) * 1000.f);
        EXPECT_NEAR(GetDegreeFromPosition(step.x, step.y), ServerRotation(rotation), 0.1);
        EXPECT_FLOAT_EQ(ServerRotation(ServerRotation(rotation)), rotation);
    }
}

TEST_F(Requests, LettersOutsideLatin1AreReported)
{
    GameTables tables{{{"LocaleGame", "name,en\nCHAT_LETTERS_LOST,lost {0}\nNAME_LETTERS_LOST,no {0}\n"}}};
    tables.Use();
    GameChat chat;
    GameChat::Create(chat);
    screens.EventChattingMessageReceived.Add(*this, [](const ChatLine& line, bool) { RecordEvent(line.Text); });
    model.EventReceiveInfoMessage.Add(*this, [](const std::string& text) { RecordEvent(text); });
    game.SendChatPacket("Łódź, ok", CHAT_TYPE_TALKING);
    EXPECT_EQ(TakeEvents(), "") << "lost accents should not be reported";
    game.SendChatPacket("Γεια", CHAT_TYPE_TALKING);
    game.SendWhisperPacket("Brakka", "да");
    EXPECT_EQ(TakeEvents(), "lost Γεια lost да");
    EXPECT_EQ(TakeRequests().size(), 3u);
    EXPECT_FALSE(game.SendAnswerMakeGuildPacket("Волки"));
    EXPECT_FALSE(game.SendMessengerAddByNamePacket("Ω"));
    EXPECT_FALSE(game.SendBuildPrivateShopPacket("Ω", {}));
    EXPECT_EQ(TakeEvents(), "no Волки no Ω no Ω");
    EXPECT_THAT(TakeRequests(), IsEmpty());
}
