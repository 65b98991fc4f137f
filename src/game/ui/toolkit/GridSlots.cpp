#include "ui/toolkit/GridSlots.h"
#include "assets/Template.h"
#include "core/TextureManager.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
void Slot::SetItem(int32_t itemIndex, int32_t itemCount)
{
    const MetaData::ItemData* row = itemIndex ? ItemManager::Get(uint32_t(itemIndex)) : nullptr;
    if (!row) return Clear();
    Set(uint32_t(itemIndex), std::max<uint8_t>(row->Size, 1),
        TextureManager::Instance().GetOrCreateSprite(row->GetItemIcon()));
    SetCount(itemCount);
}

void Slot::SetSkill(int32_t skillIndex, int32_t skillGrade, int32_t)
{
    const std::string icon = GameSkill::GetSkillIcon(skillIndex, skillGrade);
    const Asset<Picture> picture = icon.empty() ? Asset<Picture>() : TextureManager::Instance().GetOrCreateSprite(icon);
    if (picture)
        Set(uint32_t(skillIndex), 1, picture);
    else
        Clear();
}

void Slot::SetCount(int32_t count) { SetText(count < 1 ? "" : fmt::to_string(count)); }
void Slot::SetCount(int32_t grade, int32_t level) { SetText(SkillGradeText(grade, level)); }

void Slot::SetText(const std::string& text)
{
    _numberLine->Host()->SetActive(!text.empty());
    _numberLine->SetText(text);
}

void Slot::Set(uint32_t id, uint8_t height, const Asset<Picture>& picture)
{
    if (!_isItem || _itemIndex != id) Clear();
    _isItem = true;
    _itemIndex = id;
    _placedItemSizeY = height;
    if (picture)
    {
        SetSize({_cellSize.x, height * _cellSize.y});
        _face->Content = picture;
    }
    ShowCoveredSlots(false);
}

void Slot::Clear()
{
    ShowCoveredSlots(true);
    SetSize({ITEM_WIDTH, ITEM_HEIGHT});
    _face->Content = {};
    _itemIndex = 0;
    _isItem = false;
    _placedItemSizeY = 1;
    SetText({});
}

void Slot::SetSize(glm::vec2 size)
{
    _face->Resize(size);
    // Also if another slot is selected: the next MoveSelectedImage() corrects the frame.
    if (_gridSlots) _gridSlots->SetSelectedImageSize(size.x, size.y);
}

void Slot::ShowCoveredSlots(bool isShown) const
{
    if (!_gridSlots) return;
    for (int32_t row = 1; row < _placedItemSizeY; ++row)
        if (const Ref<Slot> below = _gridSlots->GetSlot(_slotNumber + row * _gridSlots->GetSize().x))
            below->Host()->SetActive(isShown);
}

void SlotBase::PointerDown(const PointerEvent&)
{
    ++_tapCount;
    _timeSinceTap = 0;
    _holdStart = true;
}

void SlotBase::OnUpdate(float time)
{
    if (_tapCount)
    {
        _timeSinceTap += time;
        if (_timeSinceTap >= doubleTapThreshold) FinishTaps();
    }
    if (!_holdStart) return;
    _holdStartTime += time;
    if (_holdStartTime <= HoldTime) return;
    if (_slot->IsItem())
    {
        const int32_t item = int32_t(_slot->GetItemIndex());
        MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, _slot->GetSlotNumber(), item, /*count=*/1);
    }
    _holdStart = false;
    _holdStartTime = 0;
}

void SlotBase::FinishTaps()
{
    const int32_t taps = std::exchange(_tapCount, 0);
    if (taps > 1)
        DoubleTap();
    else
        SingleTap();
}

void SlotBase::PointerMove(const PointerEvent&)
{
    _holdStart = false;
    if (_slot->GetGridSlots()) _slot->GetGridSlots()->MoveSelectedImage(*_slot);
}

void SlotBase::PointerUp(const PointerEvent&)
{
    _holdStart = false;
    _holdStartTime = 0;
    MouseController::Instance().DetachObject();
}

Ref<Slot> GridSlots::GetSlot(int32_t slotNumber) const
{
    return slotNumber >= 0 && size_t(slotNumber) < _slots.size() ? _slots[size_t(slotNumber)] : Ref<Slot>();
}

void GridSlots::MoveSelectedImage(const Slot& slot)
{
    const Rectangle& cell = *Rectangle::Of(*slot.Host());
    Rectangle& frame = _imageSelected->GetRectangle();
    frame.SetSize(cell.Size());
    frame.SetWorldPosition(frame.WorldPosition() + cell.Corners()[0] - frame.Corners()[0]);
}

void GridSlots::Created()
{
    _group = Host()->Get<GridLayout>();
    _group->Columns = int(_size.x);
    SetActiveSelectedImage(false);
}

void GridSlots::Started()
{
    for (int32_t i = 0; i < GetSize().x * GetSize().y; ++i)
    {
        const Ref<Slot> slot = _slots.emplace_back(OpenScreen<Slot>(*Host()));
        slot->Host()->Name = fmt::format("Slot_{}", i);
        slot->SetSlotNumber(i);
        slot->SetGridSlots(*this);
        slot->SetItemSize(_group->Cell.x, _group->Cell.y);
    }
    Layout::UpdateNow(*Rectangle::Of(*Host()));
    _group->SetEnabled(false); // otherwise the layout would move the slots when tall items hide some of them

    // Slot numbers and item IDs. The grid shows these samples until other code sets its items.
    constexpr std::pair<int32_t, int32_t> Samples[] = {{0, 19},     {3, 1349},   {2, 5015},
                                                       {17, 12404}, {16, 11299}, {24, 20258}};
    for (const auto& [number, item] : Samples)
        if (const Ref<Slot> slot = GetSlot(number)) slot->SetItem(item, 1);
}
}
