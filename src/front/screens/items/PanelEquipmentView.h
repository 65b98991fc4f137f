#pragma once
#include "net/packets/GCItems.h"
#include "screens/items/UIEquipmentSlot.h"
#include "screens/items/UITooltip.h"
#include "ui/slots/UISlotList.h"

namespace GameMain
{
// Shows the equipment of another character, as the server has sent it.
class PanelEquipmentView final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/PanelEquipmentView";

    // `equipments` begins with the item in cell Equipment_Start. Does nothing if the character isn't in sight.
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
    const EquipmentItemSet* FindItem(int32_t slot) const; // null for none
    void OnOverInItem(int32_t slot);
    void HideTooltip();

    std::vector<UIEquipmentSlot<EnumInventoryEquipmentSlot>> _slots;
    Ref<UISlotList> _slotList;
    Ref<UITooltip> _tooltip;
    Ref<Label> _textName;
    Ref<Button> _buttonClose;
    std::vector<EquipmentItemSet> _equipments;
};
}
