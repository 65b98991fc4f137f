#include "physics/Queries.h"
#include "physics/Triggers.h"
#include "testing/Testing.h"
#include <random>
#include <set>

// Compares the results of searches with those of a simple one, which moves in small steps and measures the distance to
// many points.
namespace Platform
{
using namespace Testing;
namespace
{
using Contact = std::pair<int32_t, int32_t>; // IDs of the own collider and of the other one

// Keeps the contacts of its object's colliders in `contacts`.
struct ContactRecorder final : Component
{
    std::set<Contact>* contacts = nullptr;
    void TriggerEnter(Ref<Collider> other) override
    {
        EXPECT_TRUE(contacts->emplace(Triggers::Own->Id(), other->Id()).second) << "a contact should begin only once";
    }
    void TriggerExit(Ref<Collider> other) override
    {
        EXPECT_TRUE(contacts->erase({Triggers::Own->Id(), other->Id()})) << "a contact that ends should have begun";
    }
};

struct RandomCasts : SceneTest
{
    float Between(float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); }
    glm::vec3 RandomVector(float max) { return {Between(-max, max), Between(-max, max), Between(-max, max)}; }

    // Returns how far a point is from a collider, negative inside.
    static float Distance(const Collider& collider, glm::vec3 point)
    {
        const glm::vec3 local = collider.Host()->PointToLocal(point);
        if (const auto* sphere = dynamic_cast<const SphereCollider*>(&collider))
            return glm::length(local - sphere->Centre()) - sphere->Radius();
        if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(&collider))
        {
            const float halfLine = std::max(capsule->Height() / 2 - capsule->Radius(), 0.0f);
            return glm::length(local - glm::vec3(0, glm::clamp(local.y, -halfLine, halfLine), 0)) - capsule->Radius();
        }
        const glm::vec3 fromSide = glm::abs(local) - dynamic_cast<const BoxCollider&>(collider).Size() * 0.5f;
        return glm::length(glm::max(fromSide, 0.0f)) + std::min(std::max({fromSide.x, fromSide.y, fromSide.z}), 0.0f);
    }
    void AddRandomColliders(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            const auto object = Object::Create("object");
            object->SetPosition(RandomVector(8));
            object->SetAngles(RandomVector(180));
            if (i % 3 == 0)
                object->Add<SphereCollider>()->SetRadius(Between(0.2f, 2));
            else if (i % 3 == 1)
                object->Add<CapsuleCollider>()->SetHeight(Between(0.5f, 5));
            else
                object->Add<BoxCollider>()->SetSize(glm::abs(RandomVector(4)) + 0.3f);
            all.push_back(object->Get<Collider>());
        }
    }
    // Compares the hits of a cast with a simple search. The moving body is given as spheres with their centres before
    // the movement and a common radius; the gaps between them are at most `maxGap`.
    void ExpectHitsOfSimpleSearch(std::span<const RayHit> hits, const std::vector<glm::vec3>& centres, float radius,
                                  glm::vec3 direction, float length, float maxGap)
    {
        constexpr float Step = 0.05f, Tolerance = 0.01f; // units
        for (const auto& collider : all)
        {
            const auto distanceAfter = [&](float moved) { // between the collider and the moving body
                float min = 1e9f;
                for (const glm::vec3 centre : centres)
                    min = std::min(min, Distance(*collider, centre + direction * moved) - radius);
                return min;
            };
            const float atStart = distanceAfter(0);
            if (atStart > -Tolerance && atStart < maxGap + Tolerance) continue; // too close to be sure
            const auto hit = std::ranges::find(hits, Ref<Collider>(collider), &RayHit::collider);
            if (atStart < 0)
            {
                EXPECT_EQ(hit, hits.end()) << "a collider that touches the start is no hit";
                continue;
            }
            const float end = hit == hits.end() ? length : hit->distance;
            if (hit != hits.end()) EXPECT_LT(distanceAfter(end), maxGap + Tolerance) << "the hit comes too early";
            for (float moved = 0; moved < end; moved += Step)
                ASSERT_GT(distanceAfter(moved), -Tolerance)
                    << "the body goes through a collider after " << moved << " of " << end << " units";
        }
        EXPECT_TRUE(std::ranges::is_sorted(hits, {}, &RayHit::distance)) << "the nearest hit should come first";
    }
    std::mt19937 random{7};
    std::vector<Ref<Collider>> all;
};

