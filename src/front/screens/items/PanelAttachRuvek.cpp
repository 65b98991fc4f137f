#include "screens/items/PanelAttachRuvek.h"
#include "model/ItemManager.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
std::array<int32_t, 3> AddStone(std::array<int32_t, 3> sockets, const MetaData::ItemData& stone)
{
    const bool isGolden = stone.GetRuvekSubType() == RUVEK_GOLD;
    const auto isFreeAndFits = [isGolden](int32_t socket) {
        return socket == RUVEK_SOCKET_TYPE_GOLD || (socket == RUVEK_SOCKET_TYPE_SILVER && !isGolden);
    };
    const auto found = std::ranges::find_if(sockets, isFreeAndFits);
    if (found != sockets.end()) *found = int32_t(stone.Id);
    return sockets;
}

void PanelAttachRuvek::Created()
{
    SetClickActions(*_btnOk, *this, {[this] { Accept(); }});
    SetClickActions(*_btnCancel, *this, {[this] { Close(); }});
    SetClickActions(*_btnClose, *this, {[this] { Close(); }});
}

void PanelAttachRuvek::Show(int32_t itemRuvekPos, int32_t itemTargetPos)
{
    _stone = BagItemSnapshot::At(itemRuvekPos);
    _target = BagItemSnapshot::At(itemTargetPos);
    const MetaData::ItemData* stone = ItemManager::Get(_stone.Item.Vnum);
    if (!stone || _target.Cell < 0) return;
    Host()->SetActive(true); // the first activation creates its widgets
    _iconRuvek->SetItem(int32_t(_stone.Item.Vnum), /*itemCount=*/0, /*hasAttribute=*/false);
    const auto showTarget = [this](UISlot& icon, UITooltip& tooltip, const std::array<int32_t, 3>& sockets) {
        icon.SetItem(int32_t(_target.Item.Vnum), /*itemCount=*/0, /*hasAttribute=*/false);
        tooltip.Clear();
        tooltip.AddItemData(_target.Item.Vnum, sockets, /*attributes=*/{});
        tooltip.ShowTooltip();
        tooltip.ScrollToTop();
    };
    const std::array<int32_t, 3> sockets = ToTooltipSockets(_target.Item.Sockets);
    showTarget(*_iconBefore, *_tooltipBefore, sockets);
    showTarget(*_iconAfter, *_tooltipAfter, AddStone(sockets, *stone));
}

void PanelAttachRuvek::Accept()
{
    // Removing a stone again costs a material and may break it, so nothing is sent if one of the items has moved
    // meanwhile.
    if (_stone.IsStillThere() && _target.IsStillThere())
        GameRequests::Instance().SendItemUseToItemPacket(_stone.Cell, _target.Cell);
    Close();
}
}
