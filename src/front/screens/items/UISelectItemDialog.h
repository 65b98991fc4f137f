#pragma once
#include "ui/Clicks.h"

namespace GameMain
{
// A list of materials: those that the player holds, and those that the item mall sells.
class UISelectItemDialog final : public Component
{
public:
    void ClearItems();
    // One that isn't found can't be chosen, only bought: its button leads to the item mall, where the server has one.
    void AddItem(std::string_view itemName, std::string_view itemCount, std::string_view icon, bool isNotFound, ClickAction action, ClickAction actionOnMall);
    void Close() { Host()->SetActive(false); }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Dialog/List/Items", _trItems);
        bind("Dialog/List/Items/Row", _itemTemplate);
        bind("Dialog/ButtonCancel", _btnCancel);
    }

private:
    Ref<Object> _trItems, _itemTemplate;
    Ref<Button> _btnCancel;
};
}
