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
    std::vector<std::string> Sent() // all requests so far, as hex bytes
    {
        constexpr uint32_t End = 0xFFFFFFFF;
        game.SendTargetPacket(End);
        std::vector<std::string> all;
        for (auto& waiting = server.Client().Unanswered; FramesUntil([&] { return !waiting.empty(); });
             waiting.pop_front())
        {
            if (waiting.front()->OpCode == PacketCGTarget::Header && waiting.front()->As<PacketCGTarget>()._vid == End)
            {
                waiting.pop_front();
                return all;
            }
            all.push_back(VuriZaz::Testing::Spaced(waiting.front()->Pack()));
        }
        ADD_FAILURE() << "the last request should arrive";
        return all;
    }

    ScriptedServer server;
    FakeMap map{{2000, 100}};
    FakeEntity hero{7};
};
constexpr glm::vec3 there{2000 - 1234.7f, 3, 467.3f}; // 1234.7, 567.3 for the server
}

TEST_F(Requests, RequestsHaveServerFormat)
{
    SteppedClock clock;
    ElapsedTimer::Init();
    ElapsedTimer::SetServerTime(1000);
    game.RegisterEmoticon("(sweat)");
    player.AppendPartyMember(0x70, "Hero");
    player.LinkPartyMember(0x70, 7);
    const std::pair<bool, std::string_view> asked[] = {
        {game.SendCharacterStatePacket(there, 270, 1, 0),
         "07 01 00 36 08 E2 01 00 7C DD 00 00 E8 03 00 00 00 00 00 00"},
        {game.SendTargetPacket(0x01020304), "3D 04 03 02 01"},
        {game.SendShootPacket(5), "36 05"},
        {game.SendFlyTargetingPacket(9, there), "33 09 00 00 00 08 E2 01 00 7C DD 00 00"},
        {game.SendAddFlyTargetingPacket(9, there), "35 09 00 00 00 D4 2A 01 00 6C B6 00 00"}, // 765, 467
        {game.SendUseSkillPacket(5, 9), "34 05 00 00 00 09 00 00 00"},
        {game.SendOnClickPacket(9), "1A 09 00 00 00"},
        {game.SendFishingPacket(94), "52 12"},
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
        {game.SendGuildOfferPacket(0x100000009), "50 04 09 00 00 00"},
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
    const auto sent = Sent();
    ASSERT_EQ(sent.size(), std::size(asked));
    for (size_t i = 0; i < sent.size(); i++)
    {
        EXPECT_TRUE(asked[i].first) << i;
        EXPECT_EQ(sent[i], VuriZaz::Testing::Spaced(VuriZaz::Testing::FromHex(asked[i].second)));
    }
}

// The dropped requests return true, except for dropping items and offline shops.
TEST_F(Requests, RequestsAreDroppedWhileCharacterCannotAct)
{
    const auto gated = [this] {
        std::string answers;
        for (const bool answer : {game.SendCharacterStatePacket({}, 0, 1, 0),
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
            answers += answer ? '1' : '0';
        return answers;
    };
    const std::string answers = std::string(19, '1') + std::string(14, '0');
    hero.AnswerCanAct = false;
    EXPECT_EQ(gated(), answers);
    hero.AnswerCanAct = hero.AnswerIsSoul = true;
    EXPECT_EQ(gated(), answers);
    player.SetMainCharacterIndex(8);
    EXPECT_EQ(gated(), answers);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(Requests, ChatIsLimitedAndSlashRepeatsCommand)
{
    const auto says = [this](const std::string& line) {
        EXPECT_TRUE(game.SendChatPacket(line, CHAT_TYPE_TALKING));
        const auto sent = Sent();
        return sent.empty() ? 0 : (sent[0].size() + 1) / 3 - 5; // length
    };
    EXPECT_EQ(says(std::string(511, 'a')), 511u);
    EXPECT_EQ(says(std::string(512, 'a')) + says(""), 0u);
    EXPECT_EQ(says("/"), 1u);
    EXPECT_EQ(says("/skillup 5") + says("/"), 20u);
    EXPECT_EQ(says("/safebox_password 1234") + says("/mall_password 1234"), 41u);
    EXPECT_EQ(says("/"), 10u); // passwords aren't repeated
    EXPECT_FALSE(game.SendEmoticon(EMOTICON_FISH));
}

TEST_F(Requests, AttacksCarryNumberOfComboStep)
{
    for (const uint8_t func : {FUNC_COMBO, FUNC_MOVE, FUNC_COMBO})
    {
        game.SendCharacterStatePacket({}, 0, func, 0);
        game.SendAttackPacket(0, 9);
    }
    const auto sent = Sent();
    ASSERT_EQ(sent.size(), 6u);
    const auto cast = [&](size_t i) { return VuriZaz::Testing::FromHex(sent[i]).at(i % 2 ? 6 : 16); };
    EXPECT_TRUE(cast(0) == cast(1) && cast(2) == 0 && cast(3) == cast(1) && cast(4) == uint8_t(cast(0) + 1) &&
                cast(5) == cast(4));
}

TEST_F(Requests, EquipmentCannotBeTakenOffDuringAttack)
{
    const GameTables tables{{{"ItemData", "Id,Type\n11,ITEM_TYPE_WEAPON\n"}}};
    player.SetItemData(ItemPos(Equipment_Weapon), {11, 1, 0, 0, {}, {}});
    const auto takesOff = [this] {
        EXPECT_TRUE(game.SendItemMovePacket(Equipment_Weapon, 5, 1) && game.SendItemUsePacket(Equipment_Weapon) &&
                    game.SendItemUsePacket(6));
        return Sent().size();
    };
    EXPECT_EQ(takesOff(), 3u);
    screens.EventErrorMessage.Add(*this, [](const std::string& reason) { RecordEvent(reason); });
    hero.AnswerIsAttacking = true;
    EXPECT_EQ(takesOff(), 1u);
    EXPECT_EQ(TakeEvents(), "CANNOT_TAKE_OFF_IN_FIGHT CANNOT_TAKE_OFF_IN_FIGHT")
        << "the weapon should neither be moved nor used, but the potion can be drunk";
    hero.AnswerCanAct = false;
    EXPECT_EQ(takesOff(), 0u);
    EXPECT_EQ(TakeEvents(), "GAME_SHOP_CANNOT_DO_NOW GAME_SHOP_CANNOT_DO_NOW GAME_SHOP_CANNOT_DO_NOW");
}

TEST_F(Requests, ValuesTooLargeForPacketAreRefused)
{
    const std::pair<bool, std::string_view> refused[] = {
        {game.SendItemDropPacket(INVENTORY, 260, 1), "SendItemDropPacket(slotPos=260) - Strange cell"},
        {game.SendMallCheckoutPacket(5, 260), "SendMallCheckoutPacket(slotNumber=260) - Strange cell"},
        {game.SendRefinePacket(260, 1), "SendRefinePacket Error"},
        {game.SendSafeboxCheckInPacket(INVENTORY, 5, 260), "SendSafeboxCheckInPacket Error"},
        {game.SendSafeboxWithdrawMoneyPacket(5), ""},
    };
    const auto lines = log.Take();
    for (const auto& [answer, line] : refused)
    {
        EXPECT_FALSE(answer);
        EXPECT_TRUE(std::ranges::any_of(lines, [&](const std::string& all) {
            return all.find(line) != std::string::npos;
        })) << line;
    }
    EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(Requests, PartyMemberOutOfViewIsNotRemoved)
{
    player.AppendPartyMember(9, "Ann"); // has no VID
    player.SetMainCharacterIndex(0);
    EXPECT_FALSE(game.SendPartyRemovePacketVID(0) || game.SendPartyExitPacket());
    EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(Requests, QuickBarSendsRequests)
{
    const GameTables tables{{{"ItemData", "Id,Type\n50804,ITEM_TYPE_USE\n"}}};
    RecordOn(model.EventShowAutoPotionUI, "potions");
    player.SetItemData(ItemPos(6), {50804, 1, 0, 0, {}, {}});
    for (const int32_t slot : {0, 1, 32})
        player.AddQuickSlot(slot, SLOT_TYPE_INVENTORY, slot == 1 ? 6 : 5);
    EXPECT_TRUE(player.RequestUseGlobalQuickSlot(0));
    EXPECT_FALSE(player.RequestUseGlobalQuickSlot(1) || player.RequestUseGlobalQuickSlot(2) ||
                 player.RequestUseGlobalQuickSlot(32));
    EXPECT_EQ(TakeEvents(), "potions");
    player.RequestAddToEmptyLocalQuickSlot(SLOT_TYPE_SKILL, 4);
    player.RequestMoveGlobalQuickSlotToLocalQuickSlot(1, 3);
    player.RequestDeleteGlobalQuickSlot(31);
    player.RequestDeleteGlobalQuickSlot(32);
    EXPECT_THAT(Sent(), ElementsAre("0B 01 05 00", "10 02 02 04", "12 01 03", "11 1F"));
}

TEST_F(Requests, TargetChangesAreSent)
{
    SteppedClock clock;
    ElapsedTimer::Init();
    clock.Step(10);
    FakeEntity ann{8, "Ann"}, bob{9, "Bob"};
    world.Add(ann);
    world.Add(bob);
    hero.AnswerCanChangeTarget = hero.AnswerIsTargetableInstance = true;
    RecordOn(model.EventRefreshTargetBoardByVID, "board");
    RecordOn(model.EventCloseTargetBoard, "close");
    player.SetTarget(8, true);
    player.SetTarget(9, false); // too early
    clock.Step(2);
    player.SetTarget(9, false);
    EXPECT_EQ(TakeEvents(), "Ann.OnTargeted() Hero.SetFlyTargetInstance(8) Ann.OnUntargeted() Bob.OnTargeted() "
                            "Hero.SetFlyTargetInstance(9)");
    player.NotifyCharacterUpdate(8);
    player.NotifyCharacterUpdate(9);
    hero.AnswerIsTargetableInstance = false;
    player.NotifyCharacterUpdate(9);
    EXPECT_EQ(TakeEvents(), "board:9 Bob.OnUntargeted() Hero.ClearFlyTargetInstance() close");
    EXPECT_FALSE(player.IsTarget());
    EXPECT_THAT(Sent(), ElementsAre("3D 08 00 00 00", "3D 09 00 00 00", "3D 00 00 00 00"));
}

TEST(Rotations, ServerAndSceneLookTheSameWay)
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
    EXPECT_EQ(Sent().size(), 3u);
    EXPECT_FALSE(game.SendAnswerMakeGuildPacket("Волки") || game.SendMessengerAddByNamePacket("Ω") ||
                 game.SendBuildPrivateShopPacket("Ω", {}));
    EXPECT_EQ(TakeEvents(), "no Волки no Ω no Ω");
    EXPECT_THAT(Sent(), IsEmpty());
}
