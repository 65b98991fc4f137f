#pragma once
#include "core/Namespaces.h"
#include "ui/Label.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// Fills the ProgressBar of its object while the duration is unknown: it rises by 1% each tick, waits at 90%, and fills
// up quickly after Complete().
class LoadingBar final : public Component
{
public:
    float Tick = 0.05f;           // seconds
    std::string Pattern = "{0}%"; // text, with the percentage as {0}
    Ref<Label> Percent;

    void Begin();
    void Complete() { _complete = true; }
    bool IsFull() const { return _value >= Full; }

    void Update(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Tick", self.Tick);
        field("Pattern", self.Pattern);
        field("Percent", self.Percent);
    }

private:
    void Show();

    static constexpr int Full = 100;
    int _value = 0;  // percent
    float _time = 0; // since the last tick
    bool _complete = false;
};
}
