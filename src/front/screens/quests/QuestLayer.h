#pragma once
#include "runtime/Object.h"

namespace GameMain
{
// The parent of all quest dialogs. While one is open, it hides the parts of the HUD that the dialog would cover only
// partly.
class QuestLayer final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Quest/QuestLayer";

    void Cover(Ref<Object> group) { _covered.push_back(group); }
    bool IsOpen() const { return _isOpen; }
    void LateUpdate(float) override
    {
        const bool isOpen = std::ranges::any_of(Host()->Children(), &Object::Active);
        if (std::exchange(_isOpen, isOpen) == isOpen) return;
        for (const Ref<Object>& group : _covered)
            if (group) group->SetActive(!isOpen);
    }

private:
    std::vector<Ref<Object>> _covered;
    bool _isOpen = false;
};
}
