#include "actors/SphereJobs.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Jobs.h"

namespace GameMain
{
namespace
{
// Copies of what the job needs, because actors may change or disappear meanwhile.
struct Body
{
    glm::mat4 toScene;
    glm::vec3 movement;
    bool advances; // from SphereJobs::Advance()
};
struct Bone
{
    BonePose position; // relative to the body
    uint32_t body;     // index in Work::bodies
};
struct Sphere
{
    DynamicSphereInstance data;
    uint32_t bone; // index in Work::bones

    void Move(const BonePose& position, const Body& body)
    {
        const glm::vec3 centre = body.toScene * glm::vec4(position.ToObject(data.BasePosition), 1);
        data.LastPosition = body.advances ? centre : data.Position;
        data.Position = centre + body.movement;
    }
};
struct Result // where the moved spheres belong
{
    Ref<PointInstance> target;
    uint32_t first, count; // range in Work::spheres
};
struct Work
{
    std::vector<Body> bodies;
    std::vector<Bone> bones;
    std::vector<Sphere> spheres;
    std::vector<Result> results;
    uint32_t frame = 0; // in which the work was collected
    bool isRunning = false;
    JobHandle job;
    Lifetime Life; // needed by Frame::OnPhase()
};

void Start(Work& work) // does nothing if it already runs
{
    constexpr size_t SpheresPerTask = 512;
    if (work.spheres.empty() || work.isRunning) return;
    work.isRunning = true;
    work.job = Jobs::For(work.spheres.size(), SpheresPerTask, [&work](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
        {
            const Bone& bone = work.bones[work.spheres[i].bone];
            work.spheres[i].Move(bone.position, work.bodies[bone.body]);
        }
    });
}

Work& SharedWork()
{
    static Work* const shared = [] {
        auto* work = new Work; // never deleted, because others may still use it at exit
        Frame::OnPhase(Phase::Presentation, 0, *work, [work] { Start(*work); });
        return work;
    }();
    return *shared;
}
}

void SphereJobs::Finish()
{
    Work& work = SharedWork();
    Start(work);
    Jobs::Complete(work.job);
    for (const Result& result : work.results)
    {
        PointInstance* target = result.target.Get();
        if (!target || target->GetSpheres().size() != result.count) continue; // the actor has gone or changed its body
        for (uint32_t i = 0; i < result.count; ++i)
            target->GetSpheres()[i] = work.spheres[result.first + i].data;
    }
    work.bodies.clear();
    work.bones.clear();
    work.spheres.clear();
    work.results.clear();
    work.isRunning = false;
}

void SphereJobs::Add(PointInstance& spheres, const Object& actor, const glm::vec3* movement)
{
    Work& work = SharedWork();
    const bool isNewFrame = work.frame != Clock::Frame();
    work.frame = Clock::Frame();
    if (isNewFrame || work.isRunning) Finish();
    if (spheres.GetSpheres().empty() || !spheres.HasColliders()) return;

    work.results.push_back({spheres, uint32_t(work.spheres.size()), uint32_t(spheres.GetSpheres().size())});
    const Object* lastBody = nullptr;
    for (const CollisionPointInstance& group : spheres.GetPoints())
    {
        for (uint32_t i = 0; i < group.SphereCount; ++i)
            work.spheres.push_back({spheres.GetSpheres()[group.FirstSphere + i], uint32_t(work.bones.size())});
        const Object& body = group.FollowedObject(actor);
        if (&body != lastBody) // nearly all groups of an actor have the same
            work.bodies.push_back({body.World(), movement ? *movement : glm::vec3(0), movement != nullptr});
        lastBody = &body;
        work.bones.push_back({group.BonePosition(), uint32_t(work.bodies.size() - 1)});
    }
}

void SphereJobs::Follow(PointInstance& spheres, const Object& actor) { Add(spheres, actor, nullptr); }
void SphereJobs::Advance(PointInstance& spheres, const Object& actor, glm::vec3 movement)
{
    Add(spheres, actor, &movement);
}
}
