#include "screens/items/PanelUpgrade.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"
#include <stdexcept>

// The modes, and how target and material are shown.
namespace GameMain
{
namespace
{
std::string AffectsOf(const MetaData::ItemData& stone)
{
    std::string lines;
    for (int32_t i = 0; i < 3; ++i)
    {
        const auto affect = stone.GetAffect(i);
        const std::string line = UITooltip::GetAffectString(affect.Type, int32_t(affect.Value));
        if (!line.empty()) lines += (lines.empty() ? "" : "<br>") + line;
    }
    return lines;
}
}

void PanelUpgrade::Created()
{
    using Mode = EnumUpgradeType;
    using Stone = EnumUpgradeStoneType;
    using Bonus = EnumUpgradeEnchantType;
    const std::tuple<Mode, Stone, Bonus> modes[] = {
        {Mode::Refine, Stone::Add, Bonus::Add},      {Mode::Stone, Stone::Add, Bonus::Add},
        {Mode::Enchantment, Stone::Add, Bonus::Add}, {Mode::Stone, Stone::Add, Bonus::Add},
        {Mode::Stone, Stone::Remove, Bonus::Add},    {Mode::Stone, Stone::Clear, Bonus::Add},
        {Mode::Enchantment, Stone::Add, Bonus::Add}, {Mode::Enchantment, Stone::Add, Bonus::Change}};
    for (size_t i = 0; i < _tabs.size(); ++i)
        SetClicks(*_tabs[i], *this, {[this, mode = modes[i]] {
            SetUpgradeType(std::get<0>(mode), std::get<1>(mode), std::get<2>(mode));
        }});
    SetClicks(*_btnOk, *this, {[this] {
        if (_type == EnumUpgradeType::Refine || _upgrade.TryBegin())
            GameRequests::Instance().SendItemUseToItemPacket(_material, _target.Cell);
    }});
    SetClicks(*_btnChange, *this, {[this] { OpenPicker(); }});
    SetClicks(*_btnCancel, *this, {[this] { Close(); }});
    SetClicks(*_btnClose, *this, {[this] { Close(); }});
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
    constexpr float Lost = 1; // seconds; some servers remove an item before they add the improved one
    _btnOk->Interactable = _isPossible && _upgrade.IsFree();
    _goneFor = _target.Cell < 0 || GamePlayer::Instance().GetItemIndex(_target.Cell) ? 0 : _goneFor + seconds;
    if (_goneFor > Lost) Close();
}

void PanelUpgrade::OnEventUpdateItem(ItemPos pos)
{
    if (pos.Cell == _target.Cell)
    {
        _upgrade.Answered(EventSystem::TimeToSee);
        RefreshUpgradeItem();
    }
    if (_material >= 0 && (pos.Cell == _material || pos.Cell == _target.Cell))
        RefreshMaterial(); // another material may fit now
}

void PanelUpgrade::SetMode(EnumUpgradeType type, EnumUpgradeStoneType stoneType, EnumUpgradeEnchantType enchantType)
{
    if (type < EnumUpgradeType::Refine || type > EnumUpgradeType::Enchantment) throw std::out_of_range("type");
    _upgrade = {};
    _type = type;
    _stoneType = stoneType;
    _enchantType = enchantType;
    const auto mark = [this](size_t first, size_t count, int32_t chosen, const char* style) {
        for (size_t i = 0; i < count; ++i)
        {
            const bool isChosen = int32_t(i) == chosen;
            _tabs[first + i]->Interactable = !isChosen;
            _tabs[first + i]->Style = std::string(style) + (isChosen ? ".chosen" : "");
        }
    };
    mark(0, 3, int32_t(type), "tab.upright");
    mark(3, 3, int32_t(stoneType), "tab");
    mark(6, 2, int32_t(enchantType), "tab");
    _stoneTabs->SetActive(type == EnumUpgradeType::Stone);
    _enchantTabs->SetActive(type == EnumUpgradeType::Enchantment);
    Rectangle::On(*_choice).Read(type == EnumUpgradeType::Refine ? "fill" : "fill 0 54 0 0"); // below those tabs
}

void PanelUpgrade::SetUpgradeType(EnumUpgradeType type, EnumUpgradeStoneType stoneType,
                                  EnumUpgradeEnchantType enchantType)
{
    SetSrcPos(type, -1, stoneType, enchantType);
    if (_target.Cell >= 0) PickMaterial();
}

void PanelUpgrade::SetSrcPos(EnumUpgradeType type, int32_t srcPos, EnumUpgradeStoneType stoneType,
                             EnumUpgradeEnchantType enchantType)
{
    SetMode(type, stoneType, enchantType);
    _btnChange->Interactable = true;
    _material = srcPos;
    RefreshMaterial();
}

void PanelUpgrade::SetDstPos(uint32_t dstPos)
{
    _target.Cell = int32_t(dstPos);
    RefreshUpgradeItem();
}

void PanelUpgrade::RefreshUpgradeItem()
{
    const uint32_t item = GamePlayer::Instance().GetItemIndex(_target.Cell);
    if (!ItemManager::Get(item)) return;
    _target.Id = item;
    _imgItem->SetItem(int32_t(item), 0, false);
    _tooltip->Clear();
    _tooltip->AddRefineItemData(item, _target.Sockets(), _target.Attributes());
    _tooltip->ShowTooltip();
}

void PanelUpgrade::PickMaterial()
{
    const std::string_view obstacle = TargetObstacle();
    _btnChange->Interactable = obstacle.empty() || _type == EnumUpgradeType::Refine;
    const auto items = GamePlayer::Instance().GetItems();
    const auto found = std::ranges::find_if(items, [this](const GameItemData& item) { return Fits(item); });
    _material = obstacle.empty() && found != items.end() ? int32_t(found - items.begin()) : -1;
    RefreshMaterial();
    if (!obstacle.empty()) ShowMessage({}, obstacle);
}

void PanelUpgrade::RefreshMaterial()
{
    const uint32_t item = _material < 0 ? 0 : GamePlayer::Instance().GetItemIndex(_material);
    const MetaData::ItemData* material = item ? ItemManager::Get(item) : nullptr;
    if (material && Work() == UpgradeWork::AddFifthBonus && !IsMaterialFor(UpgradeWork::AddFifthBonus, item))
        return PickMaterial();
    _imgMaterial->SetItem(int32_t(item), 0, false);
    if (!material)
    {
        _material = -1;
        _textName->SetText(TR::LocalizeInterface("UPGRADE_SELECT_ITEM"));
        _textCount->SetText({});
        return ShowMessage({}, {});
    }
    _textName->SetText(TR::LocalizeItem(material->GetLocaleName(), false));
    _textCount->SetText(fmt::to_string(GamePlayer::Instance().GetItemCount(_material)));
    ShowMessage(_type == EnumUpgradeType::Stone && _stoneType != EnumUpgradeStoneType::Clear
                    ? AffectsOf(*material)
                    : TR::LocalizeItem(material->GetLocaleSummary(), true),
                MaterialObstacle());
}

// Shows the message, or the error if there is one. Only a material without an error can be used.
void PanelUpgrade::ShowMessage(std::string_view message, std::string_view errorKey)
{
    _textMessage->Host()->SetActive(errorKey.empty());
    _textMessage->SetText(message);
    _textError->Host()->SetActive(!errorKey.empty());
    _textError->SetText(errorKey.empty() ? std::string() : TR::LocalizeInterface(errorKey));
    _btnOk->Interactable = _isPossible = errorKey.empty() && _material >= 0;
}
}
