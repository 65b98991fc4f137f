#include "Trader.h"
#include "data/ItemData.h"
#include "model/GameExchange.h"
#include "model/GameItem.h"
#include "model/GameMail.h"
#include "model/GameOfflineShop.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/ShopEvents.h"
#include "model/events/StorageEvents.h"
#include "server/ItemUpgrades.h"
#include "server/World.h"

namespace GameMain::Testing
{
// ---- things

void Add(Things& to, const std::string& name, int64_t count)
{
    if (!(to[name] += count)) to.erase(name);
}

void Add(Things& to, const GameItemData& item, int64_t times)
{
    if (!item.Vnum) return;
    if (item.Vnum == VNUM_MONEY) return Add(to, Gold, times * item.Sockets[0]);
    std::string name = std::to_string(item.Vnum);
    if (item.HasAnySocket()) name += fmt::format("[{}]", fmt::join(item.Sockets, ","));
    for (const PlayerItemAttribute& bonus : item.Attr)
        if (bonus.Type) name += fmt::format("+{}:{}", bonus.Type, bonus.Value);
    Add(to, name, times * item.Count);
}

void Add(Things& to, const Things& more, int64_t times)
{
    for (const auto& [name, count] : more)
        Add(to, name, times * count);
}

std::string Written(const Things& things)
{
    std::string text;
    for (const auto& [name, count] : things)
        text += fmt::format("{}{} {}", text.empty() ? "" : " ", name, count);
    return text;
}

std::string Written(const GameItemData& item)
{
    Things things;
    Add(things, item);
    return Written(things);
}

std::string Written(QuickSlot slot)
{
    return slot.Type == SLOT_TYPE_NONE ? "" : fmt::format("{} {}", int(slot.Type), slot.Position);
}

Things ReadThings(const std::string& text)
{
    Things things;
    std::istringstream words(text);
    std::string name;
    for (int64_t count = 0; words >> name >> count;)
        Add(things, name, count);
    return things;
}

std::string Written(const Deal& deal)
{
    std::string text = fmt::format("{} {:d}", int(deal.with), deal.isSure);
    for (const Things& outcome : deal.outcomes)
        text += ";" + Written(outcome);
    return text;
}
Deal ReadDeal(const std::string& text)
{
    std::istringstream parts(text);
    std::string part;
    Deal deal;
    std::getline(parts, part, ';');
    deal.with = Deal::With(part[0] - '0');
    deal.isSure = part[2] == '1';
    while (std::getline(parts, part, ';'))
        deal.outcomes.push_back(ReadThings(part));
    return deal;
}

std::string Written(const View& view)
{
    std::string text;
    for (const auto& [place, what] : view)
        text += place + "=" + what + ";";
    return text;
}
View ReadView(const std::string& text)
{
    std::istringstream parts(text);
    View view;
    for (std::string part; std::getline(parts, part, ';');)
        view[part.substr(0, part.find('='))] = part.substr(part.find('=') + 1);
    return view;
}

// ---- orders

namespace
{
GameNetworkStream& Game() { return GameNetworkStream::Instance(); }
Deal Asked(bool, Deal deal = {}) { return deal; }
Deal Say(const std::string& text) { return Asked(Game().SendChatPacket(text, CHAT_TYPE_TALKING)); }
Deal With(Deal::With whom, const Things& gains) { return {whom, false, {gains}}; }

const GameItemData& At(int32_t cell) { return *GamePlayer::Instance().GetItemData(ItemPos(cell)); }
std::vector<int32_t> Cells(bool isFilled, int32_t first = 0, int32_t end = ItemSlot_Count)
{
    std::vector<int32_t> cells;
    for (int32_t cell = first; cell < end; ++cell)
        if (bool(At(cell).Vnum) == isFilled) cells.push_back(cell);
    return cells;
}
template<class T> const T* Pick(const std::vector<T>& all, uint32_t number)
{
    return all.empty() ? nullptr : &all[number % all.size()];
}

Things Bought(const GameItemData& item, int64_t price)
{
    Things gains;
    Add(gains, item);
    Add(gains, Gold, -price);
    return gains;
}
}

Things Trader::Held::Given(uint8_t count) const
{
    GameItemData given = item;
    given.Count = count;
    Things gains;
    Add(gains, given, -1);
    return gains;
}

const std::map<std::string_view, Deal (*)(Trader&, uint32_t, uint32_t)> Trader::Orders{
    {"click", [](Trader&, uint32_t vid, uint32_t) { return Asked(Game().SendOnClickPacket(vid)); }},
    {"answer",
     [](Trader&, uint32_t answer, uint32_t) { return Asked(Game().SendScriptAnswerPacket(uint8_t(answer))); }},
    {"open", [](Trader&, uint32_t cell, uint32_t) { return Asked(Game().SendItemUsePacket(int32_t(cell))); }},
    {"undress",
     [](Trader&, uint32_t a, uint32_t) {
         const auto worn = Cells(true, Equipment_Start, Inventory_Count);
         const int32_t* cell = Pick(worn, a);
         return Asked(cell && Game().SendItemUsePacket(*cell));
     }},
    {"pick",
     [](Trader&, uint32_t, uint32_t) {
         const auto lying =
             GameItem::Instance().GetCloseItem(GamePlayer::Instance().GetMainActor()->GetPixelPosition(), 100);
         return lying ? Asked(Game().SendItemPickUpPacket(*lying), {Deal::People}) : Deal();
     }},
    {"fetch",
     [](Trader&, uint32_t a, uint32_t b) {
         const auto free = Cells(false);
         const int32_t* cell = Pick(free, b);
         return Asked(cell && Game().SendSafeboxCheckoutPacket(*cell, int32_t(a % 40)));
     }},
    {"read",
     [](Trader&, uint32_t, uint32_t) {
         const auto& mails = GameMail::Instance().Mails();
         const auto mail =
             std::ranges::find_if(mails, [](const Mail& one) { return !one.IsTaken && !one.Rewards.empty(); });
         if (mail == mails.end()) return Deal();
         Deal deal{Deal::World, false, {{}}}; // the rewards stay in the mail if the bag is full
         for (const MailReward& one : mail->Rewards)
             Add(deal.outcomes[0], {one.Vnum, one.Count, 0, 0, one.Sockets, one.Attributes});
         Say(fmt::format("/system_mails p {}", mail->MailId));
         return deal;
     }},
    // Exchange with the other player
    {"meet", [](Trader& self, uint32_t, uint32_t) { return Asked(Game().SendExchangeStartPacket(self._other)); }},
    {"pay-in", [](Trader&, uint32_t a, uint32_t) { return Asked(Game().SendExchangeGoldAddPacket(a)); }},
    {"agree", [](Trader& self, uint32_t, uint32_t) { return self.Agree(); }},
    {"withdraw", [](Trader&, uint32_t, uint32_t) { return Asked(Game().SendExchangeEndPacket()); }},
    // Shops
    {"buy", [](Trader& self, uint32_t a, uint32_t) { return self.Buy(a); }},
    {"shut",
     [](Trader& self, uint32_t, uint32_t) {
         self._keeper = 0;
         return Asked(Game().SendShopEndPacket());
     }},
    // Offline shops
    {"look",
     [](Trader& self, uint32_t, uint32_t) {
         constexpr uint32_t FirstStand = 300'000, FirstPlayer = 1000; // VIDs
         return Asked(Game().SendOfflineShopClick(self._other - FirstPlayer + FirstStand));
     }},
    {"look-away",
     [](Trader& self, uint32_t, uint32_t) {
         self._stand = Stand::None;
         return Say("/closeofflineshop");
     }},
    {"own", [](Trader&, uint32_t, uint32_t) { return Say("/showofflineshop"); }},
    {"bargain", [](Trader& self, uint32_t a, uint32_t) { return self.BuyAtStand(a); }},
    {"clear", [](Trader&, uint32_t, uint32_t) { return Asked(Game().SendOfflineShopClose()); }},
    {"reprice",
     [](Trader& self, uint32_t a, uint32_t b) {
         const OfflineshopItemInfo* offer = self.OwnOffer(a);
         return Asked(offer && Game().SendOfflineShopEditItem(offer->ItemId, {1 + b}));
     }},
    {"take-back",
     [](Trader& self, uint32_t a, uint32_t) {
         const OfflineshopItemInfo* offer = self.OwnOffer(a);
         return Asked(offer && Game().SendOfflineShopRemoveItem(offer->ItemId));
     }},
    {"earnings", [](Trader&, uint32_t, uint32_t) { return Asked(Game().SendOfflineShopSafeboxOpen()); }},
    {"collect",
     [](Trader&, uint32_t a, uint32_t) {
         const GameShopSafebox kept = GameOfflineShop::Instance().GetSafebox();
         if (kept.Gold) Game().SendOfflineShopTakeMoney(kept.Gold);
         const OfflineshopSafeboxItem* item = Pick(kept.Items, a);
         return Asked(item && Game().SendOfflineShopTakeItem(item->Id));
     }},
    {"hammer", [](Trader& self, uint32_t, uint32_t) { return self.Refine(); }},
};

const std::map<std::string_view, Deal (*)(Trader&, const Trader::Held&, uint32_t)> Trader::OrdersWithItem{
    {"use",
     [](Trader&, const Held& held, uint32_t) {
         const MetaData::ItemData& kind = *ItemManager::Get(held.item.Vnum);
         const bool isPotion = kind.Type == ITEM_TYPE_USE && kind.SubType == USE_POTION;
         if (!isPotion && !kind.IsEquipment()) return Deal();
         return Asked(Game().SendItemUsePacket(held.cell), isPotion ? With(Deal::World, held.Given(1)) : Deal());
     }},
    {"split",
     [](Trader&, const Held& held, uint32_t b) {
         const auto free = Cells(false);
         const int32_t* to = Pick(free, b);
         return Asked(to && Game().SendItemMovePacket(held.cell, *to, held.some));
     }},
    {"lay-on", [](Trader&, const Held& held,
                  uint32_t) { return Asked(Game().SendItemMovePacket(held.cell, held.next, held.some)); }},
    {"store",
     [](Trader&, const Held& held, uint32_t b) {
         Say("/safebox_password 000000");
         return Asked(Game().SendSafeboxCheckInPacket(INVENTORY, held.cell, int32_t(b % 40)));
     }},
    {"drop",
     [](Trader&, const Held& held, uint32_t) {
         return Asked(Game().SendItemDropPacket(INVENTORY, uint16_t(held.cell), held.some),
                      With(Deal::People, held.Given(held.some)));
     }},
    {"give",
     [](Trader& self, const Held& held, uint32_t) {
         return Asked(Game().SendGiveItemPacket(self._other, ItemPos(held.cell), held.some),
                      With(Deal::People, held.Given(held.some)));
     }},
    {"put-up", [](Trader&, const Held& held,
                  uint32_t b) { return Asked(Game().SendExchangeItemAddPacket(ItemPos(held.cell), uint8_t(b % 12))); }},
    {"sell",
     [](Trader& self, const Held& held, uint32_t) {
         if (!self._keeper) return Deal();
         Things gains = held.Given(held.some);
         Add(gains, Gold, GamePlayer::Instance().GetItemSellPrice(ItemPos(held.cell), held.some));
         return Asked(Game().SendShopSellPacket(held.cell, held.some, INVENTORY), With(Deal::World, gains));
     }},
    {"keep",
     [](Trader&, const Held& held, uint32_t b) {
         return Asked(Game().SendBuildPrivateShopPacket(
             "Stall", {{.Pos = ItemPos(held.cell), .Price = 1 + b, .DisplayPos = 0},
                       {.Pos = ItemPos(held.next), .Price = 1000 - b, .DisplayPos = 1}}));
     }},
    {"set-up",
     [](Trader&, const Held& held, uint32_t b) {
         return Asked(Game().SendOfflineShopCreate({.Duration = 1440, .Name = "Stand"},
                                                   {{ItemPos(held.cell), {1 + b}}, {ItemPos(held.next), {1000 - b}}}));
     }},
    {"put-out",
     [](Trader& self, const Held& held, uint32_t b) {
         const bool isOwnOpen = self._stand == Stand::Own;
         return Asked(isOwnOpen && Game().SendOfflineShopAddItem({ItemPos(held.cell), {1 + b}}));
     }},
    {"improve",
     [](Trader&, const Held& held, uint32_t) {
         const MetaData::ItemData& kind = *ItemManager::Get(held.item.Vnum);
         if (!DevServer::IsForOthers(kind) || kind.IsRefineScroll() || kind.IsKey()) return Deal();
         return Asked(Game().SendItemUseToItemPacket(held.cell, held.next), With(Deal::World, held.Given(1)));
     }},
    {"refine",
     [](Trader& self, const Held& held, uint32_t) {
         const MetaData::ItemData* scroll = ItemManager::Get(At(held.next).Vnum);
         if (!scroll || !scroll->IsRefineScroll()) return Deal(); // other tools have no dialog
         self._scroll = At(held.next).Vnum;
         return Asked(Game().SendItemUseToItemPacket(held.next, held.cell));
     }},
};

Trader::Trader(uint32_t otherVid) : _other(otherVid)
{
    ShopEvents::Instance().EventShopStart.Add(*this, [this](uint32_t vid) { _keeper = vid; });
    ShopEvents::Instance().EventShopEnd.Add(*this, [this] { _keeper = 0; });
    ShopEvents::Instance().EventShowOfflineShop.Add(*this, [this](bool isOwner, bool isNone) {
        if (_stand != Stand::None) Say("/closeofflineshop"); // the previous window
        _stand = isNone ? Stand::New : isOwner ? Stand::Own : Stand::Others;
    });
    StorageEvents::Instance().EventSafeBoxOpen.Add(*this, [this](uint8_t) { _isStorageOpen = true; });
    ConnectionEvents::Instance().EventPhaseChanged.Add(
        // a new phase closes all windows.
        *this, [this](EnumPhaseNetwork) {
            _keeper = 0;
            _stand = Stand::None;
            _isStorageOpen = false;
        });
    ItemEvents::Instance().EventRefineInformation.Add(
        *this, [this](uint8_t type, uint8_t cell, const RefineTable& table) { _refining = {type, cell, table}; });
}

Deal Trader::Do(const std::string& order)
{
    const VuriZaz::CommandWords words(order);
    if (words[0] == "say") return Say(order.substr(4));
    uint32_t a = 0, b = 0;
    words.Read(1, a);
    words.Read(2, b);
    if (const auto act = Orders.find(words[0]); act != Orders.end()) return act->second(*this, a, b);
    const auto filled = Cells(true);
    if (filled.empty()) return {};
    Held held{*Pick(filled, a), *Pick(filled, a + 1), {}, 0};
    held.item = At(held.cell);
    held.some = uint8_t(1 + b % held.item.Count);
    return OrdersWithItem.at(words[0])(*this, held, b);
}

Deal Trader::Buy(uint32_t number)
{
    const GameShop& shop = GameShop::Instance();
    std::vector<uint16_t> places;
    for (uint16_t place = 0; place < GameShop::TabSize; ++place)
        if (shop.GetItemId(place)) places.push_back(place);
    const uint16_t* place = _keeper ? Pick(places, number) : nullptr;
    if (!place) return {};
    const GameShopItemData& shown = *shop.GetItemData(*place);
    GameItemData item{.Vnum = shown.Vnum, .Count = std::max<uint8_t>(shown.Count, 1), .Attr = shown.Attr};
    std::ranges::copy(shown.Sockets, item.Sockets.begin());
    return Asked(Game().SendShopBuyPacket(*place), With(Deal::World, Bought(item, shown.Price)));
}

const OfflineshopItemInfo* Trader::OwnOffer(uint32_t number) const
{
    return _stand == Stand::Own ? Pick(GameOfflineShop::Instance().GetMyShop().Items, number) : nullptr;
}

Deal Trader::BuyAtStand(uint32_t number)
{
    const OfflineshopItemInfo* offer =
        _stand == Stand::Others ? Pick(GameOfflineShop::Instance().GetShop().Items, number) : nullptr;
    if (!offer) return {};
    const auto price = int64_t(offer->PriceInfo.Gold);
    return Asked(
        Game().SendOfflineShopBuyItem(offer->OwnerId, offer->ItemId, offer->PriceInfo.Gold, offer->Item.Vnum, false),
        With(Deal::People, Bought(offer->Item.ToGameItemData(), price)));
}

Deal Trader::Agree() const
{
    const GameExchange& exchange = GameExchange::Instance();
    if (!exchange.IsTrading()) return {};
    const Deal none;
    if (!exchange.Target.Accept) return Asked(Game().SendExchangeAcceptPacket());
    Things gains;
    Add(gains, Gold, int64_t(exchange.Target.Gold) - exchange.Self.Gold);
    for (const TradeItem& item : exchange.Target.Items)
        Add(gains, item.ToGameItemData());
    for (const TradeItem& item : exchange.Self.Items)
        Add(gains, item.ToGameItemData(), -1);
    return Asked(Game().SendExchangeAcceptPacket(), With(Deal::People, gains));
}

// The refine dialog shows the cost, and what is lost on failure.
Deal Trader::Refine()
{
    using DevServer::RefineScroll;
    const auto [type, cell, table] = std::exchange(_refining, {});
    if (!table.SrcVnum) return {};
    const auto name = [](uint32_t vnum) { return std::to_string(vnum); };
    Things cost;
    Add(cost, Gold, -table.Cost);
    Add(cost, name(_scroll), -1);
    Add(cost, name(table.SrcVnum), -1);
    for (const RefineMaterial& one : std::span(table.Materials).first(table.MaterialCount))
        Add(cost, name(one.Vnum), -int64_t(one.Count));
    Deal deal{Deal::World, false, {cost, cost}};
    Add(deal.outcomes[0], name(table.ResultVnum), 1);
    const bool isWorse = type == RefineScroll::LosesGrade && ItemManager::Get(table.SrcVnum)->GetRefine();
    if (type != RefineScroll::Destroys) Add(deal.outcomes[1], name(table.SrcVnum - isWorse), 1);
    return Asked(Game().SendRefinePacket(cell, 0), deal);
}

// ---- what the client shows

bool IsReckoned(int32_t point) // the client itself calculates this point
{
    constexpr int32_t Own[] = {POINT_NONE,    POINT_EVADE_RATE, POINT_HIT_RATE,      POINT_MIN_WEP,      POINT_MAX_WEP,
                               POINT_MIN_ATK, POINT_MAX_ATK,    POINT_MIN_MAGIC_WEP, POINT_MAX_MAGIC_WEP};
    return std::ranges::count(Own, point) > 0;
}

void Show(View& view, const char* where, int32_t place, const std::string& what)
{
    if (!what.empty()) view[fmt::format("{} {}", where, place)] = what;
}

std::string Written(const std::vector<OfflineshopItemInfo>& offers)
{
    std::string text;
    for (const OfflineshopItemInfo& one : offers)
        text += Written(Bought(one.Item.ToGameItemData(), int64_t(one.PriceInfo.Gold))) + ", ";
    return text;
}

View Trader::Shown() const
{
    View view;
    const GamePlayer& player = GamePlayer::Instance();
    for (int32_t point = 0; point < POINT_MAX_NUM; ++point)
        if (!IsReckoned(point)) Show(view, "point", point, std::to_string(player.GetStatus(point)));
    for (int32_t cell = 0; cell < Inventory_Count; ++cell)
        Show(view, "bag", cell, Written(At(cell)));
    for (int32_t cell = 0; cell < DragonSoul_Inventory_Count; ++cell)
        Show(view, "souls", cell, Written(*player.GetItemData({DRAGON_SOUL_INVENTORY, cell})));
    for (uint8_t place = 0; place < QUICKSLOT_MAX_COUNT; ++place)
        Show(view, "quick", place, Written(player.GetGlobalQuickSlotData(place)));
    const GameSafeBox& storage = GameSafeBox::Instance();
    for (int32_t cell = 0; _isStorageOpen && cell < storage.GetCurrentSafeBoxSize(); ++cell)
        if (const GameItemData* item = storage.GetItemData(uint8_t(cell))) Show(view, "stored", cell, Written(*item));
    const GameOfflineShop& stands = GameOfflineShop::Instance();
    const GameShopInfo& stand = _stand == Stand::Own ? stands.GetMyShop() : stands.GetShop();
    if (_stand == Stand::Own || _stand == Stand::Others)
        Show(view, "stand", int32_t(stand.Shop.OwnerId), Written(stand.Items));
    return view;
}
}
