#include "server/player/pastimes/CardGame.h"
#include <gmock/gmock.h>

using namespace DevServer;

TEST(CardGames, SequencesAndEqualValuesScore)
{
    using Cards = std::array<CardGame::Card, 3>; // colours and values
    // Points: a sequence scores 100 in one colour and 30 in several, three equal values score 60.
    const std::pair<Cards, int32_t> rows[] = {{{{{1, 5}, {1, 3}, {1, 4}}}, 100},
                                              {{{{1, 5}, {2, 3}, {1, 4}}}, 30},
                                              {{{{1, 7}, {2, 7}, {3, 7}}}, 60},
                                              {{{{1, 1}, {1, 2}, {1, 4}}}, 0},
                                              {{{{1, 8}, {1, 1}, {1, 2}}}, 0}};
    for (const auto& [cards, score] : rows)
        EXPECT_EQ(CardGame::ScoreOf(cards), score);
}

// Plays arbitrary moves. Each game has to end, and to deal each of the 24 cards once.
TEST(CardGames, EndAfterArbitraryMoves)
{
    std::vector<std::string> replies;
    for (int round = 0; round < 50; ++round)
    {
        CardGame game([&](std::string move) { replies.push_back(std::move(move)); });
        for (int i = 0; !game.IsOver(); ++i)
        {
            ASSERT_LT(i, 1000);
            constexpr size_t Cells = 6;                                 // one more than there are
            const char* const moves[] = {"p", "a", "a", "r", "d", "a"}; // see CardGame::MakeMove()
            game.MakeMove(moves[size_t(i) % std::size(moves)], size_t(i * 7) % Cells);
            if (game.IsFieldFull()) game.ClearField();
        }
        // Games end with a card that is thrown away or cleared, or with a deal.
        EXPECT_THAT(replies.back(), testing::AnyOf(testing::StartsWith("discard"), testing::StartsWith("remaincard")));
    }
    EXPECT_EQ(std::ranges::count_if(replies, [](const std::string& move) { return move.starts_with("d2h"); }), 50 * 24);
}
