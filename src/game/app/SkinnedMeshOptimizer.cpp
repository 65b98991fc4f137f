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
    for (const Ref<BoneAnimator>& animator : _halved)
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
    const Camera::Planes edges = camera->Edges();
    const glm::vec3 eye = camera->Host()->Position();
    _statistics = {};
    _halved.clear();
    for (const auto& entity : CharacterManager::Instance().GetAliveEntities())
    {
        const Ref<Actor> actor = entity->GetActorBody();
        if (!actor || !actor->Host()->ActiveInTree()) continue;
        const ActorBounds bounds = actor->GetBounds();
        const glm::vec4 centre(actor->Host()->Position() + bounds.Center, 1);
        const float radius = glm::length(bounds.Extents) + 1;
        const bool isVisible =
            std::ranges::none_of(edges, [&](const glm::vec4& edge) { return glm::dot(edge, centre) < -radius; });
        Optimize(*actor, glm::distance(eye, actor->Host()->Position()), isVisible);
    }
}

void SkinnedMeshOptimizer::Optimize(Actor& actor, float distance, bool isVisible)
{
    const Ref<IGameEntity> entity = actor.GetEntity();
    const bool isMain = actor.IsMain(), isOurs = isMain || (entity && entity->IsPartyMember());
    const uint8_t quality = isMain || distance <= NearDistance ? NearQuality
                            : distance <= MediumDistance       ? MediumQuality
                                                               : FarQuality;
    Apply(actor, quality, isMain || distance <= MotionVectorDistance, isOurs || distance <= CullDistance,
          isOurs || isVisible);
    if (isOurs || !isVisible || distance <= FarDistance) return;
    for (const Ref<ActorModel>& model : actor.GetModels())
        if (const auto animator =
                model->GetModel() ? model->GetModel()->InChildren<BoneAnimator>(true) : Ref<BoneAnimator>())
            _halved.push_back(animator);
}

void SkinnedMeshOptimizer::Apply(Actor& actor, uint8_t quality, bool hasMotionVectors, bool isDrawn, bool isPosed)
{
    for (const Ref<ActorModel>& model : actor.GetModels())
    {
        if (!model || !model->GetModel()) continue;
        if (const auto animator = model->GetModel()->InChildren<BoneAnimator>(true)) animator->IsPosed = isPosed;
        for (const Ref<MeshView>& renderer : model->GetRenderers())
        {
            if (!renderer) continue;
            ++_statistics.totalRenderers;
            _statistics.activeRenderers += isDrawn;
            if (renderer->Enabled() != isDrawn) renderer->SetEnabled(isDrawn);
            if (auto* skin = dynamic_cast<SkinView*>(renderer.Get()))
            {
                skin->Influences = quality;
                skin->HasMotionVectors = hasMotionVectors;
            }
        }
    }
}

void SkinnedMeshOptimizer::Destroyed()
{
    if (CharacterManager::Instantiated())
        for (const auto& entity : CharacterManager::Instance().GetAliveEntities())
            if (const Ref<Actor> actor = entity->GetActorBody()) Apply(*actor, SkinView().Influences, true, true, true);
    SingletonBehaviour::Destroyed();
}
}
