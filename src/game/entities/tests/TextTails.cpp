#include "actors/Actor.h"
#include "assets/Template.h"
#include "drawing/Camera.h"
#include "entities/TextTailManager.h"
#include "testing/FakeWorld.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct TextTails : SceneTest
{
    static Ref<TextTail> Make()
    {
        const Ref<Object> tail = Object::Create("Tail"), contents = Object::Create("Contents", tail);
        contents->Add<Group>();
        for (const char* name : {"Character", "Guild", "Owner", "Chat"})
        {
            const Ref<Object> line = Object::Create(name, contents);
            Object::Create("Text", line)->Add<Label>();
            line->Add<TextTailInstance>();
        }
        return tail->Add<TextTail>();
    }
};
}

TEST_F(TextTails, ShowsPickableCharacters)
{
    FakeCharacters world;
    FakeEntity wolf{8, "Wolf"};
    world.Add(wolf);
    const Ref<TextTailManager> tails = Object::Create("Tails")->Add<TextTailManager>();
    const Ref<Actor> body = Object::Create("Wolf")->Add<Actor>();
    body->SetBounds({{0, 1, 0}, {1, 1.5f, 1}});
    const Ref<TextTail> tail = Make();
    const auto text = [&](const char* line) {
        return tail->Host()->Find(std::string("Contents/") + line)->Get<TextTailInstance>()->Text();
    };
    tail->VID = 8;
    tail->Owner = Ref<IActor>(body);
    tails->Register(tail);
    tails->UpdateEntityTextTail(8);
    EXPECT_FLOAT_EQ(tail->Height, 2.6f);
    tails->RegisterChatTail(8, "Grr");
    tails->RegisterChatTail(9, "Nobody");
    EXPECT_TRUE(tail->Host()->Find("Contents/Chat")->Active());
    EXPECT_EQ(text("Chat"), "Grr");

    const auto isShown = [&] {
        Frames(1);
        return tail->Host()->Active();
    };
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

TEST_F(TextTails, ShowsNearOrTargetedCharacters)
{
    FakeCharacters world;
    FakeEntity hero{1}, wolf{8, "Wolf"};
    world.Main = hero;
    const Ref<Object> eye = Object::Create("Eye");
    eye->Add<Camera>();
    eye->SetPosition({0, 1, -5});
    const Ref<Actor> body = Object::Create("Wolf")->Add<Actor>();
    body->SetEntity(wolf);
    const Ref<TextTail> tail = Make();
    tail->Owner = Ref<IActor>(body);
    const auto isShown = [&](glm::vec3 place) {
        body->SetPixelPosition(place);
        body->Host()->SetPosition(place);
        tail->OnUpdate();
        return tail->IsShown();
    };
    EXPECT_TRUE(isShown({0, 0, 45}));
    EXPECT_FALSE(isShown({0, 0, 45.01f}) || isShown({0, 0, -20}));
    wolf.AnswerIsTargeted = true;
    EXPECT_TRUE(isShown({0, 0, 45.01f}));
    EXPECT_FALSE(isShown({0, 0, -20})) << "behind the camera";
}
