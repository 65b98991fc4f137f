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

void PointInstance::Add(CollisionPointInstance piece, const std::vector<SphereData>& spheres)
{
    piece.First = uint32_t(_spheres.size());
    piece.Count = uint32_t(spheres.size());
    for (const SphereData& data : spheres)
        _spheres.push_back({data.Position, data.Position, data.Position, data.Radius});
    _points.push_back(std::move(piece));
}

// Creates the missing colliders. Earlier, before actors have their positions, those that appear together would touch at
// the origin.
void PointInstance::MakeColliders()
{
    for (const CollisionPointInstance& piece : _points)
    {
        const glm::mat4& body = piece.Body(*Host()).World();
        const BonePlace place = piece.Place();
        for (uint32_t i = std::max(piece.First, uint32_t(_colliders.size())); i < piece.First + piece.Count; ++i)
        {
            DynamicSphereInstance& sphere = _spheres[i];
            sphere.Position = sphere.LastPosition = body * glm::vec4(place.ToObject(sphere.BasePosition), 1);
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
    LeaveOthers();
    for (const Ref<SphereCollider>& collider : _colliders)
        if (collider) Destroy(collider);
    _colliders.clear();
    _spheres.clear();
    _points.clear();
}

void PointInstance::LeaveOthers()
{
    for (const ColliderActor& contact : _colliderActors)
        if (contact.Target)
            std::erase_if(contact.Target->_colliderActors,
                          [this](const ColliderActor& theirs) { return theirs.Target.Get() == this; });
    _colliderActors.clear();
    _colliderOthers.clear();
}

void PointInstance::Deactivated() { LeaveOthers(); } // hidden colliders cause no TriggerExit()

void PointInstance::OnUpdate()
{
    if (_colliders.size() < _spheres.size()) MakeColliders();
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
    const uint32_t theirs = IndexOf(*target, other), own = IndexOf(*this, Triggers::Own);
    if (theirs >= target->_colliders.size() || own >= _colliders.size()) return;
    const Ref<SphereCollider> sphere = target->_colliders[theirs];
    if (std::ranges::find(_colliderActors, sphere, &ColliderActor::Collider) == _colliderActors.end())
        _colliderActors.push_back({sphere, target->_actor, target, theirs, own});
}

// A sphere of this body no longer touches `other`. Another one may still do so: a knee swings back while the chest
// stays.
void PointInstance::TriggerExit(Ref<Collider> other)
{
    const auto still = std::ranges::find_if(
        _colliders, [&](const Ref<SphereCollider>& own) { return own && Triggers::AreTouching(*own, *other); });
    const auto contact =
        std::ranges::find(_colliderActors, other.Id(), [](const ColliderActor& one) { return one.Collider.Id(); });
    if (still == _colliders.end())
    {
        std::erase(_colliderOthers, other);
        if (contact != _colliderActors.end()) _colliderActors.erase(contact);
    }
    else if (contact != _colliderActors.end())
        contact->SelfSphere = uint32_t(still - _colliders.begin());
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
