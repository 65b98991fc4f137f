#include "actors/SphereJobs.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Jobs.h"

namespace GameMain
{
namespace
{
struct Group // of spheres with one bone
{
    glm::mat4 toWorld;
    glm::vec3 movement;
    bool advances;
};
struct Sphere
{
    DynamicSphereInstance data;
    uint32_t group;
    void Move(const Group& with)
    {
        const glm::vec3 centre = with.toWorld * glm::vec4(data.BasePosition, 1);
        data.LastPosition = with.advances ? centre : data.Position;
        data.Position = centre + with.movement;
    }
};
struct Share
{
    Ref<PointInstance> point;
    uint32_t first, count;
};
struct Work
{
    std::vector<Group> groups;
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
        for (size_t i = begin; i < end; ++i) work.spheres[i].Move(work.groups[work.spheres[i].group]);
    });
}

Work& All()
{
    static Work* const all = [] {
        auto* made = new Work; // outlives whoever ends late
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
            for (uint32_t i = 0; i < share.count; ++i) point->GetSpheres()[i] = work.spheres[share.first + i].data;
    work.groups.clear(), work.spheres.clear(), work.shares.clear();
    work.isRunning = false;
}

void SphereJobs::Add(PointInstance& point, const Object& actor, const glm::vec3* movement)
{
    Work& work = All();
    if (std::exchange(work.frame, Clock::Frame()) != Clock::Frame() || work.isRunning) Finish();
    if (point.GetSpheres().empty() || !point.IsPlaced()) return;
    work.shares.push_back({point, uint32_t(work.spheres.size()), uint32_t(point.GetSpheres().size())});
    for (const CollisionPointInstance& piece : point.GetPoints())
    {
        const Object* place = piece.AttachedTransform.Get();
        for (uint32_t i = 0; i < piece.Count; ++i) work.spheres.push_back({point.GetSpheres()[piece.First + i], uint32_t(work.groups.size())});
        work.groups.push_back({(place ? *place : actor).World(), movement ? *movement : glm::vec3(0), movement != nullptr});
    }
}

void SphereJobs::Follow(PointInstance& point, const Object& actor) { Add(point, actor, nullptr); }
void SphereJobs::Advance(PointInstance& point, const Object& actor, glm::vec3 movement) { Add(point, actor, &movement); }
}
