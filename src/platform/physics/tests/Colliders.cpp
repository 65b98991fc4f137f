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
// Records "a+b" when a collider of object a begins to touch one of b, and "a-b" when it stops.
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
    template<class T> static Ref<T> Make(const char* name, glm::vec3 position, std::string_view layer = "Default")
    {
        const auto object = Object::Create(name);
        object->SetPosition(position);
        object->Layer = *Layers::Find(layer);
        object->Add<Listener>();
        return object->Add<T>();
    }
    static Ref<SphereCollider> MakeTrigger(const char* name, glm::vec3 position, std::string_view layer,
                                           uint32_t owner = 0)
    {
        const auto sphere = Make<SphereCollider>(name, position, layer); // of radius 0.5
        sphere->SetTrigger(true);
        sphere->SetOwner(owner);
        return sphere;
    }
    // Runs a frame and returns what the listeners recorded, sorted, because pairs come in any order.
    static std::string RunFrame()
    {
        Frames(1);
        std::istringstream recorded(TakeEvents());
        const std::set<std::string> events{std::istream_iterator<std::string>(recorded), {}};
        for (const std::string& event : events)
            RecordEvent(event);
        return TakeEvents();
    }
    // Casts a ray and returns the hits as "name:distance".
    static std::string Cast(glm::vec3 from, glm::vec3 direction, LayerMask mask = Mask("Default"), size_t maxHits = 3)
    {
        std::vector<RayHit> hits(maxHits);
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
    Make<SphereCollider>("around", {0, 0, 0}); // no hit, because the ray begins inside it
    EXPECT_EQ(Cast({}, {0, 0, 2}), "near:2.50 middle:5.50 far:8.50");
    EXPECT_EQ(Cast({}, {0, 0, 1}, Mask("Default"), 1), "near:2.50");

    middle->Host()->SetPosition({0, 0, 2}); // searches use the new position at once
    EXPECT_EQ(Cast({}, {0, 0, 1}, Mask("Default"), 1), "middle:1.50");
    middle->Host()->Layer = 5; // Entity_Body
    EXPECT_EQ(Cast({}, {0, 0, 1}, Mask("Default"), 1), "near:2.50");
    EXPECT_EQ(Cast({}, {0, 0, 1}, Mask("Entity_Body")), "middle:1.50");
    Destroy(middle->Host());
    EXPECT_EQ(Cast({}, {0, 0, 1}, Mask("Entity_Body")), "");
    EXPECT_EQ(Cast({}, {0, 0, NAN}) + Cast({}, {0, 0, 0}), "");
}

TEST_F(Colliders, CollidersMoveWithParentObjects)
{
    const auto ship = Object::Create("ship"), deck = Object::Create("deck", ship);
    const auto mast = Make<BoxCollider>("mast", {0, 0, 0});
    mast->Host()->SetParent(deck);
    EXPECT_EQ(Cast({-5, 0, 50}, {1, 0, 0}), "");
    ship->SetPosition({0, 0, 50});
    EXPECT_EQ(Cast({-5, 0, 50}, {1, 0, 0}), "mast:4.50");
    mast->Host()->SetParent({});
    ship->SetPosition({0, 0, 70});
    EXPECT_EQ(Cast({-5, 0, 50}, {1, 0, 0}), "mast:4.50");
    mast->Host()->SetLocalScale({4, 1, 1});
    EXPECT_EQ(Cast({-5, 0, 50}, {1, 0, 0}), "mast:3.00");
}

TEST_F(Colliders, TriggersReportBeginAndEndOfContacts)
{
    const auto a = MakeTrigger("a", {0, 0, 0}, "Entity_Body", 1), b = MakeTrigger("b", {5, 0, 0}, "Entity_Body", 2);
    MakeTrigger("c", {0, 0, 0.2f}, "Entity_Body", 1); // has the same owner as a
    EXPECT_EQ(RunFrame(), "");
    b->Host()->SetPosition({0, 0.9f, 0});
    EXPECT_EQ(RunFrame(), "a+b b+a b+c c+b");
    b->Host()->SetPosition({0, 0.91f, 0});
    EXPECT_EQ(RunFrame(), "");
    b->SetCentre({5, 0, 0});
    EXPECT_EQ(RunFrame(), "a-b b-a b-c c-b");
    b->SetCentre({});
    EXPECT_EQ(RunFrame(), "a+b b+a b+c c+b");
    b->Host()->SetActive(false); // hidden and destroyed colliders report no end
    EXPECT_EQ(RunFrame(), "");
    b->Host()->SetActive(true);
    EXPECT_EQ(RunFrame(), "a+b b+a b+c c+b");
    Destroy(a->Host());
    b->Host()->SetPosition({9, 0, 0});
    EXPECT_EQ(RunFrame(), "b-c c-b");
}

TEST_F(Colliders, OnlyCertainLayersPair)
{
    Make<BoxCollider>("wall", {0, 0, 0}, "Object_Collider");
    MakeTrigger("target", {0, 0, 0}, "Entity_Defending");
    MakeTrigger("body", {0, 0, 0}, "Entity_Body");
    EXPECT_EQ(RunFrame(), "body+wall wall+body");
    MakeTrigger("picker", {0, 0, 0}, "Entity_ItemPicker");
    MakeTrigger("item", {0, 0, 0}, "Ground_Item");
    EXPECT_EQ(RunFrame(), "item+picker picker+item");
}
}
}
