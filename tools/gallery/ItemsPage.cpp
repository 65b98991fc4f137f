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
        _environment->map.Name = "map_privateshop"; // the map on which the market can be searched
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
        ConnectButtons();
        co_await SampleItemsArrived();
        _windows->Open<PanelInventory>();
        if (PageArguments == "slow") MaxReplyDelay = 1;
    }

    void ConnectButtons()
    {
        const auto connect = [this](const char* name, ClickAction open) {
            SetClickActions(*_page->Find("Open")->Find(name)->Get<Button>(), *this, {std::move(open)});
        };
        connect("Bag", [this] { _windows->Open<PanelInventory>(); });
        connect("Storage", [] { OpenStorage(EnumMainMenu::SafeBox); });
        connect("Mall", [] { OpenStorage(EnumMainMenu::Mall); });
        connect("Gear", [this] { _windows->OpenPopup(EnumMainMenu::Equipment, EnumSubMenu::Default); });
        connect("Partner", [] { ItemEvents::Instance().OnViewEquip(SamplePartner, SampleEquipment()); });
        connect("Smith", [] { ItemEvents::Instance().OnEventSelectRuvekStone(); });
        connect("Refine", [this] { RefineWithBar(); });
        connect("Mouse", [this] { ToggleBagForMouse(); });
    }

    // In the game, OK refines at once. Here a progress bar runs first, and the refined item gets an effect.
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
            // The server spells it like this.
            if (command == "RefineSuceeded" && tooltip->ActiveInTree()) tooltip->Get<UITooltip>()->PlayRefineEffect();
        });
        constexpr uint32_t RefineScroll = 25040, Sword = 10;
        const GamePlayer& player = GamePlayer::Instance();
        GameRequests::Instance().SendItemUseToItemPacket(player.GetItemById(RefineScroll).first,
                                                         player.GetItemById(Sword).first);
    }

    void ToggleBagForMouse()
    {
        if (_byMouse) return Destroy(std::exchange(_byMouse, {}));
        _windows->Close<PanelInventory>();
        _byMouse = OpenScreen<UIInventoryX>(_page)->Host();
        _byMouse->Add<MouseDriver>();
    }

    // Whether the client's bag has the same items as the server's. Scripts wait for it.
    bool IsSameOnServer() const
    {
        const auto& serverItems = Connection().inventory.ContainerOf(INVENTORY)->Items; // by cell, without empty ones
        const auto clientItems = GamePlayer::Instance().GetItems();
        for (int32_t cell = 0; cell < int32_t(clientItems.size()); ++cell)
        {
            const auto found = serverItems.find(cell);
            const GameItemData expected = found == serverItems.end() ? GameItemData{} : found->second;
            const GameItemData& item = clientItems[size_t(cell)];
            if (item.Vnum != expected.Vnum) return false;
            if (item.Vnum && item.Count != expected.Count) return false;
        }
        return true;
    }

    Ref<MainWindows> _windows; // null until the player is in the game
    Ref<Object> _page;
    Ref<Object> _byMouse; // the bag for a mouse; null while it is closed
};
}

void BuildItems(Ref<Object> page) { page->Add<ItemsPage>(); }
