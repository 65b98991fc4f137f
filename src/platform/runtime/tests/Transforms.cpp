#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;

struct Transforms : SceneTest
{
};

static void ExpectNear(glm::vec3 actual, glm::vec3 expected, const char* description = "")
{
    EXPECT_LT(glm::length(actual - expected), 1e-3f)
        << description << " is " << actual.x << " " << actual.y << " " << actual.z;
}

TEST_F(Transforms, AnglesTurnAboutZThenXThenY)
{
    auto o = Object::Create("o");
    o->SetLocalAngles({0, 30, 0});
    ExpectNear(o->Forward(), {0.5f, 0, 0.8660254f}, "yaw");
    o->SetLocalAngles({30, 0, 0});
    ExpectNear(o->Forward(), {0, -0.5f, 0.8660254f}, "pitch looks down");
    o->SetLocalAngles({90, 0, 90});
    ExpectNear(o->PointToWorld({1, 0, 0}), {0, 0, 1}, "z first");
    for (glm::vec3 angles :
         {glm::vec3(10, 350, 20), glm::vec3(300, 10, 0), glm::vec3(0, 180, 90), glm::vec3(90, 40, 0)})
    {
        o->SetLocalAngles(angles);
        ExpectNear(o->LocalAngles(), angles, "read back");
    }
}

TEST_F(Transforms, ChildFollowsParentAndKeepsWorldPositionWhenReparented)
{
    auto parent = Object::Create("parent"), child = Object::Create("child", parent);
    parent->SetPosition({10, 0, 0});
    parent->SetAngles({0, 90, 0});
    parent->SetLocalScale({2, 2, 2});
    child->SetLocalPosition({0, 0, 1});
    ExpectNear(child->Position(), {12, 0, 0});
    ExpectNear(child->Scale(), {2, 2, 2});
    ExpectNear(child->PointToLocal({12, 2, 0}), {0, 1, 0});
    child->SetParent({});
    ExpectNear(child->Position(), {12, 0, 0});
    ExpectNear(child->Angles(), {0, 90, 0});
    ExpectNear(child->LocalScale(), {2, 2, 2});
    child->SetParent(parent, false);
    ExpectNear(child->LocalPosition(), {12, 0, 0});
    parent->SetPosition({0, 0, 0});
    ExpectNear(child->Position(), {0, 0, -24});
}

TEST_F(Transforms, SettersRefuseNaNAndZeroRotationIsIdentity)
{
    auto o = Object::Create("o");
    o->SetPosition({1, 2, 3});
    o->SetPosition({NAN, 0, 0});
    ExpectNear(o->Position(), {1, 2, 3});
    EXPECT_EQ(log.Take().size(), 1u);
    o->SetRotation(glm::quat(0, 0, 0, 0));
    ExpectNear(o->Forward(), {0, 0, 1});
    for (glm::vec3 direction :
         {glm::vec3(0), glm::vec3(0, 1, 0), glm::vec3(0, -3, 0), glm::vec3(-1, 0, 0), glm::vec3(0, 0, -1)})
    {
        const glm::vec3 forward = LookRotation(direction) * glm::vec3(0, 0, 1);
        ExpectNear(forward, direction == glm::vec3(0) ? glm::vec3(0, 0, 1) : glm::normalize(direction), "look");
    }
}
