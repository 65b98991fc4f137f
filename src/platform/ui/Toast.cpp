#include "ui/Toast.h"
#include "runtime/Instantiate.h"
#include "ui/Group.h"
#include "ui/Label.h"
#include "ui/Tween.h"

namespace Platform
{
void Toast::FieldsSet()
{
    if (Template) Template->SetActive(false);
}

Ref<Object> Toast::Show(const std::string& text)
{
    constexpr float In = 0.2f, Out = 0.3f;
    const Ref<Object> toast = Instantiate(Template, Host());
    if (!toast) return {};
    if (const auto label = toast->InChildren<Label>(true)) label->SetText(text);
    const Ref<Group> group = toast->Add<Group>();
    group->Alpha = 0;
    const auto fade = [&](float to, float seconds) {
        return Tween::Run(*toast, [group] { return group->Alpha; }, to, seconds, [group](float alpha) { group->Alpha = alpha; }).OnRealTime();
    };
    fade(1, In);
    fade(0, Out).Delay(std::max(0.0f, Seconds - Out)).Then(*toast, [toast] { Destroy(toast); });
    toast->SetActive(true);
    return toast;
}
}
