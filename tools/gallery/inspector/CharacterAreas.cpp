// What the player's character is and has.
#include "core/GameTypes.h"
#include "inspector/Area.h"
#include "inspector/ItemSlot.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"
#include "model/events/CharacterEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/QuickBarEvents.h"
#include "session/GameRequests.h"
#include "ui/ProgressBar.h"
#include "ui/Toggle.h"

using namespace Platform;
using namespace GameMain;

namespace
{
// All points that aren't 0, the most important ones as bars.
class PointsArea final : public LiveView
{
public:
    void Created() override
    {
        auto& model = CharacterEvents::Instance();
        RedrawAt(model.EventOnPointChange);
        RedrawAt(model.EventRefreshStatus);
        RedrawAt(model.EventOnUpdateStatus);
        _lines = Rows(Host()->Find("All/Points/Point"));
    }

protected:
    void Redraw() override
    {
        ShowBar("Hp", "HP", POINT_HP, POINT_MAX_HP);
        ShowBar("Sp", "SP", POINT_SP, POINT_MAX_SP);
        ShowBar("Stamina", "Stamina", POINT_STAMINA, POINT_MAX_STAMINA);
        ShowBar("Experience", "Experience", POINT_EXP, POINT_NEXT_EXP);
        std::vector<EnumPointTypes> known;
        for (int32_t type = 0; type < POINT_MAX_NUM; ++type)
            if (GamePlayer::Instance().GetStatus(type)) known.push_back(EnumPointTypes(type));
        _lines.Fill(known, [](const Ref<Object>& line, EnumPointTypes type) {
            SetText(line, "Name", ReadableName(EnumName(type), "POINT_"));
            SetText(line, "Value", ToMoneyStr(GamePlayer::Instance().GetStatus(type)));
        });
    }

private:
    void ShowBar(std::string_view path, std::string_view name, EnumPointTypes now, EnumPointTypes most)
    {
        const GamePlayer& player = GamePlayer::Instance();
        const auto place = Host()->Find(path);
        const auto bar = place->Get<ProgressBar>();
        bar->Max = float(player.GetStatus(most));
        bar->Set(float(player.GetStatus(now)));
        place->Get<Label>()->SetText(fmt::format("{} {} / {}", name, ToMoneyStr(player.GetStatus(now)), ToMoneyStr(player.GetStatus(most))));
    }

