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

// Uses an item from the bag that is one of _itemIds. Counts them once a second and is hidden while there are none.
class QuickItemButton final : public UpdateableBehaviour
{
public:
    bool IsInteractable() const { return _isUsable; }
    void SetInteractable(bool isInteractable) { _isUsable = isInteractable; } // until the items are counted again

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
    bool IsEnabledInSettings() const;
    bool IsMatchingItem(uint32_t itemId) const { return std::ranges::count(_itemIds, itemId) > 0; }
    void CountItems();
    void SetPicture(uint32_t itemId);
    void SetShown(bool isShown);
    void Use();

    QuickItemType _quickItemType = QuickItemType::RuvekCompass;
    std::vector<uint32_t> _itemIds;
    uint32_t _displayItemId = 0;     // item whose picture is set at first, while the button is still hidden
    bool _useSocketForCount = false; // shows the uses left, which socket 0 tells, instead of the number of items
    int32_t _itemIndex = -1;         // bag cell of the item to use; -1 = none
    bool _isUsable = false;          // there is an item to use
    float _updateTimer = 0;          // seconds since the last count

    Ref<Button> _button;
    Ref<Group> _canvasGroup;
    Ref<Image> _imgIcon;
    Ref<Label> _textAmount;
    Ref<Platform::Motion> _particleUse;
};
}
