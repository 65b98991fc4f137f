#include "app/SkinnedMeshOptimizer.h"
#include "actors/ActorModel.h"
#include "animation/BoneAnimator.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace GameMain
{
void SkinnedMeshOptimizer::LateUpdate(float dt)
{
    const bool isEven = Clock::Frame() % 2 == 0;
    for (const Ref<BoneAnimator>& animator : _halfRateAnimators)
        if (animator) animator->IsPosed = isEven;
    _elapsed += dt;
    if (_elapsed < UpdateInterval) return;
    _elapsed = 0;
    OptimizeAllRenderers();
}

void SkinnedMeshOptimizer::OptimizeAllRenderers()
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !CharacterManager::Instantiated()) return;
    const Camera::Planes viewPlanes = camera->FrustumPlanes();
    const glm::vec3 cameraPosition = camera->Host()->Position();
    _statistics = {};
    _halfRateAnimators.clear();
    for (const auto& entity : CharacterManager::Instance().GetAliveEntities())
    {
        const Ref<Actor> actor = entity->GetActorBody();
        if (!actor || !actor->Host()->ActiveInTree()) continue;
        const ActorBounds bounds = actor->GetBounds();
        const glm::vec4 centre(actor->Host()->Position() + bounds.Center, 1);
        const float radius = glm::length(bounds.Extents) + 1; // with a margin for motions that reach further
        const auto isBehind = [&](const glm::vec4& plane) { return glm::dot(plane, centre) < -radius; };
        const bool isVisible = std::ranges::none_of(viewPlanes, isBehind);
        Optimize(*actor, glm::distance(cameraPosition, actor->Host()->Position()), isVisible);
    }
}

void SkinnedMeshOptimizer::Optimize(Actor& actor, float distance, bool isVisible)
{
    const Ref<IGameEntity> entity = actor.GetEntity();
    const bool isMain = actor.IsMain();
    const bool isInParty = isMain || (entity && entity->IsPartyMember()); // the player counts even without a party
    Apply(actor, {.bonesPerVertex = isMain ? NearQuality : GetBonesPerVertex(distance),
                  .hasMotionVectors = isMain || distance <= MotionVectorDistance,
                  .isDrawn = isInParty || distance <= CullDistance,
                  .isPosed = isInParty || isVisible});
    if (isInParty || !isVisible || distance <= FarDistance) return;
    for (const Ref<ActorModel>& model : actor.GetModels())
    {
        if (!model->GetModel()) continue;
        if (const auto animator = model->GetModel()->FindInChildren<BoneAnimator>(true))
            _halfRateAnimators.push_back(animator);
    }
}

uint8_t SkinnedMeshOptimizer::GetBonesPerVertex(float distance) const
{
    if (distance <= NearDistance) return NearQuality;
    return distance <= MediumDistance ? MediumQuality : FarQuality;
}

void SkinnedMeshOptimizer::Apply(Actor& actor, const RenderDetail& detail)
{
    for (const Ref<ActorModel>& model : actor.GetModels())
    {
        if (!model || !model->GetModel()) continue;
        if (const auto animator = model->GetModel()->FindInChildren<BoneAnimator>(true))
            animator->IsPosed = detail.isPosed;
        for (const Ref<MeshView>& renderer : model->GetRenderers())
        {
            if (!renderer) continue;
            ++_statistics.totalRenderers;
            _statistics.activeRenderers += detail.isDrawn;
            if (renderer->Enabled() != detail.isDrawn) renderer->SetEnabled(detail.isDrawn);
            if (auto* skin = dynamic_cast<SkinView*>(renderer.Get()))
            {
                skin->Influences = detail.bonesPerVertex;
                skin->HasMotionVectors = detail.hasMotionVectors;
            }
        }
    }
}

void SkinnedMeshOptimizer::Destroyed()
{
    if (CharacterManager::Instantiated())
        for (const auto& entity : CharacterManager::Instance().GetAliveEntities())
            if (const Ref<Actor> actor = entity->GetActorBody()) Apply(*actor, RenderDetail());
    SingletonBehaviour::Destroyed();
}
}
