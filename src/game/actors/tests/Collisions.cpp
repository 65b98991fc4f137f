#include "actors/CollisionShapes.h"
#include "actors/tests/FightTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Collisions : FightTest
{
    Collisions() { CreateFighterRaces(""); }
};
}

TEST_F(Collisions, SpheresRunAheadOfMovementAndFollowBones)
{
    const auto walker = AddFighter({0, 0, 0});
    walker->Move();
    RunFor(0.1);
    walker->SetMovementPosition({0.25f, 0, 0});
    RunFor(0.01);
    RunFor(0.01); // the spheres change one frame later: see SphereJobs
    const DynamicSphereInstance& body = walker->GetBodyPointInstance().GetSpheres()[0];
    EXPECT_NEAR(body.Position.x - body.LastPosition.x, 0.25f, 0.0001f);

    walker->SetShape(ArmourShape, 0); // a body with other bones
    walker->SetPixelPosition({7, 0, 0});
    RunFor(0.05);
    EXPECT_NEAR(walker->GetDefendingPointInstance().GetSpheres()[0].Position.x, 7, 0.01f);
}

TEST_F(Collisions, NewActorsDoNotTouchAtOrigin)
{
    std::vector<Ref<Actor>> actors;
    for (int i = 0; i < 5; ++i)
        actors.push_back(AddFighter({float(i) * 10 + 5, 0, 0}));
    for (int frame = 0; frame < 3; ++frame)
    {
        Frames(1, 0.02);
        for (const Ref<Actor>& actor : actors)
            EXPECT_TRUE(actor->GetActorCollisions().empty()) << frame;
    }
}

TEST_F(Collisions, WalkerTouchesActorOnItsPath)
{
    const auto walker = AddFighter({0, 0, 0}), other = AddFighter({0.8f, 0, 0});
    walker->SetAdvancingRotation(270); // towards the other one
    walker->BlendRotation(270, 0);
    walker->Move();
    RunFor(0.05);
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
    const auto walker = AddFighter({0, 0, 0}), other = AddFighter({0.8f, 0, 0.1f});
    walker->Move();
    RunFor(0.05);
    constexpr float MaxSlide = 0.0501f; // 0.05 metres per frame, with rounding
    const auto moveInto = [&](EnumActorType type) {
        other->SetType(type);
        walker->SetMovementPosition({0.2f, 0, 0});
        walker->AdjustCollisionMovement(*other);
        return glm::length(walker->GetMovementPosition());
    };
    const float slide = moveInto(TYPE_PC);
    EXPECT_GE(slide, 0.01f);
    EXPECT_LE(slide, MaxSlide);
    EXPECT_EQ(moveInto(TYPE_DOOR), 0);
}

TEST_F(Collisions, BoxesBlockWithinTheirBounds)
{
    const auto box = Object::Create("Box")->Add<BoxCollider>();
    box->SetSize({4, 2, 0.5f});
    box->Host()->SetLocalAngles({0, 45, 0});
    constexpr float Radius = 0.3f;
    const auto sphereAt = [](glm::vec3 position) { return DynamicSphereInstance{position, position, {}, Radius}; };
    const OBBCollisionInstance rotatedBox(*box);
    EXPECT_TRUE(rotatedBox.MovementCollisionDynamicSphere(sphereAt({1.2f, 0, -1.2f}))) << "on its long axis";
    EXPECT_FALSE(rotatedBox.MovementCollisionDynamicSphere(sphereAt({1.2f, 0, 1.2f}))) << "on its short axis";

    box->Host()->SetLocalAngles({0, 0, 0});
    const PlaneCollisionInstance plane(*box);
    EXPECT_TRUE(plane.MovementCollisionDynamicSphere(sphereAt({0, 0.2f, 0}))) << "near the plane";
    EXPECT_FALSE(plane.MovementCollisionDynamicSphere(sphereAt({0, 0.4f, 0}))) << "above the plane";
    EXPECT_TRUE(plane.MovementCollisionDynamicSphere(sphereAt({2.2f, 0, 0}))) << "near its edge";
    EXPECT_FALSE(plane.MovementCollisionDynamicSphere(sphereAt({2.4f, 0, 0}))) << "beyond its edge";

    const AABBCollisionInstance alignedBox(*box); // such boxes are only made for spheres that touch them
    const DynamicSphereInstance anySphere = sphereAt({9, 9, 0});
    EXPECT_TRUE(alignedBox.MovementCollisionDynamicSphere(anySphere));
    EXPECT_EQ(alignedBox.GetCollisionMovementAdjust(anySphere), glm::vec3(0));
}

