#pragma once
#include "core/Namespaces.h"
#include "entities/GroundItem.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
// A row of PanelLoot: an item on the ground, which a press picks up.
class LootItem final : public Component
{
public:
    void SetItem(const MetaData::ItemData& item);
    void SetOwner(std::string owner) { _owner = std::move(owner); }
    void SetVID(uint32_t vid);
    void RefreshName();
    void CopyFrom(const LootItem& other); // shows the item of another row
    void OnClickPick();

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("ButtonPick", _buttonPick);
        bind("ButtonPick/Icon", _imageIcon);
        bind("ButtonPick/Name", _textName);
    }

private:
    Ref<Button> _buttonPick;
    Ref<Image> _imageIcon;
    Ref<Label> _textName;
    const MetaData::ItemData* _item = nullptr;
    std::string _name, _owner; // without an owner, anybody may take the item
    uint32_t _vid = 0;
};

// The list of items on the ground within the player's reach. Its button shows while there are any.
class PanelLoot final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PanelLoot/PanelLoot";

    std::function<float()> GetTop; // returns the free position nearest to the upper edge of the screen, in units

    void OnAddGroundItem(const GroundItem& item);
    void OnRemoveGroundItem(uint32_t vid);
    void OnChangeOwnershipGroundItem(uint32_t vid, const std::string& owner);
    void Clear();
    void OpenPopup() { _trPopup->SetActive(true); }
    void ClosePopup() { _trPopup->SetActive(false); }
    void TogglePopup() { _trPopup->SetActive(!_trPopup->Active()); }

    void Created() override;
    void Update(float) override;
    void Widgets(auto&& bind)
    {
        bind("ButtonLootList", _buttonLootList);
        bind("ButtonLootList/Badge/Count", _textItemCount);
        bind("Popup", _trPopup);
        bind("Popup/Scroll/Content", _trContent);
    }

private:
    Ref<LootItem> FindRow(uint32_t vid) const; // null if the item isn't listed
    void SetItemCount(int32_t count);

    Ref<Button> _buttonLootList;
    Ref<Label> _textItemCount;
    Ref<Object> _trPopup, _trContent;
    Asset<Platform::Template> _goLootItem;
    int32_t _itemCount = 0;
};
}
