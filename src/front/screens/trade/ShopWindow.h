#pragma once
#include "screens/items/CharacterPreview.h"
#include "screens/items/UITooltip.h"
#include "screens/trade/MessageDialog.h"
#include "screens/trade/ShopGrid.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// Base of the shop windows. A layout uses the three common columns and adds its own elements:
//
//     <use address="UserInterface/GUI/Trade/ShopWindow.xml" name="Shop"><PopupShop/>
//         <object name="Buttons"><use address="UserInterface/GUI/Common/TextButton.xml" name="ButtonBuy" .../></object>
//     </use>
class ShopWindow : public PopupSub
{
public:
    void Created() override
    {
        _tooltip->OnClose = [this] { _tooltip->SetPanelActive(false); };
        _tooltip->SetPanelActive(false);
    }
    void Widgets(auto&& bind)
    {
        bind("ShopInventory", _shop);
        bind("Bag", _inventory);
        bind("Keeper", _keeper);
        bind(UITooltip::PathBelow("TooltipPanel"), _tooltip);
        bind("Dialogs/ErrorDialog", _errorDialog);
    }

protected:
    // Shows a tooltip in place of the trader: ShowTooltip([&](UITooltip& tooltip) { tooltip.SetShopItem(slot); });
    void ShowTooltip(auto write)
    {
        _tooltip->SetPanelActive(true);
        write(*_tooltip);
        _tooltip->ScrollToTop();
    }

    Ref<ShopGrid> _shop;
    Ref<UIInventory> _inventory;   // the player's bag
    Ref<UITooltip> _tooltip;       // HidePanel() hides it
    Ref<CharacterPreview> _keeper; // the trader
    Ref<MessageDialog> _errorDialog;
};
}