    Rows _lines;
};

void ShowCell(ItemSlot& slot, int32_t cell)
{
    const GamePlayer& player = GamePlayer::Instance();
    slot.ShowItem(player.GetItemIndex(cell), player.GetItemCount(cell));
}

void UseAtPress(LiveView& area, ItemSlot& slot, std::function<int32_t()> cell)
{
    slot.Pressed.Add(area, [cell] { GameRequests::Instance().SendItemUsePacket(cell()); });
}

// A page of the bag. Pressing an item uses it.
class BagArea final : public LiveView
{
public:
    void Created() override
    {
        RedrawAt(ItemEvents::Instance().EventRefreshInventory);
        _slots = AddSlots(Host()->Find("Cells"), Inventory_Page_Size, Inventory_Page_Column, 64);
        for (int32_t i = 0; i < Inventory_Page_Size; ++i) UseAtPress(*this, *_slots[size_t(i)], [this, i] { return _page * Inventory_Page_Size + i; });
        const auto pages = Host()->Find("Pages");
        for (int32_t page = 0; page < Inventory_Page_Count; ++page)
            pages->Child(size_t(page))->Get<Toggle>()->Changed.Add(*this, [this, page](bool isOn) {
                if (isOn) _page = page, RedrawSoon();
            });
    }

protected:
    void Redraw() override
    {
        int32_t covered[Inventory_Page_Column]{}; // cells that an item above still covers, by column
        for (int32_t i = 0; i < Inventory_Page_Size; ++i)
        {
            ItemSlot& slot = *_slots[size_t(i)];
            const int32_t cell = _page * Inventory_Page_Size + i;
            int32_t& above = covered[i % Inventory_Page_Column];
            slot.Host()->SetActive(above == 0);
            if (above && above--) continue;
            const auto* kind = ItemManager::Get(GamePlayer::Instance().GetItemIndex(cell));
            const int32_t height = kind ? std::max<int32_t>(kind->Size, 1) : 1;
            above = height - 1;
            slot.SetHeight(height);
            ShowCell(slot, cell);
        }
    }

private:
    std::vector<Ref<ItemSlot>> _slots;
    int32_t _page = 0;
};

// What is worn, and what the belt holds.
class WornArea final : public LiveView
{
public:
    void Created() override
    {
        static constexpr std::pair<int32_t, const char*> Places[] = {{Equipment_Weapon, "broadsword"},
                                                                     {Equipment_Shield, "round-shield"},
                                                                     {Equipment_Head, "visored-helm"},
                                                                     {Equipment_Body, "chest-armor"},
                                                                     {Equipment_Shoes, "leather-boot"},
                                                                     {Equipment_Arrow, "arrow-cluster"},
                                                                     {Equipment_Neck, "emerald-necklace"},
                                                                     {Equipment_Ear, "cut-diamond"},
                                                                     {Equipment_Wrist, "ring"},
                                                                     {Equipment_Ring1, "diamond-ring"},
                                                                     {Equipment_Ring2, "diamond-ring"},
                                                                     {Equipment_Belt, "knapsack"},
                                                                     {Equipment_Unique1, "gem"},
                                                                     {Equipment_Unique2, "gem"},
                                                                     {Costume_Slot_Body, "hooded-assassin"},
                                                                     {Costume_Slot_Hair, "person"},
                                                                     {Costume_Slot_Weapon, "two-handed-sword"}};
        RedrawAt(ItemEvents::Instance().EventRefreshInventory);
        const auto worn = AddSlots(Host()->Find("Cells"), std::size(Places), 5, 48);
        for (size_t i = 0; i < worn.size(); ++i)
        {
            worn[i]->SetShape(fmt::format("icons/{}.png", Places[i].second));
            Add(worn[i], Places[i].first);
        }
        const auto belt = AddSlots(Host()->Find("Belt"), Belt_Inventory_Slot_Count, Belt_Inventory_Width, 48);
        for (int32_t i = 0; i < Belt_Inventory_Slot_Count; ++i) Add(belt[size_t(i)], Belt_Inventory_Slot_Start + i);
    }

protected:
    void Redraw() override
    {
        for (const auto& [slot, cell] : _slots) ShowCell(*slot, cell);
    }

private:
    void Add(const Ref<ItemSlot>& slot, int32_t cell)
    {
        _slots.emplace_back(slot, cell);
        UseAtPress(*this, *slot, [cell] { return cell; });
    }
    std::vector<std::pair<Ref<ItemSlot>, int32_t>> _slots;
};

// All pages of the quick bar, a row each.
class QuickArea final : public LiveView
{
public:
    void Created() override
    {
        RedrawAt(QuickBarEvents::Instance().EventRefreshQuickSlot);
        RedrawAt(ItemEvents::Instance().EventRefreshInventory);
        _slots = AddSlots(Host()->Find("Cells"), UsableQuickSlotCount, QuickPageSize, 48);
        for (int32_t i = 0; i < UsableQuickSlotCount; ++i) _slots[size_t(i)]->Pressed.Add(*this, [i] { GamePlayer::Instance().RequestUseGlobalQuickSlot(i); });
    }

protected:
    void Redraw() override
    {
        const GamePlayer& player = GamePlayer::Instance();
        for (int32_t i = 0; i < UsableQuickSlotCount; ++i)
        {
            ItemSlot& slot = *_slots[size_t(i)];
            const QuickSlot held = player.GetGlobalQuickSlotData(i);
            if (held.Type == SLOT_TYPE_INVENTORY) ShowCell(slot, held.Position);
            else if (held.Type == SLOT_TYPE_SKILL) slot.Show(GameSkill::GetSkillIcon(player.GetSkillIndex(held.Position), player.GetSkillGrade(held.Position)));
            else slot.Show(held.Type == SLOT_TYPE_EMOTION ? "icons/person.png" : "");
        }
    }

private:
    std::vector<Ref<ItemSlot>> _slots;
};
}

void RegisterCharacterAreas()
{
    RegisterComponent<ItemSlot>("ItemSlot");
    RegisterComponent<PointsArea>("PointsArea");
    RegisterComponent<BagArea>("BagArea");
    RegisterComponent<WornArea>("WornArea");
    RegisterComponent<QuickArea>("QuickArea");
}
