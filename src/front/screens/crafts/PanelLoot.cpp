#include "screens/crafts/PanelLoot.h"
#include "assets/Template.h"
#include "core/UIExtensions.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "text/TextLayout.h"
#include "ui/Clicks.h"
#include "ui/EventSystem.h"

namespace GameMain
{
void LootItem::Created()
{
    SetClicks(*_buttonPick, *this, {[this] { OnClickPick(); }});
}

void LootItem::SetVID(uint32_t vid)
{
    _vid = vid;
    Host()->Name = fmt::to_string(vid);
}

void LootItem::SetItem(const MetaData::ItemData& item)
{
    _item = &item;
    _name = TR::LocalizeItem(item.GetLocaleName(), false);
    SetImage(*_imageIcon, item.GetItemIcon());
}

void LootItem::RefreshName()
{
    _textName->SetText(IsBlank(_owner) ? _name : fmt::format("{}<color=red>(*{})</color>", _name, Escape(_owner)));
}

void LootItem::Show(const LootItem& other)
{
    EventSystem::Current()->CancelPress(*Host()); // the press was meant for the row's former item
    SetVID(other._vid);
    SetOwner(other._owner);
    SetItem(*other._item);
    RefreshName();
}

void LootItem::OnClickPick()
{
    if (const auto main = CharacterManager::Instance().GetMainEntity())
        GamePlayer::Instance().OnDoubleClickItem(*main, _vid);
}

void PanelLoot::Created()
{
    _goLootItem =
        Assets::LoadNow<Platform::Template>("UserInterface/GUI/PanelLoot/LootItem" + std::string(TemplateExtension));
    ClosePopup();
    SetClicks(*_buttonLootList, *this, {[this] { TogglePopup(); }});
    SetItemCount(0);
}

void PanelLoot::Update(float)
{
    constexpr float BelowButton = 68;
    Rectangle& place = Rectangle::GetOrAdd(*_trPopup);
    const float from =
        GetTop ? std::max(BelowButton, GetTop() + Rectangle::GetOrAdd(*Host()).Position().y) : BelowButton;
    if (place.Position().y != -from) place.SetPosition({place.Position().x, -from});
}

void PanelLoot::SetItemCount(int32_t count)
{
    _itemCount = count;
    _textItemCount->SetText(fmt::to_string(count));
    if (!count) ClosePopup();
    Host()->SetActive(count > 0);
}

Ref<LootItem> PanelLoot::Find(uint32_t vid) const
{
    const Ref<Object> row = _trContent->Find(fmt::to_string(vid));
    return row ? row->Get<LootItem>() : Ref<LootItem>();
}

void PanelLoot::OnAddGroundItem(const GroundItem& item)
{
    if (!item.GetItemData() || Find(item.GetVID())) return;
    const Ref<Object> row = Instantiate(_goLootItem, _trContent);
    LootItem& loot = *row->Get<LootItem>();
    loot.SetVID(item.GetVID());
    loot.SetOwner(item.GetOwnerName());
    loot.SetItem(*item.GetItemData());
    loot.RefreshName();
    row->SetActive(true);
    SetItemCount(_itemCount + 1);
}

void PanelLoot::OnRemoveGroundItem(uint32_t vid)
{
    Ref<LootItem> row = Find(vid);
    if (!row) return; // the item was out of reach
    // Moves the items below up instead of the rows, because a quick second tap only counts on the row that took the
    // first.
    for (size_t next = row->Host()->Index() + 1; next < _trContent->ChildCount(); ++next)
    {
        const Ref<LootItem> below = _trContent->Child(next)->Get<LootItem>();
        row->Show(*below);
        row = below;
    }
    DestroyNow(row->Host());
    SetItemCount(_itemCount - 1);
}

void PanelLoot::Clear()
{
    while (_trContent->ChildCount())
        DestroyNow(_trContent->Child(0));
    SetItemCount(0);
}

void PanelLoot::OnChangeOwnershipGroundItem(uint32_t vid, const std::string& owner)
{
    const auto row = Find(vid);
    if (!row) return;
    row->SetOwner(owner);
    row->RefreshName();
}
}
