#include "ItemWindows.h"
#include "MouseDriver.h"
#include "assets/Template.h"
#include "inspector/PlayedSession.h"
#include "model/events/ItemEvents.h"
#include "model/events/MessageEvents.h"
#include "ui/Clicks.h"

using namespace GameMain;

namespace
{
// All windows of items, for a player on a local server: the bag, and a button for each other window.
class ItemsPage final : public PlayedSession
{
public:
    void Created() override
    {
        PlayedSession::Created();
        _environment->map.Name = "map_privateshop"; // where prices can be searched
        UseWebServices();
    }
    void Update(float time) override
    {
        if (_windows) _page->Find("Same")->SetActive(IsSameOnServer());
        PlayedSession::Update(time);
    }

private:
    Routine RunPage() override
    {
        _page = Instantiate(Assets::LoadNow<Template>("gallery/items.xml"), Host());
        _windows = OpenItemWindows(Host());
        WireButtons();
        co_await SampleItemsArrived();
        _windows->Open<PanelInventory>();
        if (PageArguments == "slow") MaxReplyDelay = 1;
    }

    void WireButtons()
    {
        const auto wire = [this](const char* name, ClickAction open) {
            SetClickActions(*_page->Find("Open")->Find(name)->Get<Button>(), *this, {std::move(open)});
        };
        wire("Bag", [this] { _windows->Open<PanelInventory>(); });
        wire("Storage", [] { OpenStorage(EnumMainMenu::SafeBox); });
        wire("Mall", [] { OpenStorage(EnumMainMenu::Mall); });
        wire("Gear", [this] { _windows->OpenPopup(EnumMainMenu::Equipment, EnumSubMenu::Default); });
        wire("Partner", [] { ItemEvents::Instance().OnViewEquip(SamplePartner, SampleEquipment()); });
        wire("Smith", [] { ItemEvents::Instance().OnEventSelectRuvekStone(); });
        wire("Refine", [this] { RefineWithBar(); });
        wire("Mouse", [this] { OpenForMouse(); });
    }

    // In the game, OK refines at once. Here a progress bar runs first, and the improved item sparkles.
    void RefineWithBar()
    {
        ItemEvents::Instance().EventRefineInformation.Remove(*this);
        ItemEvents::Instance().EventRefineInformation.Add(*this, [this](uint8_t, uint8_t, const RefineTable&) {
            ItemEvents::Instance().EventRefineInformation.Remove(*this);
            _windows->Get<PanelRefineInformation>().StartRefine();
        });
        MessageEvents::Instance().EventServerCommand.Remove(*this);
        MessageEvents::Instance().EventServerCommand.Add(*this, [this](const std::string& command) {
            const Ref<Object> tooltip =
                _windows->Get<PanelRefineInformation>().Host()->Find(UITooltip::PathBelow("Window/Tooltip"));
            if (command == "RefineSuceeded" && tooltip->ActiveInTree()) tooltip->Get<UITooltip>()->PlayRefineEffect();
        });
        const GamePlayer& player = GamePlayer::Instance();
        GameRequests::Instance().SendItemUseToItemPacket(player.GetItemById(25040).first, player.GetItemById(10).first);
    }

    void OpenForMouse()
    {
        if (_byMouse) return Destroy(std::exchange(_byMouse, {}));
        _windows->Close<PanelInventory>();
        _byMouse = OpenScreen<UIInventoryX>(_page)->Host();
        _byMouse->Add<MouseDriver>();
    }

    bool IsSameOnServer() const
    {
        const auto& items = Connection().inventory.ContainerOf(INVENTORY)->Items;
        const auto shown = GamePlayer::Instance().GetItems();
        for (int32_t cell = 0; cell < int32_t(shown.size()); ++cell)
        {
            const auto held = items.find(cell);
            const GameItemData& item = shown[size_t(cell)];
            if (held == items.end() ? item.Vnum != 0
                                    : held->second.Vnum != item.Vnum || held->second.Count != item.Count)
                return false;
        }
        return true;
    }

    Ref<MainWindows> _windows;
    Ref<Object> _page, _byMouse;
};
}

void BuildItems(Ref<Object> page) { page->Add<ItemsPage>(); }
