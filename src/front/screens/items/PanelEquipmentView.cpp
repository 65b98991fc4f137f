#include "screens/items/PanelEquipmentView.h"
#include "entities/CharacterManager.h"
#include "screens/items/ItemSlots.h"
#include "text/TextLayout.h"
#include "ui/Clicks.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
void PanelEquipmentView::Created()
{
    for (const auto& entry : _slots)
    {
        entry.Slot->SetSlotNumber(int32_t(_slotList->GetSlots().size()));
        _slotList->AddSlot(entry.Slot);
    }
    _slotList->SetStyle(EnumSlotStyle::SLOT_STYLE_SELECT); // nothing can be taken from here
    _slotList->SetOverInItemEvent(*this, [this](int32_t slot) { OnOverInItem(slot); });
    _slotList->SetOverOutItemEvent(*this, [this] { HideTooltip(); });
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
}

const EquipmentItemSet* PanelEquipmentView::FindItem(int32_t slot) const
{
    if (slot < 0 || size_t(slot) >= _slots.size()) return nullptr;
    const auto index = size_t(_slots[size_t(slot)].Cell() - Equipment_Start);
    return index < _equipments.size() ? &_equipments[index] : nullptr;
}

void PanelEquipmentView::HideTooltip()
{
    for (const auto& entry : _slots)
        entry.Slot->DeselectEffect();
    _tooltip->HidePanel();
}

void PanelEquipmentView::SetCharacterEquipments(uint32_t vid, std::vector<EquipmentItemSet> equipments)
{
    HideTooltip();
    const Ref<IGameEntity> entity = vid ? CharacterManager::Instance().GetEntity(vid) : Ref<IGameEntity>();
    if (!entity) return;
    _textName->SetText(fmt::format("[{}]", Escape(entity->GetName())));
    _equipments = std::move(equipments);
    Host()->SetActive(true); // the first activation creates its slots
    // Here, the mark in a slot stands for sockets. Elsewhere it stands for bonuses.
    for (int32_t slot = 0; slot < int32_t(_slots.size()); ++slot)
        if (const EquipmentItemSet* item = FindItem(slot))
            ShowWornItem(*_slotList, slot, item->Vnum, item->Count, item->HasAnySocket());
        else
            _slotList->Clear(slot);
}

void PanelEquipmentView::OnOverInItem(int32_t slot)
{
    const EquipmentItemSet* worn = FindItem(slot);
    if (!worn) return;
    _slots[size_t(slot)].Slot->SelectEffect();
    GameItemData item{.Vnum = worn->Vnum, .Count = worn->Count, .Sockets = {}, .Attr = worn->Attributes};
    std::ranges::copy(worn->Sockets, item.Sockets.begin());
    _tooltip->SetPanelActive(true);
    _tooltip->SetCustomInventoryItem(worn->Vnum, item);
}
}
