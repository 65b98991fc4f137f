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
    constexpr int Waiting = 90, Full = 100;
    if (IsFull()) return;
    for (_time += dt; _time >= Tick && !IsFull(); _time -= Tick)
        _value = _complete ? std::min(_value + 5, Full) : std::min(_value + 1, Waiting);
    Show();
}

void LoadingBar::Show()
{
    const Ref<ProgressBar> bar = Host()->Get<ProgressBar>();
    bar->Max = 100;
    bar->Set(float(_value));
    Percent->SetText(Format(Pattern, _value));
}
}
