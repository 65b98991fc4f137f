#include "TradingPlayer.h"
#include "core/CommandWords.h"
#include "data/ItemData.h"
#include "entities/IGameEntity.h"
#include "model/GameExchange.h"
#include "model/GameItem.h"
#include "model/GameMail.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "model/ItemManager.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/ShopEvents.h"
#include "model/events/StorageEvents.h"
#include "server/world/ItemUpgrades.h"
#include "server/world/World.h"
#include "session/GameRequests.h"

namespace GameMain::Testing
{
namespace
{
constexpr uint32_t StorageCells = 40, ExchangeCells = 12; // the number of cells that orders use

GameRequests& Game() { return GameRequests::Instance(); }

const GameItemData& ItemAt(int32_t cell) { return *GamePlayer::Instance().GetItemData(ItemPos(cell)); }
std::vector<int32_t> FindCells(bool isFilled, int32_t first = 0, int32_t end = ItemSlot_Count)
{
    std::vector<int32_t> cells;
    for (int32_t cell = first; cell < end; ++cell)
        if (bool(ItemAt(cell).Vnum) == isFilled) cells.push_back(cell);
    return cells;
}
template<class T> std::optional<T> Select(const std::vector<T>& all, uint32_t number) // null if there is none
{
    return all.empty() ? std::nullopt : std::optional(all[number % all.size()]);
}
std::optional<int32_t> SelectFreeCell(uint32_t number) { return Select(FindCells(false), number); }
std::vector<int32_t> FindStoredItems() // their cells in the storage
{
    const GameSafeBox& storage = GameSafeBox::Instance();
    std::vector<int32_t> cells;
    for (int32_t cell = 0; cell < storage.GetCurrentSafeBoxSize(); ++cell)
        if (const GameItemData* item = storage.GetItemData(uint8_t(cell)); item && item->Vnum) cells.push_back(cell);
    return cells;
}
}

bool IsCalculatedByClient(int32_t point)
{
    constexpr int32_t Points[] = {POINT_NONE,    POINT_EVADE_RATE,    POINT_HIT_RATE,
                                  POINT_MIN_WEP, POINT_MAX_WEP,       POINT_MIN_ATK,
                                  POINT_MAX_ATK, POINT_MIN_MAGIC_WEP, POINT_MAX_MAGIC_WEP};
    return std::ranges::count(Points, point) > 0;
}

ItemAmounts TradingPlayer::SelectedItem::Loss(uint8_t lostCount) const
{
    GameItemData lost = item;
    lost.Count = lostCount;
    ItemAmounts gains;
    Add(gains, lost, -1);
    return gains;
}

TradingPlayer::TradingPlayer(uint32_t otherPlayerVid) : _otherVid(otherPlayerVid)
{
    ShopEvents::Instance().EventShopStart.Add(*this, [this](uint32_t vid) { _shopVid = vid; });
    ShopEvents::Instance().EventShopEnd.Add(*this, [this] { _shopVid = 0; });
    ShopEvents::Instance().EventShowOfflineShop.Add(*this, [this](bool isOwner, bool hasNoShop) {
        if (_offlineShop != OfflineShop::None) GameRequests::SendCommand("/closeofflineshop"); // the previous window
        _offlineShop = hasNoShop ? OfflineShop::New : isOwner ? OfflineShop::Own : OfflineShop::Others;
    });
    StorageEvents::Instance().EventSafeBoxOpen.Add(*this, [this](uint8_t) { _isStorageOpen = true; });
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork) { // closes all windows
        _shopVid = 0;
        _offlineShop = OfflineShop::None;
        _isStorageOpen = false;
    });
    ItemEvents::Instance().EventRefineInformation.Add(*this,
                                                      [this](uint8_t type, uint8_t cell, const RefineTable& table) {
                                                          _refining = {.Type = type, .Pos = cell, .RefineTable = table};
                                                      });
}

// ---- orders

