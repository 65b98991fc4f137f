#pragma once
#include "core/Enumerations.h"
#include "runtime/Routine.h"
#include "ui/Button.h"
#include "ui/Motion.h"
#include "ui/skills/SkillCooldown.h"

namespace GameMain
{
using namespace VuriZaz;
class RadialQuickbar;

// The data that RadialQuickbar keeps about each of its buttons. The button shares it.
struct RadialQuickbarButton
{
    Ref<RadialQuickbar> Quickbar;
    Ref<Rectangle> buttonTransform;
    int32_t ParentIndex = 0, ButtonIndex = 0; // the set's index in the bar, and the button's index in the set
    bool Registered = false;                  // RemoveEmptyQuickbarSets() keeps sets with such a button; unused so far
    bool Interactable = true;                 // holds something that can be used now
    Ref<Image> buttonIcon{};                  // an additional picture; no layout has one
};

// A quick bar slot with its content: an item, a skill or an emotion. A tap uses the content. While the bar is unlocked,
// a tap opens the editor instead, and slots that are empty or cool down have a plus sign.
class QuickBarButton final : public Component
{
public:
    void SetSlotIndex(uint8_t index) { _quickSlotId = index; } // index in the whole bar
    uint8_t GetSlotIndex() const { return _quickSlotId; }
    void SetHandler(std::shared_ptr<RadialQuickbarButton> handler); // may be called long before the button is shown
    bool IsInteractable() const { return _handler ? _handler->Interactable : _isUsable; }
    void SetInteractable(bool isInteractable);
    void HandleClick();
    static bool CanPlayerUse(); // false while the player is dead or a soul

    void Created() override;
    void Activated() override { Redraw(); }
    void Widgets(auto&& bind)
    {
        bind(".", _button);
        bind("Ring", _imgBackground);
        bind("Icon", _imgIcon);
        bind("Cooling", _cooldown);
        bind("Amount", _textAmount);
        bind("Active", _activeEffect);
        bind("ImageEdit", _imgEdit);
        bind("Used", _particleUse);
        bind("Ready", _particleCoolTime);
    }
    static void Fields(auto& self, auto&& field)
    {
        field("Slot", self._quickSlotId);
        field("HideIfEmpty", self._hideIfEmpty);
    }

private:
    void Redraw();
    void SetItem(int32_t cell);
    void SetSkill(int32_t skillSlot);
    // Shows pictures by their paths. Without `icon` it shows nothing.
    void ShowContent(const std::string& icon, std::string_view ring, std::string_view amount);
    void RefreshLock();
    bool HoldsSkill(int32_t skillSlot) const;
    void MarkActiveSkill(int32_t skillSlot, bool isActive); // if the button holds this skill
    void SetCoolTime();                                     // shows the cooldown of the slot's skill, or hides it
    Routine ShowCooldown(uint32_t skillSlot);               // until its end

    uint8_t _quickSlotId = 0;                       // index in the whole bar
    bool _hideIfEmpty = false;                      // hides the button while its slot is empty and the bar is locked
    bool _isUsable = false;                         // holds something that can be used now
    std::shared_ptr<RadialQuickbarButton> _handler; // null for a button that belongs to no set
    RoutineHandle _coolTime;                        // runs ShowCooldown()

    Ref<Button> _button;
    Ref<Image> _imgBackground, _imgIcon;
    Ref<Label> _textAmount;
    Ref<SkillCooldown> _cooldown;
    Ref<Object> _activeEffect, _imgEdit;
    Ref<Platform::Motion> _particleUse, _particleCoolTime;
};
}
