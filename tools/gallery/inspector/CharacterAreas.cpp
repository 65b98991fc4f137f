// The player's character: points, bag, equipment and quick bar.
#include "assets/Assets.h"
#include "core/GameTypes.h"
#include "inspector/Areas.h"
#include "inspector/ItemSlot.h"
#include "inspector/ReadableName.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/events/CharacterEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/QuickBarEvents.h"
#include "screens/items/UIInventory.h"
#include "session/GameRequests.h"
#include "ui/ProgressBar.h"

using namespace Platform;
using namespace GameMain;

namespace
{
// All points that aren't 0. The most important ones are also shown as bars.
class PointsArea final : public LiveView
{
public:
    void Created() override
    {
        auto& model = CharacterEvents::Instance();
        RedrawOn(model.EventOnPointChange);
        RedrawOn(model.EventRefreshStatus);
        RedrawOn(model.EventOnUpdateStatus);
        _lines = Rows(Host()->Find("All/Points/Point"));
    }

protected:
    void Redraw() override
    {
        ShowBar("Hp", "HP", POINT_HP, POINT_MAX_HP);
        ShowBar("Sp", "SP", POINT_SP, POINT_MAX_SP);
        ShowBar("Stamina", "Stamina", POINT_STAMINA, POINT_MAX_STAMINA);
        ShowBar("Experience", "Experience", POINT_EXP, POINT_NEXT_EXP);
        std::vector<EnumPointTypes> types;
        for (int32_t type = 0; type < POINT_MAX_NUM; ++type)
            if (GamePlayer::Instance().GetStatus(type)) types.push_back(EnumPointTypes(type));
        _lines.Fill(types, [](const Ref<Object>& line, EnumPointTypes type) {
            SetText(line, "Name", ReadableName(EnumName(type), "POINT_"));
            SetText(line, "Value", ToMoneyStr(GamePlayer::Instance().GetStatus(type)));
        });
    }

private:
    void ShowBar(std::string_view path, std::string_view name, EnumPointTypes valueType, EnumPointTypes maxType)
    {
        const int32_t value = GamePlayer::Instance().GetStatus(valueType);
        const int32_t max = GamePlayer::Instance().GetStatus(maxType);
        const auto object = Host()->Find(path);
        const auto bar = object->Get<ProgressBar>();
        bar->Max = float(max);
        bar->Set(float(value));
        object->Get<Label>()->SetText(fmt::format("{} {} / {}", name, ToMoneyStr(value), ToMoneyStr(max)));
    }

    Rows _lines;
};

void ShowItemInCell(UISlot& slot, int32_t cell)
{
    const GamePlayer& player = GamePlayer::Instance();
    ShowItem(slot, player.GetItemIndex(cell), player.GetItemCount(cell));
}

// The bag as in the game.
class BagArea final : public LiveView
{
public:
    void Created() override { RedrawOn(ItemEvents::Instance().EventRefreshInventory); }
    void Widgets(auto&& bind) { bind("Bag", _bag); }

protected:
    void Redraw() override { _bag->RefreshBagSlotWindow(); }

private:
    Ref<UIInventory> _bag;
};

// The equipment, and the contents of the belt.
class WornArea final : public LiveView
{
public:
    void Created() override
    {
        // Cells, and the icons that they have while they are empty.
        static constexpr std::pair<int32_t, const char*> Cells[] = {{Equipment_Weapon, "broadsword"},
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
        RedrawOn(ItemEvents::Instance().EventRefreshInventory);
        const auto equipment = AddSlots(Host()->Find("Cells"), std::size(Cells), 5, 48);
        for (size_t i = 0; i < equipment.size(); ++i)
        {
            const auto& [cell, icon] = Cells[i];
            equipment[i]->Host()->Get<SlotFace>()->Shape = Assets::LoadNow<Picture>(fmt::format("icons/{}.png", icon));
            Add(equipment[i], cell);
        }
        const auto belt = AddSlots(Host()->Find("Belt"), Belt_Inventory_Slot_Count, Belt_Inventory_Width, 48);
        for (int32_t i = 0; i < Belt_Inventory_Slot_Count; ++i)
            Add(belt[size_t(i)], Belt_Inventory_Slot_Start + i);
    }

protected:
    void Redraw() override
    {
        for (const auto& [slot, cell] : _slots)
            ShowItemInCell(*slot, cell);
    }

private:
    void Add(const Ref<UISlot>& slot, int32_t cell)
    {
        _slots.emplace_back(slot, cell);
        slot->SetTouchHandlerClickEvent(*this, [cell] { GameRequests::Instance().SendItemUsePacket(cell); });
    }
    std::vector<std::pair<Ref<UISlot>, int32_t>> _slots;
};

// All pages of the quick bar, a row each.
class QuickArea final : public LiveView
{
public:
    void Created() override
    {
        RedrawOn(QuickBarEvents::Instance().EventRefreshQuickSlot);
        RedrawOn(ItemEvents::Instance().EventRefreshInventory);
        _slots = AddSlots(Host()->Find("Cells"), UsableQuickSlotCount, QuickPageSize, 48);
        for (int32_t i = 0; i < UsableQuickSlotCount; ++i)
            _slots[size_t(i)]->SetTouchHandlerClickEvent(*this,
                                                         [i] { GamePlayer::Instance().RequestUseGlobalQuickSlot(i); });
    }

protected:
    void Redraw() override
    {
        const GamePlayer& player = GamePlayer::Instance();
        for (int32_t i = 0; i < UsableQuickSlotCount; ++i)
        {
            UISlot& slot = *_slots[size_t(i)];
            const QuickSlot content = player.GetGlobalQuickSlotData(i);
            if (content.Type == SLOT_TYPE_INVENTORY)
                ShowItemInCell(slot, content.Position);
            else if (content.Type == SLOT_TYPE_SKILL)
                slot.SetSkill(player.GetSkillIndex(content.Position), player.GetSkillGrade(content.Position),
                              player.GetSkillLevel(content.Position));
            else
                slot.Clear();
            if (content.Type == SLOT_TYPE_EMOTION) slot.SetImage(Assets::LoadNow<Picture>("icons/person.png"));
        }
    }

private:
    std::vector<Ref<UISlot>> _slots;
};
}

void RegisterCharacterAreas()
{
    RegisterComponent<PointsArea>("PointsArea");
    RegisterComponent<BagArea>("BagArea");
    RegisterComponent<WornArea>("WornArea");
    RegisterComponent<QuickArea>("QuickArea");
}
