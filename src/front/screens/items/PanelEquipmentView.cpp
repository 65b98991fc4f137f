#include "screens/items/PanelEquipmentView.h"
#include "entities/CharacterManager.h"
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
    _slotList->SetOverInItemEvent(*this, [this](int32_t number) { OnOverInItem(number); });
    _slotList->SetOverOutItemEvent(*this, [this] { HideTooltip(); });
    SetClicks(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
}

const EquipmentItemSet* PanelEquipmentView::GetRecord(int32_t number) const
{
    const size_t record = number >= 0 && size_t(number) < _slots.size()
                              ? size_t(_slots[size_t(number)].Cell() - Equipment_Start)
                              : SIZE_MAX;
    return record < _equipments.size() ? &_equipments[record] : nullptr;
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
    _vid = vid;
    Host()->SetActive(true); // the first activation creates its cells
    for (int32_t number = 0; number < int32_t(_slots.size()); ++number)
        if (const EquipmentItemSet* record = GetRecord(number))
            ShowWornItem(*_slotList, number, record->Vnum, record->Count, record->HasAnySocket());
        else
            _slotList->Clear(number);
}

void PanelEquipmentView::OnOverInItem(int32_t number)
{
    const EquipmentItemSet* record = GetRecord(number);
    if (!record) return;
    _slots[size_t(number)].Slot->SelectEffect();
    GameItemData item;
    item.Vnum = record->Vnum;
    item.Count = record->Count;
    for (size_t i = 0; i < item.Sockets.size(); ++i)
        item.Sockets[i] = uint32_t(record->Sockets[i]);
    item.Attr = record->Attributes;
    _tooltip->SetPanelActive(true);
    _tooltip->SetCustomInventoryItem(record->Vnum, item);
}
}
