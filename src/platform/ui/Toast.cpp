#include "ui/Toast.h"
#include "runtime/Instantiate.h"
#include "ui/Label.h"
#include "ui/TweenKinds.h"

namespace Platform
{
void Toast::FieldsSet()
{
    if (Template) Template->SetActive(false);
}

Ref<Object> Toast::Show(const std::string& text)
{
    constexpr float FadeInTime = 0.2f, FadeOutTime = 0.3f; // seconds
    const Ref<Object> toast = Instantiate(Template, Host());
    if (!toast) return {};
    if (const auto label = toast->FindInChildren<Label>(true)) label->SetText(text);
    const Ref<Group> group = toast->Add<Group>();
    group->Alpha = 0;
    TweenAlpha(group, 1, FadeInTime).OnRealTime();
    TweenAlpha(group, 0, FadeOutTime).OnRealTime().Delay(std::max(0.0f, Seconds - FadeOutTime)).Then(*toast, [toast] {
        Destroy(toast);
    });
    toast->SetActive(true);
    return toast;
}
}
