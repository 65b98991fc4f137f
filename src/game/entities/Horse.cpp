#include "entities/Horse.h"
#include "actors/Actor.h"
#include "drawing/OcclusionFader.h"
#include "entities/GameEntity.h"
#include "entities/TextTailManager.h"
#include "physics/Collider.h"

namespace GameMain
{
int32_t Mount::GetMountLevelByVnum(uint32_t race, bool isNew)
{
    struct Range
    {
        uint32_t first, last; // races
        int32_t level;
    };
    constexpr Range Old[] = {{20101, 20103, 1}, {20104, 20106, 2}, {20107, 20109, 3}};
    constexpr Range New[] = {{20110, 20118, 3}, {20119, 20119, 2}, {20120, 20125, 3}, {20201, 20204, 1},
                             {20205, 20212, 3}, {20213, 20213, 1}, {20214, 20214, 2}, {20215, 20215, 3},
                             {20216, 20216, 1}, {20217, 20217, 2}, {20218, 20218, 3}, {20219, 20222, 2},
                             {20223, 20223, 1}, {20224, 20224, 2}, {20225, 20225, 3}, {20226, 20227, 2},
                             {20228, 20228, 1}, {20229, 20229, 2}, {20230, 20230, 3}, {20231, 20232, 2},
                             {20233, 20255, 3}, {20257, 20270, 3}, {61003, 61003, 3}}; // 20256 is no mount
    for (const Range& range : Old)
        if (race >= range.first && race <= range.last) return isNew ? 0 : range.level;
    for (const Range& range : New)
        if (race >= range.first && race <= range.last) return range.level;
    return 0;
}

static constexpr float StopBlendTime = 0.15f; // seconds

bool Horse::Create(glm::vec3 position, uint32_t race)
{
    Destroy();
    _sceneObject = Object::Create(fmt::format("HORSE_{}", _vid), _parent);
    _actor = _sceneObject->Add<Actor>();
    _actor->SetType(TYPE_HORSE);
    if (!_actor->SetRace(race))
    {
        Destroy();
        return false;
    }
    _actor->SetShape(0, 0);
    _actor->SetMotionMode(MODE_GENERAL);
    _actor->Stop(StopBlendTime);
    _actor->RefreshActor();
    _actor->SetPixelPosition(position);
    _isMounting = true;
    return true;
}

namespace
{
// Removes its object once that has faded out.
class RemoveAfterFade final : public Component
{
public:
    void Update(float elapsed) override
    {
        _remaining -= elapsed;
        if (_remaining <= 0) Platform::Destroy(Host());
    }

private:
    float _remaining = 1; // seconds
};
}

void Horse::Leave()
{
    if (!_sceneObject) return;
    _actor->SetHiding(true);
    for (const Ref<Collider>& collider : _sceneObject->AllInChildren<Collider>())
        collider->SetEnabled(false);
    if (const Ref<FadeGroup> body = _sceneObject->Get<FadeGroup>())
        body->StaysVisible = true; // keeps it visible, although its rider now stands inside
    _sceneObject->Add<RemoveAfterFade>();
    _sceneObject = {}; // so that Destroy() doesn't remove it
    Destroy();
}

void Horse::Destroy()
{
    if (_sceneObject) Platform::Destroy(_sceneObject);
    _sceneObject = {};
    _actor = {};
    _isMounting = false;
}

void Horse::SetMoveSpeed(uint32_t percent) const
{
    if (_isMounting) _actor->SetMoveSpeed(float(percent) / 100);
}
void Horse::SetAttackSpeed(uint32_t percent) const
{
    if (_isMounting) _actor->SetAttackSpeed(float(percent) / 100);
}
int32_t Horse::GetLevel() const { return _actor ? Mount::GetMountLevelByVnum(_actor->GetRace(), /*isNew=*/false) : 0; }
bool Horse::IsNewMount() const { return _actor && Mount::GetMountLevelByVnum(_actor->GetRace(), /*isNew=*/true) > 1; }

// ---- rider

void GameEntity::MountHorse(uint32_t race)
{
    if (!_horse.Create(GetPixelPosition(), race)) return;
    _actor->SetMotionMode(MODE_HORSE);
    _actor->MountHorse(_horse.GetActor());
    _actor->Stop(StopBlendTime);
    _actor->RefreshActor();
    if (TextTailManager::Instantiated()) TextTailManager::Instance().UpdateEntityTextTail(_vid);
}

void GameEntity::AttachHorseSaddle()
{
    if (_horse.IsMounting()) _actor->AttachActor("saddle", *_horse.GetActor(), PART_MAIN);
}
void GameEntity::DetachHorseSaddle()
{
    if (_horse.IsMounting()) _actor->DetachActor();
}
}
