#include "actors/SphereJobs.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Jobs.h"

namespace GameMain
{
namespace
{
struct Body
{
    glm::mat4 toWorld;
    glm::vec3 movement;
    bool advances;
};
struct Bone
{
    BonePlace place;
    uint32_t body;
};
struct Sphere
{
    DynamicSphereInstance data;
    uint32_t bone;
    void Move(const BonePlace& bone, const Body& body)
    {
        const glm::vec3 centre = body.toWorld * glm::vec4(bone.ToObject(data.BasePosition), 1);
        data.LastPosition = body.advances ? centre : data.Position;
        data.Position = centre + body.movement;
    }
};
struct Share
{
    Ref<PointInstance> point;
    uint32_t first, count;
};
struct Work
{
    std::vector<Body> bodies;
    std::vector<Bone> bones;
    std::vector<Sphere> spheres;
    std::vector<Share> shares;
    uint32_t frame = 0;
    bool isRunning = false;
    JobHandle job;
    Lifetime Life;
};

void Start(Work& work)
{
    constexpr size_t Batch = 512;
    if (work.spheres.empty() || std::exchange(work.isRunning, true)) return;
    work.job = Jobs::For(work.spheres.size(), Batch, [&work](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
        {
            const Bone& bone = work.bones[work.spheres[i].bone];
            work.spheres[i].Move(bone.place, work.bodies[bone.body]);
        }
    });
}

Work& All()
{
    static Work* const all = [] {
        auto* made = new Work; // never deleted, because others may still use it at exit
        Frame::OnPhase(Phase::Presentation, 0, *made, [made] { Start(*made); });
        return made;
    }();
    return *all;
}
}

void SphereJobs::Finish()
{
    Work& work = All();
    Start(work);
    Jobs::Complete(work.job);
    for (const Share& share : work.shares)
        if (PointInstance* point = share.point.Get(); point && point->GetSpheres().size() == share.count)
            for (uint32_t i = 0; i < share.count; ++i)
                point->GetSpheres()[i] = work.spheres[share.first + i].data;
    work.bodies.clear();
    work.bones.clear();
    work.spheres.clear();
    work.shares.clear();
    work.isRunning = false;
}

void SphereJobs::Add(PointInstance& point, const Object& actor, const glm::vec3* movement)
{
    Work& work = All();
    if (std::exchange(work.frame, Clock::Frame()) != Clock::Frame() || work.isRunning) Finish();
    if (point.GetSpheres().empty() || !point.IsPlaced()) return;
    work.shares.push_back({point, uint32_t(work.spheres.size()), uint32_t(point.GetSpheres().size())});
    const Object* last = nullptr;
    for (const CollisionPointInstance& piece : point.GetPoints())
    {
        for (uint32_t i = 0; i < piece.Count; ++i)
            work.spheres.push_back({point.GetSpheres()[piece.First + i], uint32_t(work.bones.size())});
        const Object& body = piece.Body(actor); // nearly always the same
        if (std::exchange(last, &body) != &body)
            work.bodies.push_back({body.World(), movement ? *movement : glm::vec3(0), movement != nullptr});
        work.bones.push_back({piece.Place(), uint32_t(work.bodies.size() - 1)});
    }
}

void SphereJobs::Follow(PointInstance& point, const Object& actor) { Add(point, actor, nullptr); }
void SphereJobs::Advance(PointInstance& point, const Object& actor, glm::vec3 movement)
{
    Add(point, actor, &movement);
}
}
