#include "ItemWindows.h"
#include "MouseDriver.h"
#include "assets/Template.h"
#include "inspector/PlayedSession.h"
#include "model/events/ItemEvents.h"
#include "screens/items/PanelEquipmentView.h"
#include "ui/Input.h"
#include "ui/Panel.h"

// Item windows, opened as soon as they have contents.
using namespace GameMain;

namespace
{
// The equipment of the trade partner in the sample world.
class WornPage final : public PlayedSession
{
    Routine RunPage() override
    {
        OpenScreen<PanelEquipmentView>(Host())->SetCharacterEquipments(SamplePartner, SampleEquipment());
        co_return;
    }
};

// Tooltips of each kind of item, and of a skill.
class TooltipsPage final : public PlayedSession
{
    static constexpr int32_t Columns = 5;
    static constexpr float Scale = 0.62f; // to fit two rows into a picture

    Routine RunPage() override
    {
        const ItemAttributes bonuses{{{APPLY_STR, 12}, {APPLY_ATTBONUS_ANIMAL, 20}, {APPLY_CRITICAL_PCT, 10}}};
        // Sockets have a stone's item ID, 1 (empty) or 0 (none) in weapons and armour. Jewellery has the numbers of its
        // jewels and sockets there, and the seconds left; Dews their bonus, its value and the seconds; books their
        // skill.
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
        for (const GameItemData& item : items)
            AddTooltip()->SetCustomInventoryItem(item.Vnum, item);
        AddTooltip()->SetSkill(/*slot=*/0, /*skillId=*/1, /*grade=*/0, /*level=*/5);
        co_return;
    }

    Ref<UITooltip> AddTooltip()
    {
        const Ref<Object> panel =
            Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/TooltipPanel.xml"), Host());
        const int32_t column = _count % Columns, row = _count / Columns;
        _count++;
        Rectangle& rectangle = Rectangle::GetOrAdd(*panel);
        // The offsets are negative because the panel shrinks towards its centre.
        rectangle.Read(fmt::format("top left {} {} 360x556", -50 + column * 252, -96 + row * 354));
        rectangle.SetScale(Scale);
        panel->SetActive(true);
        return panel->Find("TooltipScroller/Content/Tooltip")->Get<UITooltip>();
    }

    int32_t _count = 0;
};

// The bag for a mouse, which rests on an item.
class ByMousePage final : public PlayedSession
{
    Routine RunPage() override
    {
        const Ref<UIInventoryX> bag = OpenScreen<UIInventoryX>(Host());
        bag->Host()->Add<MouseDriver>();
        co_await SampleItemsArrived();
        co_await NextFrame{};
        // The middle of the first cell, from that of the grid.
        Input::Post(
            {.kind = InputEvent::MouseMove, .position = bag->Host()->Find("Slots")->PointToWorld({-160, 160, 0})});
    }
};

// A menu of the tabbed window. The server opens a storage when it gets the password.
class MenuPage final : public PlayedSession
{
public:
    explicit MenuPage(EnumMainMenu menu) : _menu(menu) {}

private:
    Routine RunPage() override
    {
        const Ref<MainWindows> windows = OpenItemWindows(Host());
        constexpr uint32_t Material = 27803; // arrives after the items that are used here
        co_await Until{[] { return GamePlayer::Instance().GetItemCountById(Material) > 0; }};
        if (_menu == EnumMainMenu::Equipment)
        {
            UseSampleItems(GameNetworkStream::Instance(), Connection());
            windows->OpenPopup(_menu, EnumSubMenu::Default);
        }
        else
            OpenStorage(_menu);
        constexpr int32_t storedCells[] = {0, 1, 2, 3, 4, 5, 18, 19, 20, 21}; // of items up to three cells tall
        for (const int32_t cell : storedCells)
            if (_menu == EnumMainMenu::SafeBox)
                GameRequests::Instance().SendSafeboxCheckInPacket(INVENTORY, cell, cell);
        co_await Until{[this] { return Host()->FindDeep("OtherInventory") || Host()->FindDeep("ButtonEquip"); }};
    }
    EnumMainMenu _menu;
};

template<class Session> void OpenSession(const Ref<Object>& page, auto... arguments)
{
    page->Add<Panel>()->Style = "screen";
    page->Add<Session>(arguments...);
}
}

void BuildByMouse(Ref<Object> page) { OpenSession<ByMousePage>(page); }
void BuildWorn(Ref<Object> page) { OpenSession<WornPage>(page); }
void BuildTooltips(Ref<Object> page) { OpenSession<TooltipsPage>(page); }
void BuildSafeBox(Ref<Object> page) { OpenSession<MenuPage>(page, EnumMainMenu::SafeBox); }
void BuildMall(Ref<Object> page) { OpenSession<MenuPage>(page, EnumMainMenu::Mall); }
void BuildEquipment(Ref<Object> page) { OpenSession<MenuPage>(page, EnumMainMenu::Equipment); }