ExpectedChange TradingPlayer::Do(const std::string& order)
{
    const VuriZaz::CommandWords words(order);
    _expected = {};
    if (words[0] == "say")
    {
        GameRequests::SendCommand(order.substr(4));
        return _expected;
    }
    uint32_t first = 0, second = 0;
    words.Read(1, first);
    words.Read(2, second);
    if (const auto found = Orders.find(words[0]); found != Orders.end())
    {
        found->second(*this, first, second);
        return _expected;
    }
    const std::vector<int32_t> cells = FindCells(true);
    if (cells.empty()) return {};
    SelectedItem selected{.cell = *Select(cells, first), .nextCell = *Select(cells, first + 1), .item = {}};
    selected.item = ItemAt(selected.cell);
    selected.count = uint8_t(1 + second % selected.item.Count);
    ItemOrders.at(words[0])(*this, selected, second);
    return _expected;
}

const std::map<std::string_view, TradingPlayer::Order> TradingPlayer::Orders{
    {"click", [](TradingPlayer&, uint32_t vid, uint32_t) { Game().SendOnClickPacket(vid); }},
    {"answer-dialog",
     [](TradingPlayer&, uint32_t answer, uint32_t) { Game().SendScriptAnswerPacket(uint8_t(answer)); }},
    {"use-cell", [](TradingPlayer&, uint32_t cell, uint32_t) { Game().SendItemUsePacket(int32_t(cell)); }},
    {"unequip",
     [](TradingPlayer&, uint32_t number, uint32_t) {
         const auto cell = Select(FindCells(true, Equipment_Start, Inventory_Count), number);
         if (cell) Game().SendItemUsePacket(*cell);
     }},
    {"pick-up", [](TradingPlayer& self, uint32_t, uint32_t) { self.PickUpItem(); }},
    {"take-from-storage",
     [](TradingPlayer&, uint32_t number, uint32_t freeCell) {
         const auto storedItem = Select(FindStoredItems(), number);
         const auto cell = SelectFreeCell(freeCell);
         if (storedItem && cell) Game().SendSafeboxCheckoutPacket(*cell, *storedItem);
     }},
    {"take-mail", [](TradingPlayer& self, uint32_t, uint32_t) { self.TakeMail(); }},
    {"close-windows", [](TradingPlayer& self, uint32_t, uint32_t) { self.CloseWindows(); }},

    // Exchange with the other player
    {"start-exchange", [](TradingPlayer& self, uint32_t, uint32_t) { Game().SendExchangeStartPacket(self._otherVid); }},
    {"offer-gold", [](TradingPlayer&, uint32_t gold, uint32_t) { Game().SendExchangeGoldAddPacket(gold); }},
    {"accept-exchange", [](TradingPlayer& self, uint32_t, uint32_t) { self.AcceptExchange(); }},
    {"cancel-exchange", [](TradingPlayer&, uint32_t, uint32_t) { Game().SendExchangeEndPacket(); }},

    // Shops of NPCs
    {"buy", [](TradingPlayer& self, uint32_t number, uint32_t) { self.BuyFromNpc(number); }},
    {"confirm-refining", [](TradingPlayer& self, uint32_t, uint32_t) { self.ConfirmRefining(); }},

    // Offline shops
    {"visit-offline-shop",
     [](TradingPlayer& self, uint32_t, uint32_t) {
         constexpr uint32_t FirstShopVid = 300'000, FirstPlayerVid = 1000; // shops have the order of their owners
         Game().SendOfflineShopClick(self._otherVid - FirstPlayerVid + FirstShopVid);
     }},
    {"leave-offline-shop",
     [](TradingPlayer& self, uint32_t, uint32_t) {
         self._offlineShop = OfflineShop::None;
         GameRequests::SendCommand("/closeofflineshop");
     }},
    {"open-own-shop", [](TradingPlayer&, uint32_t, uint32_t) { GameRequests::SendCommand("/showofflineshop"); }},
    {"buy-offline", [](TradingPlayer& self, uint32_t number, uint32_t) { self.BuyFromOfflineShop(number); }},
    {"end-own-shop",
     [](TradingPlayer& self, uint32_t, uint32_t) {
         if (self._offlineShop == OfflineShop::Own) Game().SendOfflineShopClose();
     }},
    {"change-price",
     [](TradingPlayer& self, uint32_t number, uint32_t price) {
         if (const auto* offer = self.SelectOwnOffer(number))
             Game().SendOfflineShopEditItem(offer->ItemId, {1 + price});
     }},
    {"remove-offer",
     [](TradingPlayer& self, uint32_t number, uint32_t) {
         if (const auto* offer = self.SelectOwnOffer(number)) Game().SendOfflineShopRemoveItem(offer->ItemId);
     }},
    {"open-earnings", [](TradingPlayer&, uint32_t, uint32_t) { Game().SendOfflineShopSafeboxOpen(); }},
    {"take-earnings", [](TradingPlayer& self, uint32_t number, uint32_t) { self.TakeOfflineEarnings(number); }},
};

