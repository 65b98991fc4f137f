#include "physics/Queries.h"
#include "physics/Triggers.h"
#include "testing/Testing.h"
#include <set>
#include <sstream>

namespace Platform
{
using namespace Testing;
namespace
{
struct Listener final : Component
{
    void TriggerEnter(Ref<Collider> other) override
    {
        RecordEvent(Triggers::Own->Host()->Name + "+" + other->Host()->Name);
    }
    void TriggerExit(Ref<Collider> other) override
    {
        RecordEvent(Triggers::Own->Host()->Name + "-" + other->Host()->Name);
    }
};

struct Colliders : SceneTest
{
    static LayerMask Mask(std::string_view names)
    {
        LayerMask mask;
        EXPECT_TRUE(ReadField(names, mask)) << names;
        return mask;
    }
    template<class T> static Ref<T> Make(const char* name, glm::vec3 place, std::string_view layer = "Default")
    {
        const auto object = Object::Create(name);
        object->SetPosition(place);
        object->Layer = *Layers::Find(layer);
        object->Add<Listener>();
        return object->Add<T>();
    }
    static Ref<SphereCollider> Ball(const char* name, glm::vec3 place, std::string_view layer, uint32_t owner = 0)
    {
        const auto ball = Make<SphereCollider>(name, place, layer);
        ball->SetTrigger(true);
        ball->SetOwner(owner);
        return ball;
    }
    static std::string Step() // runs a frame and returns the reports, sorted, because pairs come in any order
    {
        Frames(1);
        std::istringstream heard(TakeEvents());
        const std::set<std::string> words{std::istream_iterator<std::string>(heard), {}};
        for (const std::string& word : words)
            RecordEvent(word);
        return TakeEvents();
    }
    static std::string Hit(glm::vec3 from, glm::vec3 direction, LayerMask mask = Mask("Default"), size_t most = 3)
    {
        std::vector<RayHit> hits(most);
        const size_t count = RayCast(from, direction, 100, mask, hits);
        for (size_t i = 0; i < count; ++i)
            RecordEvent(fmt::format("{}:{:.2f}", hits[i].object->Name, hits[i].distance));
        return TakeEvents();
    }
};

TEST_F(Colliders, RayCastReturnsNearestFirst)
{
    Make<BoxCollider>("far", {0, 0, 9});
    Make<SphereCollider>("near", {0, 0, 3});
    const auto middle = Make<CapsuleCollider>("middle", {0, 0, 6});
    Make<SphereCollider>("around", {0, 0, 0});
    EXPECT_EQ(Hit({}, {0, 0, 2}), "near:2.50 middle:5.50 far:8.50");
    EXPECT_EQ(Hit({}, {0, 0, 1}, Mask("Default"), 1), "near:2.50");

    middle->Host()->SetPosition({0, 0, 2}); // it is found there at once
    EXPECT_EQ(Hit({}, {0, 0, 1}, Mask("Default"), 1), "middle:1.50");
    middle->Host()->Layer = 5;
    EXPECT_EQ(Hit({}, {0, 0, 1}, Mask("Default"), 1), "near:2.50");
    EXPECT_EQ(Hit({}, {0, 0, 1}, Mask("Entity_Body")), "middle:1.50");
    Destroy(middle->Host());
    EXPECT_EQ(Hit({}, {0, 0, 1}, Mask("Entity_Body")), "");
    EXPECT_EQ(Hit({}, {0, 0, NAN}) + Hit({}, {0, 0, 0}), "");
}

TEST_F(Colliders, CollidersMoveWithParentObjects)
{
    const auto ship = Object::Create("ship"), deck = Object::Create("deck", ship);
    const auto mast = Make<BoxCollider>("mast", {0, 0, 0});
    mast->Host()->SetParent(deck);
    EXPECT_EQ(Hit({-5, 0, 50}, {1, 0, 0}), "");
    ship->SetPosition({0, 0, 50});
    EXPECT_EQ(Hit({-5, 0, 50}, {1, 0, 0}), "mast:4.50");
    mast->Host()->SetParent({});
    ship->SetPosition({0, 0, 70});
    EXPECT_EQ(Hit({-5, 0, 50}, {1, 0, 0}), "mast:4.50");
    mast->Host()->SetLocalScale({4, 1, 1});
    EXPECT_EQ(Hit({-5, 0, 50}, {1, 0, 0}), "mast:3.00");
}

TEST_F(Colliders, TriggersReportMeetingAndParting)
{
    const auto a = Ball("a", {0, 0, 0}, "Entity_Body", 1), b = Ball("b", {5, 0, 0}, "Entity_Body", 2);
    Ball("c", {0, 0, 0.2f}, "Entity_Body", 1); // of the same actor as a
    EXPECT_EQ(Step(), "");
    b->Host()->SetPosition({0, 0.9f, 0});
    EXPECT_EQ(Step(), "a+b b+a b+c c+b");
    b->Host()->SetPosition({0, 0.91f, 0});
    EXPECT_EQ(Step(), "");
    b->SetCentre({5, 0, 0});
    EXPECT_EQ(Step(), "a-b b-a b-c c-b");
    b->SetCentre({});
    EXPECT_EQ(Step(), "a+b b+a b+c c+b");
    b->Host()->SetActive(false);
    EXPECT_EQ(Step(), "");
    b->Host()->SetActive(true);
    EXPECT_EQ(Step(), "a+b b+a b+c c+b");
    Destroy(a->Host());
    b->Host()->SetPosition({9, 0, 0});
    EXPECT_EQ(Step(), "b-c c-b");
}

TEST_F(Colliders, OnlyCertainLayersPair)
{
    Make<BoxCollider>("wall", {0, 0, 0}, "Object_Collider");
    Ball("target", {0, 0, 0}, "Entity_Defending");
    Ball("body", {0, 0, 0}, "Entity_Body");
    EXPECT_EQ(Step(), "body+wall wall+body");
    Ball("picker", {0, 0, 0}, "Entity_ItemPicker");
    Ball("item", {0, 0, 0}, "Ground_Item");
    EXPECT_EQ(Step(), "item+picker picker+item");
}
}
}
