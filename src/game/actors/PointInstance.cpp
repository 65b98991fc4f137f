#include "actors/PointInstance.h"
#include "actors/Actor.h"
#include "physics/Triggers.h"

namespace GameMain
{
void PointInstance::SetOwner(uint32_t vid)
{
    _owner = vid;
    for (const Ref<SphereCollider>& collider : _colliders)
        if (collider) collider->SetOwner(vid);
}

void PointInstance::Add(CollisionPointInstance group, const std::vector<SphereData>& spheres)
{
    group.FirstSphere = uint32_t(_spheres.size());
    group.SphereCount = uint32_t(spheres.size());
    for (const SphereData& data : spheres)
        _spheres.push_back({data.Position, data.Position, data.Position, data.Radius});
    _points.push_back(std::move(group));
}

// Creates the missing colliders. This waits for the first update: before actors have their positions, they would all
// touch at the origin.
void PointInstance::CreateColliders()
{
    for (const CollisionPointInstance& group : _points)
    {
        const glm::mat4& toScene = group.FollowedObject(*Host()).World();
        const BonePose bone = group.BonePosition();
        const uint32_t firstMissing = std::max(group.FirstSphere, uint32_t(_colliders.size()));
        for (uint32_t i = firstMissing; i < group.FirstSphere + group.SphereCount; ++i)
        {
            DynamicSphereInstance& sphere = _spheres[i];
            sphere.Position = sphere.LastPosition = toScene * glm::vec4(bone.ToObject(sphere.BasePosition), 1);
            const Ref<SphereCollider> collider = Host()->Add<SphereCollider>();
            collider->SetTrigger(true);
            collider->SetOwner(_owner);
            collider->SetRadius(sphere.Radius);
            _colliders.push_back(collider);
        }
    }
}

void PointInstance::Clear()
{
    ClearContacts();
    for (const Ref<SphereCollider>& collider : _colliders)
        if (collider) Destroy(collider);
    _colliders.clear();
    _spheres.clear();
    _points.clear();
}

void PointInstance::ClearContacts()
{
    for (const ColliderActor& contact : _colliderActors)
        if (contact.Target)
            std::erase_if(contact.Target->_colliderActors,
                          [this](const ColliderActor& theirs) { return theirs.Target.Get() == this; });
    _colliderActors.clear();
    _colliderOthers.clear();
}

void PointInstance::Deactivated() { ClearContacts(); } // hidden colliders cause no TriggerExit()

void PointInstance::OnUpdate()
{
    if (_colliders.size() < _spheres.size()) CreateColliders();
    const glm::mat4 toObject = glm::inverse(Host()->World());
    for (size_t i = 0; i < _spheres.size(); ++i)
        _colliders[i]->SetCentre(toObject * glm::vec4(_spheres[i].Position, 1));
}

static uint32_t IndexOf(const PointInstance& point, const Ref<Collider>& collider)
{
    const auto all = point.GetColliders();
    return uint32_t(std::ranges::find(all, collider.Id(), &Ref<SphereCollider>::Id) - all.begin());
}

void PointInstance::TriggerEnter(Ref<Collider> other)
{
    const Ref<PointInstance> target = ActorColliderCache::GetPoint(*other);
    if (!target)
    {
        if (std::ranges::find(_colliderOthers, other) == _colliderOthers.end()) _colliderOthers.push_back(other);
        return;
    }
    const uint32_t targetSphere = IndexOf(*target, other), selfSphere = IndexOf(*this, Triggers::Own);
    if (targetSphere >= target->_colliders.size() || selfSphere >= _colliders.size()) return;
    const Ref<SphereCollider> collider = target->_colliders[targetSphere];
    if (std::ranges::find(_colliderActors, collider, &ColliderActor::Collider) != _colliderActors.end()) return;
    _colliderActors.push_back({.Collider = collider,
                               .Actor = target->_actor,
                               .Target = target,
                               .TargetSphere = targetSphere,
                               .SelfSphere = selfSphere});
}

// Called when one of these spheres no longer touches `other`. The contact goes on if another sphere still does: a knee
// swings back while the chest stays.
void PointInstance::TriggerExit(Ref<Collider> other)
{
    const auto stillTouching = std::ranges::find_if(
        _colliders, [&](const Ref<SphereCollider>& own) { return own && Triggers::AreTouching(*own, *other); });
    const auto contact =
        std::ranges::find(_colliderActors, other.Id(), [](const ColliderActor& known) { return known.Collider.Id(); });
    if (stillTouching == _colliders.end())
    {
        std::erase(_colliderOthers, other);
        if (contact != _colliderActors.end()) _colliderActors.erase(contact);
    }
    else if (contact != _colliderActors.end())
        contact->SelfSphere = uint32_t(stillTouching - _colliders.begin());
}

Ref<PointInstance> ActorColliderCache::GetPoint(const Collider& collider)
{
    const Ref<Object> host = collider.Host();
    return host ? host->Get<PointInstance>() : nullptr;
}

Ref<Actor> ActorColliderCache::GetActor(const Collider& collider)
{
    const Ref<PointInstance> point = GetPoint(collider);
    return point ? point->GetActor() : nullptr;
}
}