const std::map<std::string_view, TradingPlayer::ItemOrder> TradingPlayer::ItemOrders{
    {"use", [](TradingPlayer& self, const SelectedItem& selected, uint32_t) { self.UseItem(selected); }},
    {"split",
     [](TradingPlayer&, const SelectedItem& selected, uint32_t number) {
         if (const auto cell = SelectFreeCell(number)) Game().SendItemMovePacket(selected.cell, *cell, selected.count);
     }},
    {"stack", [](TradingPlayer&, const SelectedItem& selected,
                 uint32_t) { Game().SendItemMovePacket(selected.cell, selected.nextCell, selected.count); }},
    {"store",
     [](TradingPlayer&, const SelectedItem& selected, uint32_t number) {
         GameRequests::SendCommand("/safebox_password 000000"); // opens the storage
         Game().SendSafeboxCheckInPacket(INVENTORY, selected.cell, int32_t(number % StorageCells));
     }},
    {"drop",
     [](TradingPlayer& self, const SelectedItem& selected, uint32_t) {
         self.Expect(ExpectedChange::OtherPlayer, selected.Loss(selected.count));
         Game().SendItemDropPacket(INVENTORY, uint16_t(selected.cell), selected.count);
     }},
    {"give",
     [](TradingPlayer& self, const SelectedItem& selected, uint32_t) {
         self.Expect(ExpectedChange::OtherPlayer, selected.Loss(selected.count));
         Game().SendGiveItemPacket(self._otherVid, ItemPos(selected.cell), selected.count);
     }},
    {"offer-item", // in the exchange
     [](TradingPlayer&, const SelectedItem& selected, uint32_t number) {
         Game().SendExchangeItemAddPacket(ItemPos(selected.cell), uint8_t(number % ExchangeCells));
     }},
    {"sell", [](TradingPlayer& self, const SelectedItem& selected, uint32_t) { self.SellToNpc(selected); }},
    {"open-private-shop",
     [](TradingPlayer&, const SelectedItem& selected, uint32_t price) {
         Game().SendBuildPrivateShopPacket(
             "Stall", {{.Pos = ItemPos(selected.cell), .Price = 1 + price, .DisplayPos = 0},
                       {.Pos = ItemPos(selected.nextCell), .Price = 1000 - price, .DisplayPos = 1}});
     }},
    {"create-offline-shop",
     [](TradingPlayer&, const SelectedItem& selected, uint32_t price) {
         Game().SendOfflineShopCreate(
             {.Duration = 1440, .Name = "Stand"}, // a day, in minutes
             {{ItemPos(selected.cell), {1 + price}}, {ItemPos(selected.nextCell), {1000 - price}}});
     }},
    {"add-offer", // to the own offline shop
     [](TradingPlayer& self, const SelectedItem& selected, uint32_t price) {
         if (self._offlineShop == OfflineShop::Own)
             Game().SendOfflineShopAddItem({ItemPos(selected.cell), {1 + price}});
     }},
    {"upgrade", // with one of the stones, bonuses and jewels
     [](TradingPlayer& self, const SelectedItem& selected, uint32_t number) {
         std::vector<int32_t> tools = FindCells(true);
         std::erase_if(tools, [](int32_t cell) {
             const MetaData::ItemData& tool = *ItemManager::Get(ItemAt(cell).Vnum);
             return !DevServer::IsUsedOnItems(tool) || tool.IsRefineScroll() || tool.IsKey();
         });
         const auto tool = Select(tools, number);
         if (!tool || *tool == selected.cell) return;
         self.Expect(ExpectedChange::Game, SelectedItem{.item = ItemAt(*tool)}.Loss(1));
         Game().SendItemUseToItemPacket(*tool, selected.cell);
     }},
    {"refine", [](TradingPlayer& self, const SelectedItem& selected, uint32_t) { self.OpenRefineDialog(selected); }},
};

