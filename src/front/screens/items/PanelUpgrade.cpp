#include "screens/items/PanelUpgrade.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "screens/items/BagItemSnapshot.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"
#include <stdexcept>

// The modes, and how target and material are shown.
namespace GameMain
{
namespace
{
std::string DescribeBonuses(const MetaData::ItemData& stone)
{
    std::string lines;
    for (int32_t i = 0; i < ITEM_APPLY_MAX_NUM; ++i)
    {
        const MetaData::ItemApply bonus = stone.GetAffect(i);
        const std::string line = UITooltip::GetAffectString(bonus.Type, int32_t(bonus.Value));
        if (!line.empty()) lines += (lines.empty() ? "" : "<br>") + line;
    }
    return lines;
}

void HighlightTab(std::span<const Ref<Button>> tabs, size_t selected, const std::string& style)
{
    for (size_t i = 0; i < tabs.size(); ++i)
    {
        const bool isSelected = i == selected;
        tabs[i]->Interactable = !isSelected;
        tabs[i]->Style = style + (isSelected ? ".chosen" : "");
    }
}
}

void PanelUpgrade::Created()
{
    using Mode = EnumUpgradeType;
    using Stone = EnumUpgradeStoneType;
    using Enchant = EnumUpgradeEnchantType;
    const auto connect = [this](const Ref<Button>& tab, Mode mode, Stone stone, Enchant enchant) {
        SetClickActions(*tab, *this, {[this, mode, stone, enchant] { SetUpgradeType(mode, stone, enchant); }});
    };
    for (size_t i = 0; i < _modeTabs.size(); ++i)
        connect(_modeTabs[i], Mode(i), Stone::Add, Enchant::Add);
    for (size_t i = 0; i < _stoneTabs.size(); ++i)
        connect(_stoneTabs[i], Mode::Stone, Stone(i), Enchant::Add);
    for (size_t i = 0; i < _enchantTabs.size(); ++i)
        connect(_enchantTabs[i], Mode::Enchantment, Stone::Add, Enchant(i));

    SetClickActions(*_btnOk, *this, {[this] {
        // Refining needs no guard: the server only replies with an offer.
        if (_type == Mode::Refine || _request.TryBegin())
            GameRequests::Instance().SendItemUseToItemPacket(_materialCell, _targetCell);
    }});
    SetClickActions(*_btnChange, *this, {[this] { OpenMaterialList(); }});
    SetClickActions(*_btnCancel, *this, {[this] { Close(); }});
    SetClickActions(*_btnClose, *this, {[this] { Close(); }});
}

void PanelUpgrade::Activated()
{
    ItemEvents::Instance().EventUpdateItem.Add(*this, [this](ItemPos pos) { OnEventUpdateItem(pos); });
    ItemEvents::Instance().EventReceiveItem.Add(*this, [this](ItemPos pos) { OnEventUpdateItem(pos); });
}

void PanelUpgrade::Deactivated()
{
    ItemEvents::Instance().EventUpdateItem.Remove(*this);
    ItemEvents::Instance().EventReceiveItem.Remove(*this);
    _selectItemDialog->Close();
}

void PanelUpgrade::Update(float seconds)
{
    _btnOk->Interactable = _canUpgrade && _request.IsFree();

    // Some servers remove an item before they add the improved one, so the panel waits before it closes.
    constexpr float MaxSecondsWithoutTarget = 1;
    const bool hasLostTarget = _targetCell >= 0 && !GamePlayer::Instance().GetItemIndex(_targetCell);
    _secondsWithoutTarget = hasLostTarget ? _secondsWithoutTarget + seconds : 0;
    if (_secondsWithoutTarget > MaxSecondsWithoutTarget) Close();
}

void PanelUpgrade::OnEventUpdateItem(ItemPos pos)
{
    if (pos.Cell == _targetCell)
    {
        _request.End(EventSystem::ExpectedContentDelay);
        RefreshUpgradeItem();
    }
    if (_materialCell >= 0 && (pos.Cell == _materialCell || pos.Cell == _targetCell))
        RefreshMaterial(); // the changed target may need another material
}

void PanelUpgrade::SetMode(EnumUpgradeType type, EnumUpgradeStoneType stoneType, EnumUpgradeEnchantType enchantType)
{
    if (type < EnumUpgradeType::Refine || type > EnumUpgradeType::Enchantment) throw std::out_of_range("type");
    _request = {}; // the guard only stops a second tap on the same choice
    _type = type;
    _stoneType = stoneType;
    _enchantType = enchantType;
    HighlightTab(_modeTabs, size_t(type), "tab.upright");
    HighlightTab(_stoneTabs, size_t(stoneType), "tab");
    HighlightTab(_enchantTabs, size_t(enchantType), "tab");
    _stoneTabArea->SetActive(type == EnumUpgradeType::Stone);
    _enchantTabArea->SetActive(type == EnumUpgradeType::Enchantment);
    const char* belowTabs = "fill 0 54 0 0";
    Rectangle::GetOrAdd(*_materialArea).Read(type == EnumUpgradeType::Refine ? "fill" : belowTabs);
}

void PanelUpgrade::SetUpgradeType(EnumUpgradeType type, EnumUpgradeStoneType stoneType,
                                  EnumUpgradeEnchantType enchantType)
{
    SetSrcPos(type, -1, stoneType, enchantType);
    if (_targetCell >= 0) SelectFirstMaterial();
}

void PanelUpgrade::SetSrcPos(EnumUpgradeType type, int32_t srcPos, EnumUpgradeStoneType stoneType,
                             EnumUpgradeEnchantType enchantType)
{
    SetMode(type, stoneType, enchantType);
    _btnChange->Interactable = true;
    _materialCell = srcPos;
    RefreshMaterial();
}

void PanelUpgrade::SetDstPos(uint32_t dstPos)
{
    _targetCell = int32_t(dstPos);
    RefreshUpgradeItem();
}

GameItemData PanelUpgrade::GetTarget() const { return BagItemSnapshot::At(_targetCell).Item; }

void PanelUpgrade::RefreshUpgradeItem()
{
    const GameItemData target = GetTarget();
    if (!ItemManager::Get(target.Vnum)) return;
    _imgItem->SetItem(int32_t(target.Vnum), 0, false);
    _tooltip->Clear();
    _tooltip->AddRefineItemData(target.Vnum, ToTooltipSockets(target.Sockets), target.Attr);
    _tooltip->ShowTooltip();
}

void PanelUpgrade::SelectFirstMaterial()
{
    const std::string_view error = GetTargetError();
    _btnChange->Interactable = error.empty() || _type == EnumUpgradeType::Refine; // the list of scrolls always opens
    const auto items = GamePlayer::Instance().GetItems();
    const auto found = std::ranges::find_if(items, [this](const GameItemData& i) { return IsSuitableMaterial(i); });
    _materialCell = error.empty() && found != items.end() ? int32_t(found - items.begin()) : -1;
    RefreshMaterial();
    if (!error.empty()) ShowMessage({}, error);
}

void PanelUpgrade::RefreshMaterial()
{
    const uint32_t itemId = _materialCell < 0 ? 0 : GamePlayer::Instance().GetItemIndex(_materialCell);
    const MetaData::ItemData* material = itemId ? ItemManager::Get(itemId) : nullptr;
    // After the fourth bonus, the material that has added it can't add another one.
    if (material && GetAction() == UpgradeAction::AddFifthBonus && !IsMaterialFor(GetAction(), itemId))
        return SelectFirstMaterial();

    _imgMaterial->SetItem(int32_t(itemId), 0, false);
    if (!material)
    {
        _materialCell = -1;
        _textName->SetText(TR::LocalizeInterface("UPGRADE_SELECT_ITEM"));
        _textCount->SetText({});
        return ShowMessage({}, {});
    }
    _textName->SetText(TR::LocalizeItem(material->GetLocaleName(), false));
    _textCount->SetText(fmt::to_string(GamePlayer::Instance().GetItemCount(_materialCell)));
    const bool isStoneMode = _type == EnumUpgradeType::Stone && _stoneType != EnumUpgradeStoneType::Clear;
    const std::string message =
        isStoneMode ? DescribeBonuses(*material) : TR::LocalizeItem(material->GetLocaleSummary(), true);
    ShowMessage(message, GetMaterialError());
}

// Shows the message, or the error if there is one. Only a material without an error can be used.
void PanelUpgrade::ShowMessage(std::string_view message, std::string_view errorKey)
{
    _textMessage->Host()->SetActive(errorKey.empty());
    _textMessage->SetText(message);
    _textError->Host()->SetActive(!errorKey.empty());
    _textError->SetText(errorKey.empty() ? std::string() : TR::LocalizeInterface(errorKey));
    _canUpgrade = errorKey.empty() && _materialCell >= 0;
    _btnOk->Interactable = _canUpgrade;
}
}
