#include "effects/DamageEffectManager.h"
#include "drawing/Camera.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace GameMain
{
void DamageEffectManager::Created()
{
    constexpr size_t InitialCount = 128, MaxUnused = 256;
    ComponentSystemHS::Created();
    SetTemplate(Assets::LoadNow<Template>(Model), Host());
    _pool.emplace(ObjectPool<Ref<DamageText>>::Hooks{
                      .create = [this] { return Instantiate(_template, _parent)->Get<DamageText>(); },
                      .take =
                          [this](Ref<DamageText>& text) {
                              text->Host()->SetActive(true);
                              Register(text);
                          },
                      .giveBack =
                          [this](Ref<DamageText>& text) {
                              text->SetActive(false);
                              Unregister(text);
                          },
                      .destroy = [](Ref<DamageText>& text) { Platform::Destroy(text ? text->Host() : Ref<Object>()); },
                  },
                  InitialCount, MaxUnused);
}

// Returns an offset beside the numbers that have just begun to rise, as the camera sees them. Reserves it for a moment.
glm::vec2 DamageEffectManager::FindFreeOffset(glm::vec3 start)
{
    constexpr glm::vec2 Offsets[] = {{0, 0.3f},    {1.2f, 0.45f}, {-1.2f, 0.45f}, {0, 0.95f},
                                     {1.2f, 1.1f}, {-1.2f, 1.1f}, {2.4f, 0.6f},   {-2.4f, 0.6f}};
    constexpr glm::vec2 NumberSize{2.1f, 0.9f}; // metres
    constexpr float InitialScale = 2;           // of a number
    constexpr double Duration = 0.5;            // seconds
    std::erase_if(_occupiedSpots, [](const OccupiedSpot& spot) { return spot.endTime < Clock::Time(); });
    const Ref<Camera> camera = Camera::Main();
    const glm::quat toCamera = camera ? glm::conjugate(camera->Host()->Rotation()) : glm::quat(1, 0, 0, 0);
    const glm::vec2 seenStart = toCamera * start;
    const auto isFree = [&](glm::vec2 offset) {
        const glm::vec2 position = seenStart + offset * InitialScale;
        return std::ranges::none_of(_occupiedSpots, [&](const OccupiedSpot& spot) {
            return glm::all(glm::lessThan(glm::abs(position - spot.position), NumberSize));
        });
    };
    const auto free = std::ranges::find_if(Offsets, isFree);
    const glm::vec2 offset = free != std::end(Offsets) ? *free : *std::prev(std::end(Offsets));
    _occupiedSpots.push_back({seenStart + offset * InitialScale, Clock::Time() + Duration});
    return offset;
}

void DamageEffectManager::Create(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self)
{
    constexpr size_t MaxShown = 128;
    if (!_pool || !_template || !target || CountActive() > MaxShown) return;
    const Ref<DamageText> text = _pool->Take();
    text->SetTargetTransform(target);
    text->SetOffset(FindFreeOffset(text->Host()->Position()));
    if (miss)
        text->SetText("Miss", self, critical);
    else
        text->SetText(uint32_t(damage), self, critical);
    text->SetActive(true); // starts to rise
}

void DamageEffectManager::LateUpdateComponent(DamageText& text)
{
    if (text.OnLateUpdate()) return;
    text.Host()->SetActive(false);
    _pool->Return(text);
}
}