void TradingPlayer::UseItem(const SelectedItem& selected)
{
    const MetaData::ItemData& item = *ItemManager::Get(selected.item.Vnum);
    const bool isPotion = item.Type == ITEM_TYPE_USE && item.SubType == USE_POTION;
    if (!isPotion && !item.IsEquipment()) return;
    if (isPotion) Expect(ExpectedChange::Game, selected.Loss(1));
    Game().SendItemUsePacket(selected.cell);
}

void TradingPlayer::CloseWindows() // those that keep others from starting an exchange
{
    if (_shopVid) Game().SendShopEndPacket();
    if (std::exchange(_isStorageOpen, false)) GameRequests::SendCommand("/safebox_close");
    if (std::exchange(_offlineShop, OfflineShop::None) != OfflineShop::None)
        GameRequests::SendCommand("/closeofflineshop");
}

void TradingPlayer::PickUpItem()
{
    const glm::vec3 position = GamePlayer::Instance().GetMainActor()->GetPixelPosition();
    const auto item = GameItem::Instance().GetCloseItem(position, 100); // units; the server refuses items over 10 away
    if (!item) return;
    _expected.partner = ExpectedChange::OtherPlayer;
    Game().SendItemPickUpPacket(*item);
}

void TradingPlayer::TakeMail()
{
    const auto& mails = GameMail::Instance().Mails();
    const auto mail =
        std::ranges::find_if(mails, [](const Mail& mail) { return !mail.IsTaken && !mail.Rewards.empty(); });
    if (mail == mails.end()) return;
    ItemAmounts gains;
    for (const MailReward& reward : mail->Rewards)
        Add(gains, {.Vnum = reward.Vnum, .Count = reward.Count, .Sockets = reward.Sockets, .Attr = reward.Attributes});
    Expect(ExpectedChange::Game, gains); // the rewards stay in the mail if the bag is full
    GameRequests::SendCommand(fmt::format("/system_mails p {}", mail->MailId));
}

void TradingPlayer::AcceptExchange()
{
    const GameExchange& exchange = GameExchange::Instance();
    if (!exchange.IsTrading()) return;
    if (exchange.Target.Accept) // then this completes the exchange
    {
        ItemAmounts gains;
        Add(gains, Gold, int64_t(exchange.Target.Gold) - exchange.Self.Gold);
        for (const TradeItem& item : exchange.Target.Items)
            Add(gains, item.ToGameItemData());
        for (const TradeItem& item : exchange.Self.Items)
            Add(gains, item.ToGameItemData(), -1);
        Expect(ExpectedChange::OtherPlayer, gains);
    }
    Game().SendExchangeAcceptPacket();
}

// ---- shops of NPCs

void TradingPlayer::BuyFromNpc(uint32_t number)
{
    const GameShop& shop = GameShop::Instance();
    std::vector<uint16_t> cells;
    for (uint16_t cell = 0; cell < GameShop::TabSize; ++cell)
        if (shop.GetItemId(cell)) cells.push_back(cell);
    const auto cell = Select(cells, number);
    if (!_shopVid || !cell) return;
    const GameShopItemData& offer = *shop.GetItemData(*cell);
    GameItemData item{.Vnum = offer.Vnum, .Count = std::max<uint8_t>(offer.Count, 1), .Attr = offer.Attr};
    std::ranges::copy(offer.Sockets, item.Sockets.begin());
    Expect(ExpectedChange::Game, Purchase(item, offer.Price));
    Game().SendShopBuyPacket(*cell);
}

void TradingPlayer::SellToNpc(const SelectedItem& selected)
{
    if (!_shopVid) return;
    ItemAmounts gains = selected.Loss(selected.count);
    Add(gains, Gold, GamePlayer::Instance().GetItemSellPrice(ItemPos(selected.cell), selected.count));
    Expect(ExpectedChange::Game, gains);
    Game().SendShopSellPacket(selected.cell, selected.count, INVENTORY);
}

void TradingPlayer::OpenRefineDialog(const SelectedItem& selected)
{
    const std::vector<int32_t> cells = FindCells(true);
    const auto scroll =
        std::ranges::find_if(cells, [](int32_t cell) { return ItemManager::Get(ItemAt(cell).Vnum)->IsRefineScroll(); });
    if (scroll == cells.end()) return;
    _refineScroll = ItemAt(*scroll).Vnum;
    Game().SendItemUseToItemPacket(*scroll, selected.cell);
}

