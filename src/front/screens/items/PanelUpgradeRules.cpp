#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/MainMenu.h"
#include "model/events/PopupEvents.h"
#include "screens/items/PanelUpgrade.h"
#include <stdexcept>

// Which materials fit the target, and the list of them.
namespace GameMain
{
namespace
{
bool HoldsStone(uint32_t socket) { return socket > RUVEK_SOCKET_TYPE_MAX; } // also a broken one
bool IsBroken(uint32_t socket) { return socket == ERROR_RUVEK_STONE; }

std::string_view GetErrorKey(EnumRefineStatus status)
{
    switch (status)
    {
    case REFINE_OK: return {};
    case REFINE_CANT: return "UPGRADE_REFINE_CANT_ERROR";
    case REFINE_ALREADY_MAX_SOCKET_COUNT: return "UPGRADE_REFINE_ALREADY_MAX_SOCKET_COUNT_ERROR";
    case REFINE_NEED_MORE_GOOD_SCROLL: return "UPGRADE_REFINE_NEED_MORE_GOOD_SCROLL_ERROR";
    case REFINE_CANT_MAKE_SOCKET_ITEM: return "UPGRADE_REFINE_CANT_MAKE_SOCKET_ITEM_ERROR";
    case REFINE_NOT_NEXT_GRADE_ITEM: return "UPGRADE_REFINE_NOT_NEXT_GRADE_ITEM_ERROR";
    case REFINE_CANT_REFINE_RUVEK_TO_EQUIPMENT: return "UPGRADE_REFINE_CANT_REFINE_RUVEK_TO_EQUIPMENT_ERROR";
    case REFINE_CANT_REFINE_ROD: return "UPGRADE_REFINE_CANT_REFINE_ROD_ERROR";
    default: throw std::out_of_range("status");
    }
}

std::string_view GetErrorKey(EnumAttachRuvekStatus status)
{
    switch (status)
    {
    case ATTACH_RUVEK_OK: return {};
    case ATTACH_RUVEK_NOT_MATCHABLE_ITEM: return "UPGRADE_ATTACH_RUVEK_NOT_MATCHABLE_ITEM";
    case ATTACH_RUVEK_NO_MATCHABLE_SOCKET: return "UPGRADE_ATTACH_RUVEK_NO_MATCHABLE_SOCKET";
    case ATTACH_RUVEK_NOT_EXIST_GOLD_SOCKET: return "UPGRADE_ATTACH_RUVEK_NOT_EXIST_GOLD_SOCKET";
    case ATTACH_RUVEK_CANT_ATTACH_TO_EQUIPMENT: return "UPGRADE_ATTACH_RUVEK_CANT_ATTACH_TO_EQUIPMENT";
    default: return "UPGRADE_ATTACH_RUVEK_CANT";
    }
}
}

UpgradeAction PanelUpgrade::GetAction() const
{
    constexpr int32_t BonusesBeforeFifth = 4;
    switch (_type)
    {
    case EnumUpgradeType::Refine: return UpgradeAction::Refine;
    case EnumUpgradeType::Stone:
        if (_stoneType == EnumUpgradeStoneType::Add) return UpgradeAction::AddStone;
        return _stoneType == EnumUpgradeStoneType::Remove ? UpgradeAction::RemoveStone : UpgradeAction::ClearStone;
    default:
        if (_enchantType == EnumUpgradeEnchantType::Change) return UpgradeAction::ChangeBonuses;
        return CountTargetBonuses() == BonusesBeforeFifth ? UpgradeAction::AddFifthBonus : UpgradeAction::AddBonus;
    }
}

int32_t PanelUpgrade::CountTargetBonuses() const
{
    const GameItemData target = GetTarget();
    const auto normalLines = std::span(target.Attr).first(ITEM_ATTRIBUTE_SLOT_NORM_NUM);
    return int32_t(std::ranges::count_if(normalLines, [](const auto& line) { return line.Type != APPLY_NONE; }));
}

bool PanelUpgrade::IsSuitableMaterial(const GameItemData& item) const
{
    if (!item.Vnum || !IsMaterialFor(GetAction(), item.Vnum)) return false;
    if (GetAction() != UpgradeAction::AddStone) return true;
    return ItemManager::Get(item.Vnum) &&
           GamePlayer::Instance().CanAttachRuvek(item.Vnum, _targetCell) == ATTACH_RUVEK_OK;
}

// Returns why no stone fits the target. Of the reasons for all stones it is the highest status, which tells most: a
// missing socket ranks above a stone for other items.
std::string_view PanelUpgrade::GetStoneError() const
{
    EnumAttachRuvekStatus reason = ATTACH_RUVEK_CANT;
    for (const UpgradeItem& stone : GetMaterials(UpgradeAction::AddStone))
    {
        if (!ItemManager::Get(stone.ItemId)) continue;
        const EnumAttachRuvekStatus status = GamePlayer::Instance().CanAttachRuvek(stone.ItemId, _targetCell);
        if (status == ATTACH_RUVEK_OK) return {};
        reason = std::max(reason, status);
    }
    return GetErrorKey(reason);
}

std::string_view PanelUpgrade::GetTargetError() const
{
    const GamePlayer& player = GamePlayer::Instance();
    switch (GetAction())
    {
    case UpgradeAction::Refine:
    {
        const MetaData::ItemData* target = ItemManager::Get(GetTarget().Vnum);
        return target && target->HasNextGrade() ? "" : "UPGRADE_REFINE_MAX_ERROR";
    }
    case UpgradeAction::AddStone: return GetStoneError();
    case UpgradeAction::RemoveStone:
    {
        const uint32_t anyRemover = GetMaterials(UpgradeAction::RemoveStone).front().ItemId;
        return player.CanDetach(anyRemover, _targetCell) ? "" : "UPGRADE_SOCKET_DETACH_ERROR";
    }
    case UpgradeAction::ClearStone:
        return std::ranges::any_of(GetTarget().Sockets, IsBroken) ? "" : "UPGRADE_SOCKET_NOT_BROKEN_ERROR";
    case UpgradeAction::ChangeBonuses: return CountTargetBonuses() ? "" : "UPGRADE_ENCHANT_EMPTY_ERROR";
    default: return CountTargetBonuses() < ITEM_ATTRIBUTE_SLOT_NORM_NUM ? "" : "UPGRADE_ENCHANT_MAX_ERROR";
    }
}

std::string_view PanelUpgrade::GetMaterialError() const
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto sockets = GetTarget().Sockets;
    switch (GetAction())
    {
    case UpgradeAction::Refine: return GetErrorKey(player.CanRefine(player.GetItemIndex(_materialCell), _targetCell));
    case UpgradeAction::AddStone: return std::ranges::all_of(sockets, HoldsStone) ? "UPGRADE_SOCKET_MAX_ERROR" : "";
    case UpgradeAction::RemoveStone:
    {
        const auto isWhole = [](uint32_t socket) { return HoldsStone(socket) && !IsBroken(socket); };
        return std::ranges::any_of(sockets, isWhole) ? "" : "UPGRADE_SOCKET_DETACH_ERROR";
    }
    default: return GetTargetError();
    }
}

