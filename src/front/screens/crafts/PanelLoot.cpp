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
    SetClickActions(*_buttonPick, *this, {[this] { OnClickPick(); }});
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

void LootItem::CopyFrom(const LootItem& other)
{
    EventSystem::Current()->CancelPress(*Host()); // the player meant the item that the row has shown until now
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
    SetClickActions(*_buttonLootList, *this, {[this] { TogglePopup(); }});
    SetItemCount(0);
}

void PanelLoot::Update(float)
{
    constexpr float ButtonBottom = 68; // units below the upper edge of this panel
    float top = ButtonBottom;
    if (GetTop) top = std::max(top, GetTop() + Rectangle::GetOrAdd(*Host()).Position().y);
    Rectangle& list = Rectangle::GetOrAdd(*_trPopup);
    if (list.Position().y != -top) list.SetPosition({list.Position().x, -top});
}

void PanelLoot::SetItemCount(int32_t count)
{
    _itemCount = count;
    _textItemCount->SetText(fmt::to_string(count));
    if (!count) ClosePopup();
    Host()->SetActive(count > 0);
}

Ref<LootItem> PanelLoot::FindRow(uint32_t vid) const
{
    const Ref<Object> row = _trContent->Find(fmt::to_string(vid));
    return row ? row->Get<LootItem>() : Ref<LootItem>();
}

void PanelLoot::OnAddGroundItem(const GroundItem& item)
{
    if (!item.GetItemData() || FindRow(item.GetVID())) return;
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
    Ref<LootItem> row = FindRow(vid);
    if (!row) return; // the item was too far away to be listed
    // Removes the last row, after the items below have moved up by one row each. If the rows themselves moved up, a
    // second quick tap would pick up the next item.
    for (size_t i = row->Host()->Index() + 1; i < _trContent->ChildCount(); ++i)
    {
        const Ref<LootItem> next = _trContent->Child(i)->Get<LootItem>();
        row->CopyFrom(*next);
        row = next;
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
    const auto row = FindRow(vid);
    if (!row) return;
    row->SetOwner(owner);
    row->RefreshName();
}
}
