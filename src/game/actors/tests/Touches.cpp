#include "actors/CollisionShapes.h"
#include "actors/tests/FightTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Collisions : FightTest
{
    Collisions() { UseFighters(""); }
};
}

TEST_F(Collisions, SpheresLeadMovementAndFollowBones)
{
    const auto walker = Fighter({0, 0, 0});
    walker->Move();
    Pass(0.1);
    walker->SetMovementPosition({0.25f, 0, 0});
    Pass(0.01);
    Pass(0.01);
    const DynamicSphereInstance& body = walker->GetBodyPointInstance().GetSpheres()[0];
    EXPECT_NEAR(body.Position.x - body.LastPosition.x, 0.25f, 0.0001f);

    walker->SetShape(2, 0); // a body with other bones
    walker->SetPixelPosition({7, 0, 0});
    Pass(0.05);
    EXPECT_NEAR(walker->GetDefendingPointInstance().GetSpheres()[0].Position.x, 7, 0.01f);
}

TEST_F(Collisions, NewActorsDoNotTouchAtOrigin)
{
    std::vector<Ref<Actor>> all;
    for (int i = 0; i < 5; ++i)
        all.push_back(Fighter({float(i) * 10 + 5, 0, 0}));
    for (int frame = 0; frame < 3; ++frame)
    {
        Frames(1, 0.02);
        for (const Ref<Actor>& actor : all)
            EXPECT_TRUE(actor->GetActorCollisions().empty()) << frame;
    }
}

TEST_F(Collisions, WalkerTouchesActorInItsWay)
{
    const auto walker = Fighter({0, 0, 0}), other = Fighter({0.8f, 0, 0});
    walker->SetAdvancingRotation(270); // towards the other one
    walker->BlendRotation(270, 0);
    walker->Move();
    Pass(0.05);
    EXPECT_TRUE(walker->TestActorCollision());
    EXPECT_EQ(walker->GetActorCollisionCount(), 1);

    walker->EnableSkipCollision();
    EXPECT_FALSE(walker->TestActorCollision());
    walker->DisableSkipCollision();
    other->DieEnd();
    EXPECT_FALSE(walker->TestActorCollision());
    other->Revive();
    EXPECT_TRUE(walker->TestActorCollision());
    DestroyNow(other->Host());
    EXPECT_EQ(walker->GetActorCollisions().size(), 0u);
}

TEST_F(Collisions, WalkerSlidesPastPeopleButNotPastDoors)
{
    const auto walker = Fighter({0, 0, 0}), other = Fighter({0.8f, 0, 0.1f});
    walker->Move();
    Pass(0.05);
    for (const auto& [type, least] : {std::pair(TYPE_PC, 0.01f), {TYPE_DOOR, 0.0f}})
    {
        other->SetType(type);
        walker->SetMovementPosition({0.2f, 0, 0});
        walker->AdjustCollisionMovement(*other);
        EXPECT_LE(glm::length(walker->GetMovementPosition()), 0.0501f);
        EXPECT_GE(glm::length(walker->GetMovementPosition()), least);
        EXPECT_TRUE(type == TYPE_PC || !walker->IsMovement());
    }
}

TEST_F(Collisions, BoxesBlockWhereTheyStand)
{
    const auto box = Object::Create("Box")->Add<BoxCollider>();
    box->SetSize({4, 2, 0.5f});
    box->Host()->SetLocalAngles({0, 45, 0});
    const auto meets = [&](glm::vec3 at) {
        return OBBCollisionInstance(*box).MovementCollisionDynamicSphere({at, at, {}, 0.3f});
    };
    EXPECT_TRUE(meets({1.2f, 0, -1.2f})); // along its length
    EXPECT_FALSE(meets({1.2f, 0, 1.2f}));

    const auto at = [](float x, float y) { return DynamicSphereInstance{{x, y, 0}, {x, y, 0}, {}, 0.3f}; };
    box->Host()->SetLocalAngles({0, 0, 0});
    const PlaneCollisionInstance plane(*box);
    EXPECT_TRUE(plane.MovementCollisionDynamicSphere(at(0, 0.2f)));
    EXPECT_FALSE(plane.MovementCollisionDynamicSphere(at(0, 0.4f)));
    EXPECT_TRUE(plane.MovementCollisionDynamicSphere(at(2.2f, 0)));
    EXPECT_FALSE(plane.MovementCollisionDynamicSphere(at(2.4f, 0)));
    const AABBCollisionInstance any(*box);
    EXPECT_TRUE(any.MovementCollisionDynamicSphere(at(9, 9)) &&
                any.GetCollisionMovementAdjust(at(9, 9)) == glm::vec3(0));
}

TEST_F(Collisions, WallStopsActor)
{
    const auto walker = Fighter({0, 0, 0});
    const auto wall = Object::Create("Wall")->Add<BoxCollider>();
    wall->Host()->Layer = Actor::Layer_Object_Collider;
    wall->SetSize({0.2f, 4, 4});
    wall->Host()->SetPosition({0.4f, 0, 0});
    walker->Move();
    Pass(0.05);
    walker->SetMovementPosition({0.02f, 0, 0});
    EXPECT_TRUE(walker->AvoidObject());
    walker->SetMovementPosition({0, 0, 0});
    EXPECT_FALSE(walker->AvoidObject()); // without movement there is nothing to avoid
    DestroyNow(wall->Host());
    walker->SetMovementPosition({0.02f, 0, 0});
    EXPECT_FALSE(walker->AvoidObject());
}

namespace
{
struct LongBodies : FightTest
{
    LongBodies()
    {
        Use(R"(<Collision CollisionType="COLLISION_TYPE_BODY"><Sphere Position="0,1,0" Radius="0.5"/><Sphere Position="0,1,0.3" Radius="0.5"/></Collision>
               <Mode Mode="MODE_GENERAL">)" +
            Motion("WAIT", 2) + "</Mode>");
    }
};
}

TEST_F(LongBodies, ContactLastsUntilLastSphereHasParted)
{
    const auto walker = Fighter({0, 0, 0});
    Fighter({0, 0, -0.9f});
    const auto wall = Object::Create("Wall")->Add<BoxCollider>();
    wall->Host()->Layer = Actor::Layer_Object_Collider;
    wall->Host()->SetPosition({0, 1, -0.4f});
    wall->SetSize({1, 1, 0.1f});
    const PointInstance& body = walker->GetBodyPointInstance();
    for (const auto& [z, people, walls] :
         {std::tuple(0.0f, 2u, 1u), {-1.1f, 2u, 1u}, {-1.75f, 2u, 0u}, {-5.0f, 0u, 0u}})
    {
        walker->SetPixelPosition({0, 0, z});
        Pass(0.1);
        EXPECT_EQ(body.GetActorColliders().size(), people) << z;
        EXPECT_EQ(body.GetOtherColliders().size(), walls) << z;
    }
}