// ---- the list of materials

void PanelUpgrade::OpenMaterialList()
{
    UISelectItemDialog& list = *_selectItemDialog;
    list.Host()->SetActive(true); // the first activation creates its widgets
    list.ClearItems();
    list.SetButtonEvent({}, [this] { _selectItemDialog->Close(); });

    // First the materials that the player has, one row for each kind.
    std::vector<uint32_t> ownedIds;
    for (const GameItemData& item : GamePlayer::Instance().GetItems())
    {
        if (!IsSuitableMaterial(item) || std::ranges::count(ownedIds, item.Vnum)) continue;
        ownedIds.push_back(item.Vnum);
        const auto select = [this, id = item.Vnum, count = item.Count] { SelectMaterial(id, count); };
        if (const MetaData::ItemData* kind = ItemManager::Get(item.Vnum))
            list.AddItem(TR::LocalizeItem(kind->GetLocaleName(), false), fmt::to_string(item.Count),
                         kind->GetItemIcon(), /*isNotFound=*/false, select, {});
    }

    // Then those that the item mall sells.
    const auto openMall = [this] {
        PopupEvents::Instance().OnEventPopupOpen(EnumMainMenu::ItemMall, EnumSubMenu::ItemMall);
        _selectItemDialog->Close();
    };
    for (const UpgradeItem& material : GetMaterials(GetAction()))
    {
        const MetaData::ItemData* kind = ItemManager::Get(material.ItemId);
        if (kind && material.IsMallItem && !std::ranges::count(ownedIds, material.ItemId))
            list.AddItem(TR::LocalizeItem(kind->GetLocaleName(), false), {}, kind->GetItemIcon(), /*isNotFound=*/true,
                         {}, openMall);
    }
}

// The stack may have moved while the list was open, so this searches the bag for it.
void PanelUpgrade::SelectMaterial(uint32_t itemId, uint32_t count)
{
    _selectItemDialog->Close();
    const auto items = GamePlayer::Instance().GetItems();
    const auto isSelected = [=](const GameItemData& item) { return item.Vnum == itemId && item.Count == count; };
    const auto found = std::ranges::find_if(items, isSelected);
    if (found == items.end()) return;
    _materialCell = int32_t(found - items.begin());
    _request = {};
    RefreshMaterial();
}
}
