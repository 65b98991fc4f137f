#pragma once
#include "core/Names.h"
#include "ui/Label.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// Stands beside a ProgressBar while nobody knows how long it takes: it rises by a hundredth in each tick, waits at 90, and
// hurries to its end once all is there.
class LoadingBar final : public Component
{
public:
    float Tick = 0.05f;           // seconds
    std::string Pattern = "{0}%"; // of the text
    Ref<Label> Percent;

    void Begin();
    void Complete() { _complete = true; }
    bool IsFull() const { return _value >= 100; }

    void Update(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Tick", self.Tick);
        field("Pattern", self.Pattern);
        field("Percent", self.Percent);
    }

private:
    void Show();
    int _value = 0;
    float _time = 0; // since the last tick
    bool _complete = false;
};
}
