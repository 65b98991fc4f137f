#include "Workshop.h"
#include "assets/Template.h"
#include "model/events/StorageEvents.h"
#include "ui/popup/PopupMain.h"
#include "inspector/PlayedSession.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/PopupEvents.h"
#include "screens/items/PanelEquipmentView.h"
#include "screens/items/PanelInventory.h"
#include "ui/Panel.h"
#include "ui/PopupDialogs.h"
#include "ui/UIDialog.h"

using namespace GameMain;
using namespace GameMain::UI::Dialogs;

namespace
{
// The bag of somebody who plays, and what the main scene does for its windows.
class ItemsPage final : public PlayedSession
{
public:
    void Created() override
    {
        PlayedSession::Created();
        Start(*this, Play());
    }

private:
    Routine Play()
    {
        co_await EnterGame();
        _bag = OpenScreen<PanelInventory>(Host());
        AnswerScreens();
        OpenWorkshop(Host());
        co_await Until{[] { return GamePlayer::Instance().GetItemCountById(27001) > 0; }};
        _bag->Host()->SetActive(true);
        co_await NextFrame{};
        _around->work.reset();
    }

    void AnswerScreens()
    {
        _question = OpenScreen<PopupDialogInfo>(Host());
        _amount = OpenScreen<PopupDialogMoney>(Host());
        _error = OpenScreen<UIDialog>(Host());
        PopupEvents::Instance().EventShowDialog.Add(*this, [this](const std::string& message, const ClickAction& ok, const ClickAction& cancel) {
            _question->ShowDialog({}, message, "OK", ok, "CANCEL", cancel);
        });
        PopupEvents::Instance().EventErrorMessage.Add(*this, [this](const std::string& message) { _error->ShowError(message); });
        ExchangeEvents& amounts = ExchangeEvents::Instance();
        amounts.EventDialogMoneyOpen.Add(*this, [this](const std::function<void(uint64_t)>& ok, const ClickAction& cancel, uint64_t now, int64_t most) {
            _amount->Initialize(ok, cancel, now, most);
            _amount->Host()->SetActive(true);
        });
        amounts.EventDialogMoneyClose.Add(*this, [this] { _amount->Host()->SetActive(false); });
    }

    Ref<PanelInventory> _bag;
    Ref<PopupDialogInfo> _question;
    Ref<PopupDialogMoney> _amount;
    Ref<UIDialog> _error;
};

// What the partner of the sample world wears.
class WornPage final : public PlayedSession
{
public:
    void Created() override
    {
        PlayedSession::Created();
        Start(*this, Play());
    }

private:
    Routine Play()
    {
        co_await EnterGame();
        std::vector<EquipmentItemSet> worn(32);
        constexpr std::pair<size_t, uint32_t> pieces[] = {{0, 11210}, {1, 12202}, {2, 15002}, {4, 3010}, {5, 16225}, {10, 13002}, {23, 18000}};
        for (const auto& [record, item] : pieces) worn[record] = {.Vnum = item, .Count = 1, .Sockets = {record == 4, 0, 0}, .Attributes = {}};
        OpenScreen<PanelEquipmentView>(Host())->SetCharacterEquipments(SamplePartner, worn);
        _around->work.reset();
    }
};

// What each kind of item says, and a skill.
class TooltipsPage final : public PlayedSession
{
public:
    void Created() override
    {
        PlayedSession::Created();
        Start(*this, Play());
    }

private:
    static constexpr int32_t Columns = 5;
    static constexpr float Scale = 0.62f;

