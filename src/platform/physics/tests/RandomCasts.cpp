#include "physics/Queries.h"
#include "physics/Triggers.h"
#include "testing/Testing.h"
#include <random>
#include <set>

// Compares the results of searches with those of a simple one, which moves in small steps and measures many points.
namespace Platform
{
using namespace Testing;
namespace
{
using Contact = std::pair<int32_t, int32_t>; // IDs of the own collider and of the other one
struct Touched final : Component
{
    std::set<Contact>* now = nullptr;
    void TriggerEnter(Ref<Collider> other) override
    {
        EXPECT_TRUE(now->emplace(Triggers::Own->Id(), other->Id()).second);
    }
    void TriggerExit(Ref<Collider> other) override { EXPECT_TRUE(now->erase({Triggers::Own->Id(), other->Id()})); }
};

struct RandomCasts : SceneTest
{
    float Between(float low, float high) { return std::uniform_real_distribution<float>(low, high)(dice); }
    glm::vec3 Within(float size) { return {Between(-size, size), Between(-size, size), Between(-size, size)}; }

    // Returns how far a point is from a collider, negative inside.
    static float Distance(const Collider& collider, glm::vec3 point)
    {
        const glm::vec3 local = collider.Host()->PointToLocal(point);
        if (const auto* ball = dynamic_cast<const SphereCollider*>(&collider))
            return glm::length(local - ball->Centre()) - ball->Radius();
        if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(&collider))
        {
            const float half = std::max(capsule->Height() / 2 - capsule->Radius(), 0.0f);
            return glm::length(local - glm::vec3(0, glm::clamp(local.y, -half, half), 0)) - capsule->Radius();
        }
        const glm::vec3 out = glm::abs(local) - dynamic_cast<const BoxCollider&>(collider).Size() * 0.5f;
        return glm::length(glm::max(out, 0.0f)) + std::min(std::max({out.x, out.y, out.z}), 0.0f);
    }
    void Scatter(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            const auto object = Object::Create("thing");
            object->SetPosition(Within(8));
            object->SetAngles(Within(180));
            if (i % 3 == 0)
                object->Add<SphereCollider>()->SetRadius(Between(0.2f, 2));
            else if (i % 3 == 1)
                object->Add<CapsuleCollider>()->SetHeight(Between(0.5f, 5));
            else
                object->Add<BoxCollider>()->SetSize(glm::abs(Within(4)) + 0.3f);
            all.push_back(object->Get<Collider>());
        }
    }
    // The moving body is known only by these points, each a ball of that radius, with gaps of at most `coarse` between
    // them.
    void Compare(std::span<const RayHit> hits, const std::vector<glm::vec3>& points, float radius, glm::vec3 direction,
                 float length, float coarse)
    {
        constexpr float Step = 0.05f, Fine = 0.01f;
        for (const auto& collider : all)
        {
            const auto gap = [&](float way) {
                float least = 1e9f;
                for (const glm::vec3 point : points)
                    least = std::min(least, Distance(*collider, point + direction * way) - radius);
                return least;
            };
            const float start = gap(0);
            if (start > -Fine && start < coarse + Fine) continue; // too close to tell
            const auto hit = std::ranges::find(hits, Ref<Collider>(collider), &RayHit::collider);
            if (start < 0)
            {
                EXPECT_EQ(hit, hits.end()) << "a collider that touches the start is no hit";
                continue;
            }
            const float end = hit == hits.end() ? length : hit->distance;
            if (hit != hits.end()) EXPECT_LT(gap(end), coarse + Fine) << "stops too early";
            for (float way = 0; way < end; way += Step)
                ASSERT_GT(gap(way), -Fine) << "goes through at " << way << " of " << end;
        }
        EXPECT_TRUE(std::ranges::is_sorted(hits, {}, &RayHit::distance));
    }
    std::mt19937 dice{7};
    std::vector<Ref<Collider>> all;
};

