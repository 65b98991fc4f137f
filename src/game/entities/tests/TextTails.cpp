#include "actors/Actor.h"
#include "entities/TextTailManager.h"
#include "testing/FakeWorld.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct TextTails : SceneTest
{
};
}

TEST_F(TextTails, ShowWhoCanBePicked)
{
    FakeCharacters world;
    FakeEntity wolf{8, "Wolf"};
    world.Add(wolf);
    const Ref<TextTailManager> tails = Object::Create("Tails")->Add<TextTailManager>();
    const Ref<Actor> body = Object::Create("Wolf")->Add<Actor>();
    body->SetBounds({{0, 1, 0}, {1, 1.5f, 1}});
    const Ref<TextTail> tail = OpenScreen<TextTail>(Object::Create("Canvas"));
    const auto text = [&](const char* line) { return tail->Host()->Find(std::string("Contents/") + line)->Get<TextTailInstance>()->Text(); };
    tail->VID = 8;
    tail->Owner = Ref<IActor>(body);
    tails->Register(tail);
    tails->UpdateEntityTextTail(8);
    EXPECT_FLOAT_EQ(tail->Height, 2.6f);
    tails->RegisterChatTail(8, "Grr");
    tails->RegisterChatTail(9, "Nobody");
    EXPECT_TRUE(tail->Host()->Find("Contents/Chat")->Active());
    EXPECT_EQ(text("Chat"), "Grr");

    const auto isShown = [&] { return Frames(1), tail->Host()->Active(); };
    EXPECT_FALSE(isShown());
    wolf.AnswerCanPickInstance = true;
    EXPECT_TRUE(isShown());
    wolf.AnswerIsGuildWall = true;
    EXPECT_FALSE(isShown());
    wolf.AnswerIsGuildWall = false;
    world.Entities.clear();
    EXPECT_FALSE(isShown());
    tails->DeleteCharacterTextTail(8);
    tails->SetCharacterText(8, "Fox");
    EXPECT_EQ(text("Character"), "");
}
