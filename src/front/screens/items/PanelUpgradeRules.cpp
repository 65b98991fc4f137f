#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/MainMenu.h"
#include "model/events/PopupEvents.h"
#include "screens/items/PanelUpgrade.h"
#include <stdexcept>

// Which materials fit, and the list of them.
namespace GameMain
{
namespace
{
bool HoldsStone(int32_t socket) { return socket > RUVEK_SOCKET_TYPE_MAX; }

std::string_view ErrorOf(EnumRefineStatus status)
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

std::string_view ErrorOf(EnumAttachRuvekStatus status)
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

void OpenMall() { PopupEvents::Instance().OnEventPopupOpen(EnumMainMenu::ItemMall, EnumSubMenu::ItemMall); }
}

int32_t PanelUpgrade::UsedBonuses() const
{
    const ItemAttributes attributes = _target.Attributes();
    return int32_t(std::ranges::count_if(std::span(attributes).first(5),
                                         [](const auto& bonus) { return bonus.Type != APPLY_NONE; }));
}

UpgradeWork PanelUpgrade::Work() const
{
    if (_type == EnumUpgradeType::Refine) return UpgradeWork::Refine;
    if (_type == EnumUpgradeType::Stone)
        return _stoneType == EnumUpgradeStoneType::Add      ? UpgradeWork::AddStone
               : _stoneType == EnumUpgradeStoneType::Remove ? UpgradeWork::RemoveStone
                                                            : UpgradeWork::ClearStone;
    if (_enchantType == EnumUpgradeEnchantType::Change) return UpgradeWork::ChangeBonuses;
    return UsedBonuses() == 4 ? UpgradeWork::AddFifthBonus : UpgradeWork::AddBonus;
}

bool PanelUpgrade::Fits(const GameItemData& item) const
{
    if (!item.Vnum || !IsMaterialFor(Work(), item.Vnum)) return false;
    return Work() != UpgradeWork::AddStone ||
           (ItemManager::Get(item.Vnum) &&
            GamePlayer::Instance().CanAttachRuvek(item.Vnum, _target.Cell) == ATTACH_RUVEK_OK);
}

// Returns why no stone fits; empty if one does. The highest status says most: a missing socket ranks above a stone for
// other items.
std::string_view PanelUpgrade::StoneObstacle() const
{
    EnumAttachRuvekStatus obstacle = ATTACH_RUVEK_CANT;
    for (const UpgradeItem& stone : MaterialsFor(UpgradeWork::AddStone))
    {
        if (!ItemManager::Get(stone.ItemId)) continue;
        const EnumAttachRuvekStatus status = GamePlayer::Instance().CanAttachRuvek(stone.ItemId, _target.Cell);
        if (status == ATTACH_RUVEK_OK) return {};
        obstacle = std::max(obstacle, status);
    }
    return ErrorOf(obstacle);
}

std::string_view PanelUpgrade::TargetObstacle() const
{
    switch (Work())
    {
    case UpgradeWork::Refine:
    {
        const MetaData::ItemData* item = ItemManager::Get(GamePlayer::Instance().GetItemIndex(_target.Cell));
        return item && item->HasNextGrade() ? "" : "UPGRADE_REFINE_MAX_ERROR";
    }
    case UpgradeWork::AddStone: return StoneObstacle();
    case UpgradeWork::RemoveStone:
        return GamePlayer::Instance().CanDetach(MaterialsFor(UpgradeWork::RemoveStone).front().ItemId, _target.Cell)
                   ? ""
                   : "UPGRADE_SOCKET_DETACH_ERROR";
    case UpgradeWork::ClearStone:
        return std::ranges::count(_target.Sockets(), int32_t(BrokenStone)) ? "" : "UPGRADE_SOCKET_NOT_BROKEN_ERROR";
    case UpgradeWork::ChangeBonuses: return UsedBonuses() ? "" : "UPGRADE_ENCHANT_EMPTY_ERROR";
    default: return UsedBonuses() < 5 ? "" : "UPGRADE_ENCHANT_MAX_ERROR";
    }
}

std::string_view PanelUpgrade::MaterialObstacle() const
{
    const auto sockets = _target.Sockets();
    const auto isWhole = [](int32_t socket) { return HoldsStone(socket) && socket != int32_t(BrokenStone); };
    switch (Work())
    {
    case UpgradeWork::Refine:
        return ErrorOf(GamePlayer::Instance().CanRefine(GamePlayer::Instance().GetItemIndex(_material), _target.Cell));
    case UpgradeWork::AddStone: return std::ranges::all_of(sockets, HoldsStone) ? "UPGRADE_SOCKET_MAX_ERROR" : "";
    case UpgradeWork::RemoveStone: return std::ranges::any_of(sockets, isWhole) ? "" : "UPGRADE_SOCKET_DETACH_ERROR";
    default: return TargetObstacle();
    }
}

// ---- the list of materials

void PanelUpgrade::OpenPicker()
{
    UISelectItemDialog& list = *_selectItemDialog;
    list.Host()->SetActive(true); // the first activation creates its widgets
    list.ClearItems();
    const auto add = [&list](uint32_t id, const std::string& count, ClickAction choose, ClickAction buy) {
        const MetaData::ItemData* item = ItemManager::Get(id);
        const bool isMissing = !choose;
        if (item)
            list.AddItem(TR::LocalizeItem(item->GetLocaleName(), false), count, item->GetItemIcon(), isMissing,
                         std::move(choose), std::move(buy));
    };
    std::vector<uint32_t> held;
    for (const GameItemData& item : GamePlayer::Instance().GetItems())
    {
        if (!Fits(item) || std::ranges::count(held, item.Vnum)) continue;
        held.push_back(item.Vnum);
        add(item.Vnum, fmt::to_string(item.Count), [this, id = item.Vnum, count = item.Count] { Choose(id, count); },
            {});
    }
    const auto buy = [this] {
        OpenMall();
        _selectItemDialog->Close();
    };
    for (const UpgradeItem& material : MaterialsFor(Work()))
        if (material.IsMallItem && !std::ranges::count(held, material.ItemId)) add(material.ItemId, {}, {}, buy);
    list.SetButtonEvent({}, [this] { _selectItemDialog->Close(); });
}

void PanelUpgrade::Choose(uint32_t item, uint32_t count)
{
    _selectItemDialog->Close();
    const auto items = GamePlayer::Instance().GetItems();
    const auto found = std::ranges::find_if(
        items, [=](const GameItemData& other) { return other.Vnum == item && other.Count == count; });
    if (found == items.end()) return;
    _material = int32_t(found - items.begin());
    _upgrade = {};
    RefreshMaterial();
}
}
