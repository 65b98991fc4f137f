#pragma once
#include "core/Items.h"
#include "ui/Button.h"
#include "ui/ListView.h"
#include "ui/Toggle.h"
#include "ui/skills/SkillRow.h"

namespace GameMain
{
void ShowQuickSlot(SkillRow& row, QuickSlot slot); // shows what the slot holds

class QuickSlotCellView final : public ListRow<QuickSlot>
{
public:
    void SetData(const QuickSlot& slot) override { ShowQuickSlot(*_row, slot); }
    void Widgets(auto&& bind) { bind(".", _row); }

private:
    Ref<SkillRow> _row;
};
class QuickSlotList final : public ListView<QuickSlot>
{
};

// The window to fill or empty a slot of the quick bar. It offers skills, emotions and items of the bag.
class PanelQuickSlotEdit final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PanelQuickSlotEdit";

    // The slot's index in the whole bar. Set it before showing the panel.
    void SetQuickSlotIndex(uint8_t index) { _quickSlotIndex = index; }

    void Created() override;
    void Activated() override;
    void Widgets(auto&& bind)
    {
        for (size_t i = 0; i < std::size(_tabs); ++i)
            bind("SkillWindow/Tabs/Toggle" + std::to_string(i), _tabs[i]);
        bind("SkillWindow/List", _list);
        bind("SkillWindow/Old", _quickSlotOld);
        bind("SkillWindow/New", _quickSlotNew);
        bind("SkillWindow/ButtonOk", _buttonOk);
        bind("SkillWindow/ButtonCancel", _buttonCancel);
        bind("SkillWindow/ButtonClear", _buttonClear);
    }

private:
    using Slots = std::vector<QuickSlot>;
    void LoadList(size_t tab);
    static Slots GetPathSkills();
    static Slots GetSupportSkills();
    static Slots GetEmotions();
    static Slots GetItems();
    void SelectRow(int32_t row);
    void OnOk();

    uint8_t _quickSlotIndex = 0;
    std::optional<QuickSlot> _selectedSlot; // the new content
    uint32_t _selectedItemId = 0;           // the item that was in the cell of the bag when the player selected it
    Ref<Toggle> _tabs[4];
    Ref<QuickSlotList> _list;
    Ref<SkillRow> _quickSlotOld, _quickSlotNew;
    Ref<Button> _buttonOk, _buttonCancel, _buttonClear;
};
}