// The refine dialog shows the cost, and what is lost on failure.
void TradingPlayer::ConfirmRefining()
{
    using DevServer::RefineScroll;
    const auto [type, cell, table] = std::exchange(_refining, {});
    if (!table.SrcVnum) return; // no dialog is open
    ItemAmounts cost;
    Add(cost, Gold, -table.Cost);
    Add(cost, std::to_string(_refineScroll), -1);
    Add(cost, std::to_string(table.SrcVnum), -1);
    for (const RefineMaterial& material : std::span(table.Materials).first(table.MaterialCount))
        Add(cost, std::to_string(material.Vnum), -int64_t(material.Count));

    ItemAmounts success = cost, failure = cost;
    Add(success, std::to_string(table.ResultVnum), 1);
    const bool losesGrade = type == RefineScroll::LosesGrade && ItemManager::Get(table.SrcVnum)->GetRefine();
    const uint32_t lowerGrade = table.SrcVnum - 1;
    if (type != RefineScroll::Destroys) Add(failure, std::to_string(losesGrade ? lowerGrade : table.SrcVnum), 1);
    _expected = {.partner = ExpectedChange::Game, .outcomes = {success, failure}};
    Game().SendRefinePacket(cell, /*type=*/0); // the server knows the type from its offer
}

// ---- offline shops

const OfflineshopItemInfo* TradingPlayer::SelectOwnOffer(uint32_t number) const
{
    const auto& offers = GameOfflineShop::Instance().GetMyShop().Items;
    return _offlineShop == OfflineShop::Own && !offers.empty() ? &offers[number % offers.size()] : nullptr;
}

void TradingPlayer::BuyFromOfflineShop(uint32_t number)
{
    const auto offer = Select(GameOfflineShop::Instance().GetShop().Items, number);
    if (_offlineShop != OfflineShop::Others || !offer) return;
    const uint64_t price = offer->PriceInfo.Gold;
    Expect(ExpectedChange::OtherPlayer, Purchase(offer->Item.ToGameItemData(), int64_t(price)));
    Game().SendOfflineShopBuyItem(offer->OwnerId, offer->ItemId, price, offer->Item.Vnum, /*isSearch=*/false);
}

void TradingPlayer::TakeOfflineEarnings(uint32_t number)
{
    const GameShopSafebox earnings = GameOfflineShop::Instance().GetSafebox();
    if (earnings.Gold) Game().SendOfflineShopTakeMoney(earnings.Gold);
    if (const auto item = Select(earnings.Items, number)) Game().SendOfflineShopTakeItem(item->Id);
}

// ---- windows

WindowContents TradingPlayer::ReadWindows() const
{
    WindowContents contents;
    const GamePlayer& player = GamePlayer::Instance();
    for (int32_t point = 0; point < POINT_MAX_NUM; ++point)
        if (!IsCalculatedByClient(point)) SetCell(contents, "point", point, std::to_string(player.GetStatus(point)));
    for (int32_t cell = 0; cell < Inventory_Count; ++cell)
        SetCell(contents, "bag", cell, ToText(ItemAt(cell)));
    for (int32_t cell = 0; cell < DragonSoul_Inventory_Count; ++cell)
        SetCell(contents, "souls", cell, ToText(*player.GetItemData({DRAGON_SOUL_INVENTORY, cell})));
    for (uint8_t slot = 0; slot < QUICKSLOT_MAX_COUNT; ++slot)
        SetCell(contents, "quick slots", slot, ToText(player.GetGlobalQuickSlotData(slot)));

    const GameSafeBox& storage = GameSafeBox::Instance();
    for (int32_t cell = 0; _isStorageOpen && cell < storage.GetCurrentSafeBoxSize(); ++cell)
        if (const GameItemData* item = storage.GetItemData(uint8_t(cell)))
            SetCell(contents, "storage", cell, ToText(*item));

    const GameOfflineShop& offlineShops = GameOfflineShop::Instance();
    const bool isOwn = _offlineShop == OfflineShop::Own;
    const GameShopInfo& shop = isOwn ? offlineShops.GetMyShop() : offlineShops.GetShop();
    if (isOwn || _offlineShop == OfflineShop::Others)
        SetCell(contents, "offline shop", int32_t(shop.Shop.OwnerId), ToText(shop.Items));
    return contents;
}
}