    Routine Play()
    {
        co_await EnterGame();
        const ItemAttributes bonuses{{{APPLY_STR, 12}, {APPLY_ATTBONUS_ANIMAL, 20}, {APPLY_CRITICAL_PCT, 10}}};
        const GameItemData items[] = {
            {.Vnum = 19, .Count = 1, .Sockets = {28430, 1, 0}, .Attr = bonuses},
            {.Vnum = 11210, .Count = 1, .Sockets = {28038, 1, 1}, .Attr = {}},
            {.Vnum = 16002, .Count = 1, .Sockets = {2, 3, 3600}, .Attr = {}},
            {.Vnum = 27001, .Count = 20, .Sockets = {}, .Attr = {}},
            {.Vnum = 50821, .Count = 1, .Sockets = {APPLY_STR, 15, 125}, .Attr = {}},
            {.Vnum = 50300, .Count = 1, .Sockets = {1, 0, 0}, .Attr = {}},
            {.Vnum = 41001, .Count = 1, .Sockets = {}, .Attr = {{{APPLY_MAX_HP, 500}}}},
            {.Vnum = 50010, .Count = 1, .Sockets = {}, .Attr = {}},
        };
        for (const GameItemData& item : items) NextTooltip()->SetCustomInventoryItem(item.Vnum, item);
        NextTooltip()->SetSkill(0, 1, 0, 5);
        _around->work.reset();
    }

    Ref<UITooltip> NextTooltip()
    {
        const Ref<Object> panel = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/TooltipPanel.xml"), Host());
        const int32_t column = _count % Columns, row = _count / Columns;
        _count++;
        Rectangle& place = Rectangle::On(*panel);
        place.Read(fmt::format("top left {} {} 360x556", -50 + column * 252, -96 + row * 354));
        place.SetScale(Scale);
        panel->SetActive(true);
        return panel->Find("TooltipScroller/Content/Tooltip")->Get<UITooltip>();
    }

    int32_t _count = 0;
};

// A menu of the tabbed window as the main scene opens it; for a storage the server is asked, and says when it is open.
class MenuPage final : public PlayedSession
{
public:
    explicit MenuPage(EnumMainMenu menu) : _menu(menu) {}
    void Created() override
    {
        PlayedSession::Created();
        StorageEvents::Instance().EventSafeBoxOpen.Add(*this, [this](uint8_t) { Open(); });
        StorageEvents::Instance().EventMallOpen.Add(*this, [this](uint8_t) { Open(); });
        Start(*this, Play());
    }

private:
    Routine Play()
    {
        co_await EnterGame();
        co_await Until{[] { return GamePlayer::Instance().GetItemCountById(27803) > 0; }};
        if (_menu == EnumMainMenu::Equipment)
        {
            UseItems(GameNetworkStream::Instance(), Visitor());
            Open();
            co_return;
        }
        GameRequests& requests = GameRequests::Instance();
        requests.SendChatPacket(_menu == EnumMainMenu::Mall ? "/mall_password 000000" : "/safebox_password 000000", CHAT_TYPE_TALKING);
        if (_menu != EnumMainMenu::SafeBox) co_return;
        constexpr int32_t stored[] = {0, 1, 2, 3, 4, 5, 18, 19, 20, 21}; // cells of things up to three high
        for (const int32_t cell : stored) requests.SendSafeboxCheckInPacket(INVENTORY, cell, cell);
    }
    void Open()
    {
        OpenScreen<PopupMain>(Host())->DisplayMenu(*GameMenus::GetMainMenu(_menu), EnumSubMenu::Default);
        Start(*this, Settle());
    }
    Routine Settle()
    {
        co_await Until{[this] { return Host()->FindDeep("TooltipPanel") != nullptr; }};
        co_await NextFrame{};
        _around->work.reset();
    }
    EnumMainMenu _menu;
};

template<class Played> void Play(const Ref<Object>& page, auto... how)
{
    page->Add<Panel>()->Style = "screen";
    page->Add<Played>(how...);
}
}

void BuildItems(Ref<Object> page) { Play<ItemsPage>(page); }
void BuildWorn(Ref<Object> page) { Play<WornPage>(page); }
void BuildTooltips(Ref<Object> page) { Play<TooltipsPage>(page); }
void BuildSafeBox(Ref<Object> page) { Play<MenuPage>(page, EnumMainMenu::SafeBox); }
void BuildMall(Ref<Object> page) { Play<MenuPage>(page, EnumMainMenu::Mall); }
void BuildEquipment(Ref<Object> page) { Play<MenuPage>(page, EnumMainMenu::Equipment); }
