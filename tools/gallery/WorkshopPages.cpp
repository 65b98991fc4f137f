#include "Workshop.h"
#include "assets/Template.h"
#include "inspector/PlayedSession.h"
#include "model/events/ItemEvents.h"
#include "model/events/UpgradeEvents.h"
#include "screens/items/PanelAttachRuvek.h"
#include "screens/items/PanelRefineInformation.h"
#include "screens/items/PanelUpgrade.h"
#include "screens/items/PopupSelectRuvekStone.h"
#include "ui/Panel.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

void OpenWorkshop(Ref<Object> parent)
{
    static API::RemoteConfig config;
    API::RemoteConfig::Create(config).Global.IsMallEnabled = true;
    ItemEvents& items = ItemEvents::Instance();
    UpgradeEvents& upgrades = UpgradeEvents::Instance();
    const auto upgrade = OpenScreen<PanelUpgrade>(parent);
    upgrades.EventShowUpgrade.Add(*upgrade, [upgrade](uint32_t cell) {
        upgrade->Host()->SetActive(true); // the first time its widgets wake
        upgrade->Clear();
        upgrade->SetUpgradeType(EnumUpgradeType::Refine, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
        upgrade->SetDstPos(cell);
    });
    const auto refine = OpenScreen<PanelRefineInformation>(parent);
    items.EventRefineInformation.Add(*refine,
                                     [refine](uint8_t type, uint8_t pos, const RefineTable& table) { refine->SetRefineInformation(type, pos, table); });
    const auto stone = OpenScreen<PanelAttachRuvek>(parent);
    upgrades.EventOpenRuvekAttachDialog.Add(*stone, [stone](int32_t source, int32_t target) { stone->Show(source, target); });
    const auto stones = OpenScreen<PopupSelectRuvekStone>(parent);
    items.EventSelectRuvekStone.Add(*stones, [stones] { stones->Host()->SetActive(true); });
}

namespace
{
// One of the windows, as soon as the sample's bag is there.
class WorkshopPage final : public PlayedSession
{
public:
    std::function<void()> Ask;
    void Begin() { Start(*this, Play()); }

private:
    Routine Play()
    {
        co_await EnterGame();
        OpenWorkshop(Host());
        co_await Until{[] { return GamePlayer::Instance().GetItemCountById(22000) > 0; }}; // the last one
        Ask();
        co_await NextFrame{};
        _around->work.reset();
    }
};

void Play(const Ref<Object>& page, std::function<void()> ask)
{
    page->Add<Panel>()->Style = "screen";
    const auto session = page->Add<WorkshopPage>();
    session->Ask = std::move(ask);
    session->Begin();
}

int32_t CellOf(uint32_t item)
{
    const auto items = GamePlayer::Instance().GetItems();
    return int32_t(std::ranges::find(items, item, &GameItemData::Vnum) - items.begin());
}
}

void BuildRefine(Ref<Object> page)
{
    Play(page, [] {
        const RefineTable offer{.SrcVnum = 18,
                                .ResultVnum = 19,
                                .MaterialCount = 4,
                                .Cost = 25000,
                                .Prob = 70,
                                .Materials = {{{27803, 5}, {50602, 3}, {27001, 2}, {50300, 4}, {}}}};
        ItemEvents::Instance().OnRefineInformation(uint8_t(0), uint8_t(CellOf(19)), offer);
    });
}
void BuildUpgrade(Ref<Object> page)
{
    Play(page, [] { UpgradeEvents::Instance().OnShowUpgrade(uint32_t(CellOf(3010))); });
}
void BuildStoneIntoItem(Ref<Object> page)
{
    Play(page, [] { UpgradeEvents::Instance().OpenRuvekAttachDialog(CellOf(28030), CellOf(3010)); });
}
void BuildStoneChoice(Ref<Object> page)
{
    Play(page, [] { ItemEvents::Instance().OnEventSelectRuvekStone(); });
}
