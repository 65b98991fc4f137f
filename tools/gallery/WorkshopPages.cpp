#include "ItemWindows.h"
#include "inspector/PlayedSession.h"
#include "model/events/ItemEvents.h"
#include "model/events/MessageEvents.h"
#include "model/events/UpgradeEvents.h"
#include "screens/items/PanelUpgrade.h"
#include "ui/Button.h"
#include "ui/Panel.h"
#include "ui/PopupDialogs.h"

using namespace GameMain;

namespace
{
// Opens a window for refining and upgrading as soon as the sample items have arrived.
class WorkshopPage final : public PlayedSession
{
public:
    std::function<void()> OpenWindows;

private:
    Routine RunPage() override
    {
        OpenItemWindows(Host());
        co_await SampleItemsArrived();
        OpenWindows();
    }
};

void OpenSession(const Ref<Object>& page, std::function<void()> openWindows)
{
    page->Add<Panel>()->Style = "screen";
    page->Add<WorkshopPage>()->OpenWindows = std::move(openWindows);
}

constexpr uint32_t Sword = 19, OtherSword = 3010, Stone = 28030, BonusMaterial = 71085; // item IDs

int32_t CellOf(uint32_t itemId)
{
    const auto items = GamePlayer::Instance().GetItems();
    return int32_t(std::ranges::find(items, itemId, &GameItemData::Vnum) - items.begin());
}
}

void BuildRefine(Ref<Object> page)
{
    OpenSession(page, [] {
        // The sword in the bag stands for one of the grade before, which the sample items lack.
        const RefineTable offer{.SrcVnum = Sword - 1,
                                .ResultVnum = Sword,
                                .MaterialCount = 4,
                                .Cost = 25000,
                                .Prob = 70,
                                .Materials = {{{27803, 5}, {50602, 3}, {27001, 2}, {50300, 4}, {}}}};
        // Type 0 warns that a failure destroys the item.
        ItemEvents::Instance().OnRefineInformation(uint8_t(0), uint8_t(CellOf(Sword)), offer);
    });
}
void BuildRefineResult(Ref<Object> page)
{
    OpenSession(page, [page] {
        const RefineTable offer{
            .SrcVnum = Sword - 1, .ResultVnum = Sword, .MaterialCount = 0, .Cost = 25000, .Prob = 70, .Materials = {}};
        ItemEvents::Instance().OnRefineInformation(uint8_t(0), uint8_t(CellOf(Sword)), offer);
        page->Get<MainWindows>()->Get<PanelRefineInformation>().StartRefine();
        MessageEvents::Instance().ServerCommand("RefineFailed");
        page->Get<MainWindows>()->Close<UI::Dialogs::PopupDialogInfo>(); // it only repeats the result
    });
}
void BuildUpgrade(Ref<Object> page)
{
    OpenSession(page, [] { UpgradeEvents::Instance().OnShowUpgrade(uint32_t(CellOf(OtherSword))); });
}
static void OpenUpgrade(const Ref<Object>& page, EnumUpgradeType type, uint32_t material)
{
    PanelUpgrade& upgrade = page->Get<MainWindows>()->Open<PanelUpgrade>();
    upgrade.Clear();
    // Sets the material before the sword: without a target, there is no error that the page would show.
    upgrade.SetSrcPos(type, CellOf(material), EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
    upgrade.SetDstPos(uint32_t(CellOf(OtherSword)));
}
void BuildUpgradeStones(Ref<Object> page)
{
    OpenSession(page, [page] { OpenUpgrade(page, EnumUpgradeType::Stone, Stone); });
}
void BuildUpgradeBonuses(Ref<Object> page)
{
    OpenSession(page, [page] { OpenUpgrade(page, EnumUpgradeType::Enchantment, BonusMaterial); });
}
// The player's own costumes. BuildWorn() shows the equipment of another player.
void BuildWornCostumes(Ref<Object> page)
{
    OpenSession(page, [page] {
        page->Get<MainWindows>()->Open<PanelInventory>();
        page->FindDeep("ButtonCostume")->Get<Button>()->Click();
    });
}
void BuildStoneIntoItem(Ref<Object> page)
{
    OpenSession(page, [] { UpgradeEvents::Instance().OpenRuvekAttachDialog(CellOf(Stone), CellOf(OtherSword)); });
}
void BuildStoneChoice(Ref<Object> page)
{
    OpenSession(page, [] { ItemEvents::Instance().OnEventSelectRuvekStone(); });
}
