#pragma once
#include "core/UpdateManager.h"
#include "ui/Button.h"
#include "ui/Group.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Motion.h"

namespace GameMain
{
ENUMERATION(QuickItemType, int32_t, RuvekCompass, BraveryCape) // the settings have a switch for each

// Uses an item of a given family from the bag. It counts these items once a second and is hidden while there are none.
class QuickItemButton final : public UpdateableBehaviour
{
public:
    bool IsInteractable() const { return _isActive; }
    void SetInteractable(bool isActive) { _isActive = isActive; } // until the next scan of the bag

    void Initialize() override;
    void OnUpdate(float time) override;
    void Widgets(auto&& bind)
    {
        bind(".", _button);
        bind(".", _canvasGroup);
        bind("Icon", _imgIcon);
        bind("Amount", _textAmount);
        bind("Used", _particleUse);
    }
    static void Fields(auto& self, auto&& field)
    {
        field("Type", self._quickItemType);
        field("Item", self._itemIds);
        field("Shown", self._displayItemId);
        field("CountsUses", self._useSocketForCount);
    }

private:
    bool IsSwitchedOn() const;
    bool IsOfFamily(uint32_t item) const { return std::ranges::count(_itemIds, item) > 0; }
    void Scan();
    void SetItem(uint32_t item);
    void SetShown(bool isShown);
    void Use();

    QuickItemType _quickItemType = QuickItemType::RuvekCompass;
    std::vector<uint32_t> _itemIds;
    uint32_t _displayItemId = 0;
    bool _useSocketForCount = false; // socket 0 holds the uses left, for a compass the uses spent
    int32_t _itemIndex = -1;         // bag cell of the item to use; -1 = none
    bool _isActive = false;
    float _updateTimer = 0;

    Ref<Button> _button;
    Ref<Group> _canvasGroup;
    Ref<Image> _imgIcon;
    Ref<Label> _textAmount;
    Ref<Platform::Motion> _particleUse;
};
}
