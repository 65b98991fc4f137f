#include "effects/DamageEffectManager.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace GameMain
{
void DamageEffectManager::Created()
{
    constexpr size_t AtFirst = 128, MostKept = 256;
    ComponentSystemHS::Created();
    _template = Assets::LoadNow<Template>(Model);
    _pool.emplace(ObjectPool<Ref<DamageText>>::Hooks{
                      .create = [this] { return Instantiate(_template, Host())->Get<DamageText>(); },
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

// Beside the numbers that haven't yet risen out of its way.
glm::vec2 DamageEffectManager::FreePlace(glm::vec3 at)
{
    constexpr glm::vec2 Places[] = {{0, 0}, {1.2f, 0.15f}, {-1.2f, 0.15f}, {0, 0.65f}, {1.2f, 0.8f}, {-1.2f, 0.8f}, {2.4f, 0.3f}, {-2.4f, 0.3f}}; // units
    constexpr double Rising = 0.5;
    constexpr float Near = 2.5f;
    std::erase_if(_taken, [](const Taken& one) { return one.until < Clock::Time(); });
    size_t place = 0;
    const auto isTaken = [&](const Taken& one) { return one.place == place && glm::distance(one.at, at) < Near; };
    while (place + 1 < std::size(Places) && std::ranges::any_of(_taken, isTaken)) ++place;
    _taken.push_back({at, place, Clock::Time() + Rising});
    return Places[place];
}

void DamageEffectManager::Create(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self)
{
    constexpr size_t Most = 128;
    if (!_pool || !_template || !target || CountActive() > Most) return;
    const Ref<DamageText> text = _pool->Take();
    text->SetActive(false);
    text->SetTargetTransform(target);
    text->SetAside(FreePlace(target->Position()));
    if (miss) text->SetText("Miss", self, critical);
    else text->SetText(uint32_t(damage), self, critical);
    text->SetActive(true);
}

void DamageEffectManager::LateUpdateComponent(DamageText& text)
{
    if (text.OnLateUpdate()) return;
    text.Host()->SetActive(false);
    _pool->Return(text);
}
}
