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
    static Ref<TextTail> MakeTail()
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
    const Ref<Actor> actor = Object::Create("Wolf")->Add<Actor>();
    actor->SetBounds({.Center = {0, 1, 0}, .Extents = {1, 1.5f, 1}});
    const Ref<TextTail> tail = MakeTail();
    const auto getText = [&](const char* line) {
        return tail->Host()->Find(std::string("Contents/") + line)->Get<TextTailInstance>()->Text();
    };
    constexpr uint32_t WolfVid = 8, UnknownVid = 9;
    tail->VID = WolfVid;
    tail->Owner = Ref<IActor>(actor);
    tails->Register(tail);
    tails->UpdateEntityTextTail(WolfVid);
    EXPECT_FLOAT_EQ(tail->Height, 2.6f) << "a little above the wolf";
    tails->RegisterChatTail(WolfVid, "Grr");
    tails->RegisterChatTail(UnknownVid, "Nobody");
    EXPECT_TRUE(tail->Host()->Find("Contents/Chat")->Active());
    EXPECT_EQ(getText("Chat"), "Grr");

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
    tails->DeleteCharacterTextTail(WolfVid);
    tails->SetCharacterText(WolfVid, "Fox");
    EXPECT_EQ(getText("Character"), "");
}

TEST_F(TextTails, ShowsNearOrTargetedCharacters)
{
    FakeCharacters world;
    FakeEntity hero{1}, wolf{8, "Wolf"};
    world.Main = hero;
    const Ref<Object> camera = Object::Create("Camera");
    camera->Add<Camera>();
    camera->SetPosition({0, 1, -5});
    const Ref<Actor> actor = Object::Create("Wolf")->Add<Actor>();
    actor->SetEntity(wolf);
    const Ref<TextTail> tail = MakeTail();
    tail->Owner = Ref<IActor>(actor);
    const auto isShownAt = [&](glm::vec3 position) {
        actor->SetPixelPosition(position);
        actor->Host()->SetPosition(position);
        tail->OnUpdate();
        return tail->IsShown();
    };
    EXPECT_TRUE(isShownAt({0, 0, 45})); // 45 units is the limit, except for a selected or targeted character
    EXPECT_FALSE(isShownAt({0, 0, 45.01f}) || isShownAt({0, 0, -20}));
    wolf.AnswerIsTargeted = true;
    EXPECT_TRUE(isShownAt({0, 0, 45.01f}));
    EXPECT_FALSE(isShownAt({0, 0, -20})) << "behind the camera";
}