TEST_F(RandomCasts, CastsAgreeWithSimpleSearch)
{
    AddRandomColliders(40);
    std::vector<RayHit> hits(100);
    for (int i = 0; i < 60 && !HasFailure(); ++i)
    {
        const glm::vec3 from = RandomVector(10);
        const glm::vec3 direction = glm::normalize(RandomVector(1) + 0.001f); // 0.001: a zero vector has no direction
        const glm::vec3 halfSize = glm::abs(RandomVector(0.5f)) + 0.05f;
        const float length = Between(1, 20), radius = Between(0.05f, 1);
        const glm::quat rotation = FromAngles(RandomVector(180));
        size_t count = RayCast(from, direction, length, {1}, hits); // {1}: the layer Default
        ExpectHitsOfSimpleSearch({hits.data(), count}, {from}, 0, direction, length, 0);
        count = SphereCast(from, radius, direction, length, {1}, hits);
        ExpectHitsOfSimpleSearch({hits.data(), count}, {from}, radius, direction, length, 0);
        if (i % 20) continue;          // boxes take long
        std::vector<glm::vec3> points; // 9 along each side of the box
        for (int x = -4; x <= 4; ++x)
            for (int y = -4; y <= 4; ++y)
                for (int z = -4; z <= 4; ++z)
                    points.push_back(from + rotation * (halfSize * glm::vec3(x, y, z) * 0.25f));
        count = BoxCastAll(from, halfSize, rotation, direction, length, {1}, hits);
        ExpectHitsOfSimpleSearch({hits.data(), count}, points, 0, direction, length, glm::length(halfSize) * 0.125f);
    }
}

TEST_F(RandomCasts, OverlapsAgreeWithSimpleSearch)
{
    AddRandomColliders(40);
    std::vector<Ref<Collider>> found(100);
    for (int i = 0; i < 100 && !HasFailure(); ++i)
    {
        const glm::vec3 p0 = RandomVector(9), p1 = p0 + RandomVector(3); // ends of a capsule
        const float radius = Between(0.05f, 2);
        const size_t count = OverlapCapsule(p0, p1, radius, {1}, found);
        for (const auto& collider : all)
        {
            float distance = 1e9f;
            for (int step = 0; step <= 100; ++step)
                distance = std::min(distance, Distance(*collider, glm::mix(p0, p1, float(step) / 100)) - radius);
            if (std::abs(distance) < 0.03f) continue; // too close to be sure
            const auto end = found.begin() + ptrdiff_t(count);
            EXPECT_EQ(std::find(found.begin(), end, collider) != end, distance < 0);
        }
    }
}

TEST_F(RandomCasts, ContactsAgreeWithSimpleSearch)
{
    std::set<Contact> contacts, expected;
    for (int i = 0; i < 60; ++i)
    {
        const auto object = Object::Create("actor");
        object->Layer = *Layers::Find(std::array{"Entity_Body", "Entity_Defending", "Object_Collider"}[size_t(i) % 3]);
        object->SetPosition(RandomVector(5));
        object->Add<ContactRecorder>()->contacts = &contacts;
        for (int k = 0; k < 1 + i % 20; ++k)
        {
            const auto sphere = object->Add<SphereCollider>();
            sphere->SetTrigger(true);
            sphere->SetCentre(RandomVector(1));
            sphere->SetRadius(Between(0.1f, 0.8f));
            all.push_back(sphere);
        }
    }
    for (int step = 0; step < 12 && !HasFailure(); ++step)
    {
        for (int i = 0; i < 20; ++i)
            all[size_t(Between(0, float(all.size()) - 0.1f))]->Host()->SetPosition(RandomVector(step % 2 ? 5 : 12));
        Triggers::Step();
        expected.clear();
        for (const auto& a : all)
            for (const auto& b : all)
            {
                if (a->Host() == b->Host() || !(Triggers::PartnersOf(a->Host()->Layer) >> b->Host()->Layer & 1))
                    continue;
                const auto& one = dynamic_cast<const SphereCollider&>(*a);
                const auto& other = dynamic_cast<const SphereCollider&>(*b);
                const glm::vec3 offset = a->Host()->Position() + one.Centre() - b->Host()->Position() - other.Centre();
                if (glm::length(offset) < one.Radius() + other.Radius()) expected.emplace(a->Id(), b->Id());
            }
        EXPECT_EQ(contacts, expected) << "in step " << step;
    }
    EXPECT_GT(expected.size(), 20u) << "the test should have contacts to compare";
}
}
}