TEST_F(Collisions, WallStopsActor)
{
    const auto walker = AddFighter({0, 0, 0});
    const auto wall = Object::Create("Wall")->Add<BoxCollider>();
    wall->Host()->Layer = Actor::Layer_Object_Collider;
    wall->SetSize({0.2f, 4, 4});
    wall->Host()->SetPosition({0.4f, 0, 0});
    walker->Move();
    RunFor(0.05);
    walker->SetMovementPosition({0.02f, 0, 0});
    EXPECT_TRUE(walker->AvoidObject());
    walker->SetMovementPosition({0, 0, 0});
    EXPECT_FALSE(walker->AvoidObject()) << "without movement there is nothing to avoid";
    DestroyNow(wall->Host());
    walker->SetMovementPosition({0.02f, 0, 0});
    EXPECT_FALSE(walker->AvoidObject());
}

namespace
{
struct LongBodies : FightTest // of two spheres
{
    LongBodies()
    {
        CreateRaces(
            R"(<Collision CollisionType="COLLISION_TYPE_BODY"><Sphere Position="0,1,0" Radius="0.5"/><Sphere Position="0,1,0.3" Radius="0.5"/></Collision>
               <Mode Mode="MODE_GENERAL">)" +
            Motion("WAIT", 2) + "</Mode>");
    }
};
}

TEST_F(LongBodies, ContactLastsUntilLastSphereHasParted)
{
    const auto walker = AddFighter({0, 0, 0});
    AddFighter({0, 0, -0.9f});
    const auto wall = Object::Create("Wall")->Add<BoxCollider>();
    wall->Host()->Layer = Actor::Layer_Object_Collider;
    wall->Host()->SetPosition({0, 1, -0.4f});
    wall->SetSize({1, 1, 0.1f});
    const PointInstance& body = walker->GetBodyPointInstance();
    struct Row
    {
        float z; // position of the walker, who passes both
        size_t touchedSpheres, touchedWalls;
    };
    for (const Row& row : {Row{0, 2, 1}, {-1.1f, 2, 1}, {-1.75f, 2, 0}, {-5, 0, 0}})
    {
        walker->SetPixelPosition({0, 0, row.z});
        RunFor(0.1);
        EXPECT_EQ(body.GetActorColliders().size(), row.touchedSpheres) << row.z;
        EXPECT_EQ(body.GetOtherColliders().size(), row.touchedWalls) << row.z;
    }
}

TEST_F(LongBodies, WalkerSlidesAsideAndNotBack)
{
    const auto walker = AddFighter({0, 0, 0}), other = AddFighter({0.1f, 0, -0.8f});
    constexpr glm::vec3 Step(0, 0, -0.1f);
    for (int frame = 0; frame < 3; ++frame) // until the spheres run ahead: see SphereJobs
    {
        walker->SetMovementPosition(Step);
        RunFor(0.01);
    }
    walker->SetMovementPosition(Step);
    walker->AdjustCollisionMovement(*other);
    const glm::vec3 slide = walker->GetMovementPosition();
    EXPECT_LT(slide.x, -0.01f);
    EXPECT_LE(slide.z, 0.001f);
}
