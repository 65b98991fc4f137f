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
// Opens one of the windows, as soon as the bag of the sample has arrived.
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

void OpenWhenReady(const Ref<Object>& page, std::function<void()> openWindows)
{
    page->Add<Panel>()->Style = "screen";
    page->Add<WorkshopPage>()->OpenWindows = std::move(openWindows);
}

int32_t CellOf(uint32_t item)
{
    const auto items = GamePlayer::Instance().GetItems();
    return int32_t(std::ranges::find(items, item, &GameItemData::Vnum) - items.begin());
}
}

void BuildRefine(Ref<Object> page)
{
    OpenWhenReady(page, [] {
        const RefineTable offer{.SrcVnum = 18,
                                .ResultVnum = 19,
                                .MaterialCount = 4,
                                .Cost = 25000,
                                .Prob = 70,
                                .Materials = {{{27803, 5}, {50602, 3}, {27001, 2}, {50300, 4}, {}}}};
        ItemEvents::Instance().OnRefineInformation(uint8_t(0), uint8_t(CellOf(19)), offer);
    });
}
void BuildRefineResult(Ref<Object> page)
{
    OpenWhenReady(page, [page] {
        const RefineTable offer{
            .SrcVnum = 18, .ResultVnum = 19, .MaterialCount = 0, .Cost = 25000, .Prob = 70, .Materials = {}};
        ItemEvents::Instance().OnRefineInformation(uint8_t(0), uint8_t(CellOf(19)), offer);
        page->Get<MainWindows>()->Get<PanelRefineInformation>().StartRefine();
        MessageEvents::Instance().ServerCommand("RefineFailed");
        page->Get<MainWindows>()->Close<UI::Dialogs::PopupDialogInfo>(); // it only repeats the result
    });
}
void BuildUpgrade(Ref<Object> page)
{
    OpenWhenReady(page, [] { UpgradeEvents::Instance().OnShowUpgrade(uint32_t(CellOf(3010))); });
}
static void OpenUpgrade(const Ref<Object>& page, EnumUpgradeType type, uint32_t material)
{
    PanelUpgrade& upgrade = page->Get<MainWindows>()->Open<PanelUpgrade>();
    upgrade.Clear();
    upgrade.SetSrcPos(type, CellOf(material), EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
    upgrade.SetDstPos(uint32_t(CellOf(3010)));
}
void BuildUpgradeStones(Ref<Object> page)
{
    OpenWhenReady(page, [page] { OpenUpgrade(page, EnumUpgradeType::Stone, 28030); });
}
void BuildUpgradeBonuses(Ref<Object> page)
{
    OpenWhenReady(page, [page] { OpenUpgrade(page, EnumUpgradeType::Enchantment, 71085); });
}
void BuildWornPage(Ref<Object> page)
{
    OpenWhenReady(page, [page] {
        page->Get<MainWindows>()->Open<PanelInventory>();
        page->FindDeep("ButtonCostume")->Get<Button>()->Click();
    });
}
void BuildStoneIntoItem(Ref<Object> page)
{
    OpenWhenReady(page, [] { UpgradeEvents::Instance().OpenRuvekAttachDialog(CellOf(28030), CellOf(3010)); });
}
void BuildStoneChoice(Ref<Object> page)
{
    OpenWhenReady(page, [] { ItemEvents::Instance().OnEventSelectRuvekStone(); });
}
