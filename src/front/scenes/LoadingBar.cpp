#include "scenes/LoadingBar.h"
#include "text/Format.h"

namespace GameMain
{
void LoadingBar::Begin()
{
    _value = 0;
    _time = 0;
    _complete = false;
    Show();
}

void LoadingBar::Update(float dt)
{
    constexpr int WaitingPercent = 90, CompletionStep = 5;
    if (IsFull()) return;
    for (_time += dt; _time >= Tick && !IsFull(); _time -= Tick)
        _value = _complete ? std::min(_value + CompletionStep, Full) : std::min(_value + 1, WaitingPercent);
    Show();
}

void LoadingBar::Show()
{
    const Ref<ProgressBar> bar = Host()->Get<ProgressBar>();
    bar->Max = Full;
    bar->Set(float(_value));
    Percent->SetText(Format(Pattern, _value));
}
}
