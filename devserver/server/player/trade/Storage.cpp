/*
 * Connects the safebox and the mall with the client. Start() turns packets and chat commands into
 * calls of Inventory::MoveItem(), which treats both storages as further windows of the inventory.
 * A storage is opened in two steps: AskForPassword() makes the client show its prompt, and the
 * answer arrives as another command that leads to OpenWindow(). The two flags for open storages
 * decide whether their containers can be reached.
 */
#include "server/player/trade/Storage.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Clock.h"
#include "runtime/Fields.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Storage::Start()
{
    On<PacketCGSafeboxCheckin>(
        [this](const PacketCGSafeboxCheckin& request) { Store(request._srcPos, request._safeboxPos); });
    // Despite its name, _srcPos is the cell of the bag that receives the item.
    On<PacketCGSafeboxCheckOut>([this](const PacketCGSafeboxCheckOut& request) {
        _player.inventory.MoveItem({SAFEBOX, request._safeboxPos}, request._srcPos, Inventory::WholeStack);
    });
    On<PacketCGSafeboxItemMove>([this](const PacketCGSafeboxItemMove& request) {
        // Only the cells come from the packet. Both windows are fixed, so this request moves items
        // within the safebox and nowhere else. Unlike the other moves here, it can split a stack.
        _player.inventory.MoveItem({SAFEBOX, request._srcPos.Cell}, {SAFEBOX, request._dstPos.Cell}, request._count);
    });
    On<PacketCGMallCheckout>([this](const PacketCGMallCheckout& request) {
        _player.inventory.MoveItem({MALL, request._safeboxPos}, request._dstPos, Inventory::WholeStack);
    });
    OnCommand("in_game_mall", [this](const CommandWords&) { SendMallLink(); });
    OnCommand("click_mall", [this](const CommandWords&) { AskForPassword(MALL); });
    OnCommand("storage", [this](const CommandWords&) { AskForPassword(SAFEBOX); }); // run by the storekeepers
    OnCommand("safebox_password", [this](const CommandWords& words) { OpenWindow(SAFEBOX, words.Last()); });
    OnCommand("mall_password", [this](const CommandWords& words) { OpenWindow(MALL, words.Last()); });
    OnCommand("safebox_close", [this](const CommandWords&) {
        _isSafeboxOpen = false;
        SendCommand("CloseSafebox");
    });
    OnCommand("mall_close", [this](const CommandWords&) {
        _isMallOpen = false;
        SendCommand("CloseMall");
    });
}

void Storage::AskForPassword(EnumWindow window)
{
    SendCommand(window == MALL ? "ShowMeMallPassword" : "ShowMeSafeboxPassword");
    if (!_account->storagePassword.empty())
        Inform("SAY_STORAGE_PASSWORD", {_account->storagePassword}); // the password is shown nowhere else
}

void Storage::OpenWindow(EnumWindow window, std::string_view password)
{
    // A wrong password leaves the flags as they were, so a storage that is already open stays
    // open.
    if (password != _account->storagePassword) return Send(PacketGCSafeboxWrongPassword{});
    bool& isOpen = window == MALL ? _isMallOpen : _isSafeboxOpen;
    isOpen = true; // must come first: ContainerOf() returns null for a closed storage
    ItemContainer& storage = *_player.inventory.ContainerOf(window);
    if (window == MALL)
        Send(PacketGCMallOpen{uint8_t(storage.CellCount())}); // in cells, but the safebox's size is in rows
    else
    {
        // Converts cells to rows: with 5 cells in a row, 45 cells are sent as 9.
        Send(PacketGCSafeboxSize{uint8_t(storage.CellCount() / Inventory_Page_Column)});
        Send(PacketGCSafeboxMoneyChange{_account->storedGold});
    }
    // The contents follow the packet that opens the window and gives its size.
    for (const auto& [cell, item] : storage.Items)
        _player.inventory.SendItem({window, cell});
}

void Storage::Store(ItemPos from, uint16_t cell)
{
    const GameItemData* item = _player.inventory.ItemAt(from);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    // Only a known item with this flag is refused here. An empty cell or an unknown kind goes on
    // to MoveItem().
    if (kind && kind->IsAntiFlag(ANTI_SAFEBOX)) return Inform("SAY_CANT_STORE");
    _player.inventory.MoveItem(from, {SAFEBOX, cell}, Inventory::WholeStack);
}

// Sends the link to the mall, which identifies the player to the web services.
void Storage::SendMallLink()
{
    // Read once, because the link and its signature have to contain the same time. A second
    // reading could already be one second later.
    const std::string time = std::to_string(Clock::UnixSeconds());
    SendCommand(fmt::format("mall http://127.0.0.1:{}/pages/Mall?pid={}&c=en&sid=1&e={}&sas={}&r={}", _world.webPort,
                            Id(), time, _world.SignLink(Id(), time), _character->info.Job));
}
}
