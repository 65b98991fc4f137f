#pragma once
#include "core/Namespaces.h"
#include "ui/Label.h"

namespace GameMain
{
// Lists the goals of the tracked quests in the HUD.
class PanelQuestTrack final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Quest/PanelQuestTrack";

    std::function<bool()> IsAreaOccupied; // true hides the panel: another one is open in its place

    void Update(float dt) override;
    void Widgets(auto&& bind)
    {
        bind("Goals", _panel);
        bind("Goals/Text", _text);
    }
    static void Fields(auto& self, auto&& field) { field("UpdateTime", self._updateTime); }

private:
    void Refresh();

    Ref<Object> _panel;
    Ref<Label> _text;
    float _updateTime = 3; // seconds between two updates of the text
    float _time = 0;       // seconds since the last one
};
}
