#include "effects/DamageEffectManager.h"
#include "drawing/Camera.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace GameMain
{
void DamageEffectManager::Created()
{
    constexpr size_t AtFirst = 128, MostKept = 256;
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
                  AtFirst, MostKept);
}

// Returns an offset beside the numbers that have just begun to rise, as the camera sees them.
glm::vec2 DamageEffectManager::FreePlace(glm::vec3 at)
{
    constexpr glm::vec2 Places[] = {{0, 0.3f},    {1.2f, 0.45f}, {-1.2f, 0.45f}, {0, 0.95f},
                                    {1.2f, 1.1f}, {-1.2f, 1.1f}, {2.4f, 0.6f},   {-2.4f, 0.6f}};
    constexpr glm::vec2 Room{2.1f, 0.9f}; // units
    constexpr float AtFirst = 2;          // initial scale of a number
    constexpr double Rising = 0.5;
    std::erase_if(_taken, [](const Taken& one) { return one.until < Clock::Time(); });
    const Ref<Camera> camera = Camera::Main();
    const glm::quat seen = camera ? glm::conjugate(camera->Host()->Rotation()) : glm::quat(1, 0, 0, 0);
    const glm::vec2 start = seen * at;
    const auto isFree = [&](glm::vec2 place) {
        return std::ranges::none_of(_taken, [&](const Taken& one) {
            return glm::all(glm::lessThan(glm::abs(start + place * AtFirst - one.at), Room));
        });
    };
    const auto free = std::ranges::find_if(Places, isFree);
    const glm::vec2 place = free == std::end(Places) ? std::end(Places)[-1] : *free;
    _taken.push_back({start + place * AtFirst, Clock::Time() + Rising});
    return place;
}

void DamageEffectManager::Create(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self)
{
    constexpr size_t Most = 128;
    if (!_pool || !_template || !target || CountActive() > Most) return;
    const Ref<DamageText> text = _pool->Take();
    text->SetActive(false);
    text->SetTargetTransform(target);
    text->SetAside(FreePlace(text->Host()->Position()));
    if (miss)
        text->SetText("Miss", self, critical);
    else
        text->SetText(uint32_t(damage), self, critical);
    text->SetActive(true);
}

void DamageEffectManager::LateUpdateComponent(DamageText& text)
{
    if (text.OnLateUpdate()) return;
    text.Host()->SetActive(false);
    _pool->Return(text);
}
}