TEST_F(RandomCasts, CastsAgreeWithSimpleSearch)
{
    Scatter(40);
    std::vector<RayHit> hits(100);
    for (int i = 0; i < 60 && !HasFailure(); ++i)
    {
        const glm::vec3 from = Within(10), direction = glm::normalize(Within(1) + 0.001f),
                        half = glm::abs(Within(0.5f)) + 0.05f;
        const float length = Between(1, 20), radius = Between(0.05f, 1);
        const glm::quat turn = FromAngles(Within(180));
        Compare({hits.data(), RayCast(from, direction, length, {1}, hits)}, {from}, 0, direction, length, 0);
        Compare({hits.data(), SphereCast(from, radius, direction, length, {1}, hits)}, {from}, radius, direction,
                length, 0);
        if (i % 20) continue;
        std::vector<glm::vec3> points;
        for (int x = -4; x <= 4; ++x)
            for (int y = -4; y <= 4; ++y)
                for (int z = -4; z <= 4; ++z)
                    points.push_back(from + turn * (half * glm::vec3(x, y, z) * 0.25f));
        Compare({hits.data(), BoxCastAll(from, half, turn, direction, length, {1}, hits)}, points, 0, direction, length,
                glm::length(half) * 0.125f);
    }
}

TEST_F(RandomCasts, OverlapsAgreeWithSimpleSearch)
{
    Scatter(40);
    std::vector<Ref<Collider>> found(100);
    for (int i = 0; i < 100 && !HasFailure(); ++i)
    {
        const glm::vec3 p0 = Within(9), p1 = p0 + Within(3);
        const float radius = Between(0.05f, 2);
        const size_t count = OverlapCapsule(p0, p1, radius, {1}, found);
        for (const auto& collider : all)
        {
            float gap = 1e9f;
            for (int step = 0; step <= 100; ++step)
                gap = std::min(gap, Distance(*collider, glm::mix(p0, p1, float(step) / 100)) - radius);
            if (std::abs(gap) < 0.03f) continue;
            EXPECT_EQ(std::find(found.begin(), found.begin() + ptrdiff_t(count), collider) !=
                          found.begin() + ptrdiff_t(count),
                      gap < 0);
        }
    }
}

TEST_F(RandomCasts, ContactsAgreeWithSimpleSearch)
{
    std::set<Contact> now, wanted;
    for (int i = 0; i < 60; ++i)
    {
        const auto object = Object::Create("actor");
        object->Layer = *Layers::Find(std::array{"Entity_Body", "Entity_Defending", "Object_Collider"}[size_t(i) % 3]);
        object->SetPosition(Within(5));
        object->Add<Touched>()->now = &now;
        for (int k = 0; k < 1 + i % 20; ++k)
        {
            const auto ball = object->Add<SphereCollider>();
            ball->SetTrigger(true);
            ball->SetCentre(Within(1));
            ball->SetRadius(Between(0.1f, 0.8f));
            all.push_back(ball);
        }
    }
    for (int step = 0; step < 12 && !HasFailure(); ++step)
    {
        for (int i = 0; i < 20; ++i)
            all[size_t(Between(0, float(all.size()) - 0.1f))]->Host()->SetPosition(Within(step % 2 ? 5 : 12));
        Triggers::Step();
        wanted.clear();
        for (const auto& a : all)
            for (const auto& b : all)
            {
                if (a->Host() == b->Host() || !(Triggers::PartnersOf(a->Host()->Layer) >> b->Host()->Layer & 1))
                    continue;
                const auto &one = dynamic_cast<const SphereCollider&>(*a),
                           &other = dynamic_cast<const SphereCollider&>(*b);
                const glm::vec3 apart = a->Host()->Position() + one.Centre() - b->Host()->Position() - other.Centre();
                if (glm::length(apart) < one.Radius() + other.Radius()) wanted.emplace(a->Id(), b->Id());
            }
        EXPECT_EQ(now, wanted) << step;
    }
    EXPECT_GT(wanted.size(), 20u);
}
}
}
