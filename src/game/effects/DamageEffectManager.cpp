#include "effects/DamageEffectManager.h"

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

void DamageEffectManager::Create(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self)
{
    constexpr size_t Most = 128;
    if (!_pool || !_template || !target || CountActive() > Most) return;
    const Ref<DamageText> text = _pool->Take();
    text->SetActive(false);
    text->SetTargetTransform(target);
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
