#pragma once
#include "net/packets/GCItems.h"
#include "screens/items/UIEquipmentSlot.h"
#include "screens/items/UITooltip.h"
#include "ui/slots/UISlotList.h"

namespace GameMain
{
// The equipment of another character, as the server has sent it. It is read-only.
class PanelEquipmentView final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/PanelEquipmentView";

    // Shows nothing new if the character isn't here. The first record belongs to cell 216.
    void SetCharacterEquipments(uint32_t vid, std::vector<EquipmentItemSet> equipments);

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Slots", _slotList);
        bind("Window/Header/Text", _textName);
        bind("Window/Header/Button", _buttonClose);
        bind("TooltipPanel/TooltipScroller/Content/Tooltip", _tooltip);
    }
    static void Fields(auto& self, auto&& field) { field("Slot", self._slots); }

private:
    const EquipmentItemSet* GetRecord(int32_t number) const; // null for none
    void OnOverInItem(int32_t number);
    void HideTooltip();

    std::vector<UIEquipmentSlot<EnumInventoryEquipmentSlot>> _slots;
    Ref<UISlotList> _slotList;
    Ref<UITooltip> _tooltip;
    Ref<Label> _textName;
    Ref<Button> _buttonClose;
    uint32_t _vid = 0;
    std::vector<EquipmentItemSet> _equipments;
};
}
