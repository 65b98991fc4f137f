#pragma once
#include "runtime/Object.h"

namespace GameMain
{
// The parent of all quest dialogs. While one is open, those groups of the HUD are hidden that would stick out from
// behind it.
class QuestLayer final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Quest/QuestLayer";

    void HideWhileOpen(Ref<Object> group) { _hiddenGroups.push_back(group); }
    bool IsOpen() const { return _isOpen; }
    void LateUpdate(float) override
    {
        const bool isOpen = std::ranges::any_of(Host()->Children(), &Object::Active);
        if (std::exchange(_isOpen, isOpen) == isOpen) return;
        for (const Ref<Object>& group : _hiddenGroups)
            if (group) group->SetActive(!isOpen);
    }

private:
    std::vector<Ref<Object>> _hiddenGroups;
    bool _isOpen = false;
};
}
