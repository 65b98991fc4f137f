#include "core/TextureManager.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "model/events/SceneEvents.h"
#include "scenes/MainWindows.h"
#include "screens/crafts/PanelAtlas.h"
#include "screens/crafts/PanelAutoPotion.h"
#include "screens/crafts/PanelLoot.h"
#include "screens/crafts/PanelPetSetting.h"
#include "screens/crafts/PanelReceivedItem.h"
#include "screens/crafts/PopupCostumeTransfer.h"
#include "screens/crafts/PopupCube.h"
#include "screens/crafts/PopupRewardView.h"
#include "screens/groups/PanelParty.h"
#include "screens/hud/PanelTargetGUI.h"
#include "screens/hud/PanelToast.h"
#include "screens/quests/QuestLists.h"

namespace GameMain
{
namespace
{
void AddCubeWindows(MainWindows& main)
{
    main.Add<PopupCube>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventCubeOpen, [&main](uint32_t npcId) {
        PopupCube& cube = main.Get<PopupCube>();
        cube.SetNpcId(npcId);
        cube.Host()->SetActive(true);
    });
    main.On(&GameEventToUI::EventCubeClose, [&main] { main.Close<PopupCube>(); });
    main.On(&GameEventToUI::EventCubeResult,
            [&main](uint32_t npcId, const std::string& result) { main.Get<PopupCube>().OnCubeResult(npcId, result); });
    main.On(&GameEventToUI::EventCubeMaterialInfo, [&main](uint32_t start, uint32_t count, const std::string& result) {
        main.Get<PopupCube>().OnCubeMaterialInfo(start, count, result);
    });
    main.On(&GameEventToUI::EventCubeSuccess,
            [&main](uint32_t itemId, uint32_t count) { main.Get<PopupCube>().OnCubeSuccess(itemId, count); });
    main.On(&GameEventToUI::EventCubeFailed, [&main] { main.Get<PopupCube>().OnCubeFailed(); });
    main.On(&GameEventToUI::EventCubeInfo, [&main](uint32_t gold, uint32_t itemId, uint32_t count) {
        main.Get<PopupCube>().OnCubeInfo(gold, itemId, count);
    });
}

// Opens a new window for each event. These windows close themselves.
void AddRewardWindows(MainWindows& main)
{
    const auto getParent = [&main] {
        const Ref<Object> canvas = main.GetCanvas(MainCanvas::Canvas2);
        const Ref<Object> popupList = canvas->Find("PopupList");
        const Ref<Group> group = canvas->Get<Group>();
        // The canvas may take no touches at the moment, as while the player changes lands.
        if (group) group->Interactable = group->BlocksPointer = true;
        return popupList ? popupList : canvas;
    };
    main.On(&GameEventUIToUI::EventShowRewardView,
            [getParent](const std::string& title, const std::vector<GameItemData>& items, bool hasEffect,
                        const std::string& message) {
                const auto view = OpenScreen<PopupRewardView>(getParent());
                view->SetTitle(title);
                view->SetItems(items);
                if (hasEffect) view->SetRewardEffect();
                view->SetMessage(message);
            });
    main.On(&GameEventUIToUI::EventShowItemView,
            [getParent](const GameItemData& item) { OpenScreen<PopupItemView>(getParent())->SetItem(item); });
}

void AddPetWindows(MainWindows& main)
{
    main.Add<PanelPetSetting>(MainCanvas::Canvas);
    main.OnButton("ButtonPetSetting", [&main] { main.Toggle<PanelPetSetting>(); });
    main.ShowButton("ButtonPetSetting", false);
    main.On(&GameEventToUI::EventAddPet, [&main] {
        const PetInfo* pet = GamePlayer::Instance().FindPickPet(); // only pets that pick up items have settings
        if (!pet) return;
        const Ref<Object> button = main.GetCanvas(MainCanvas::Canvas)->FindDeep("ButtonPetSetting");
        const std::string picture = fmt::format("ui/PetSetting/{}.png", pet->Vnum);
        if (button)
            button->Find("Picture")->Get<Image>()->SetPicture(TextureManager::Instance().GetOrCreateSprite(picture));
        main.ShowButton("ButtonPetSetting", true);
    });
    main.On(&GameEventToUI::EventRemovePet, [&main] {
        main.ShowButton("ButtonPetSetting", false);
        main.Close<PanelPetSetting>();
    });
}

void AddLootWindows(MainWindows& main)
{
    PanelLoot& loot = main.AddPanel<PanelLoot>(MainCanvas::Canvas);
    ItemEvents& items = ItemEvents::Instance();
    items.EventOnAddGroundItem.Add(loot, [&loot](const Ref<GroundItem>& item) { loot.OnAddGroundItem(*item); });
    items.EventOnRemoveGroundItem.Add(loot, [&loot](uint32_t vid) { loot.OnRemoveGroundItem(vid); });
    items.EventOnChangeOwnershipGroundItem.Add(
        loot, [&loot](uint32_t vid, const std::string& owner) { loot.OnChangeOwnershipGroundItem(vid, owner); });
    loot.GetTop = [&atlas = main.Get<PanelAtlas>()] { return atlas.GetBottom(); };
    main.OnMapLoading([&loot] { loot.Clear(); });
}

// Draws the atlas over the permanent panels, but under windows. On the screen, the atlas's path panel comes below the
// target, and the names of maps below both.
void ArrangeAtlas(MainWindows& main)
{
    PanelAtlas& atlas = main.Get<PanelAtlas>();
    main.Get<PanelToast>().Host()->MoveLast(); // drawn over the card of a party member, so that messages stay readable
    atlas.Host()->MoveLast();
    atlas.GetTop = [&target = main.Get<PanelTargetGUI>()] { return target.GetBottom(); };
    main.Get<PanelToast>().GetTop = [&atlas] { return atlas.GetBottom(); };
}

// Disables the button while the map opens or closes.
Routine ToggleAtlas(Ref<PanelAtlas> atlas, Ref<Button> button)
{
    constexpr float AnimationSeconds = 0.18f;
    button->Interactable = false;
    atlas->SetCanvasEnabled(!atlas->IsCanvasEnabled());
    co_await Seconds{AnimationSeconds};
    button->Interactable = true;
}

void AddAtlasWindows(MainWindows& main)
{
    main.AddPanel<PanelAtlas>(MainCanvas::Canvas);
    main.OnButton("ButtonToggleAtlas", [&main] {
        main.Get<PanelAtlas>().Host()->MoveLast(); // above the permanent panels
        CloseChat(main);
        const Ref<Button> button = main.GetCanvas(MainCanvas::Canvas)->FindDeep("ButtonToggleAtlas")->Get<Button>();
        Start(main, ToggleAtlas(Ref<PanelAtlas>(main.Get<PanelAtlas>()), button));
    });
    SceneEvents::Instance().EventOnMapEnter.Add(main, [&main] { main.Get<PanelAtlas>().HideCanvas(); });
    main.OnWorldEntered([&main, isFirstTime = true]() mutable { // by then, the other panels exist
        if (std::exchange(isFirstTime, false)) ArrangeAtlas(main);
    });
}

void AddReceivedItemWindows(MainWindows& main)
{
    PanelReceivedItem& received = main.AddPanel<PanelReceivedItem>(MainCanvas::Canvas);
    received.Host()->MoveFirst(); // drawn under windows, so that it doesn't cover their text
    received.GetTop = [&main] { return main.IsOpen<PanelParty>() ? main.Get<PanelParty>().Bottom() : 0; };
    received.IsAreaOccupied = [&main] {
        const bool isQuestListOpen = main.IsOpen<PanelQuest>() && main.Get<PanelQuest>().IsListOpen();
        return isQuestListOpen || main.Get<PanelAtlas>().IsCanvasEnabled();
    };
}
}

void AddCraftingWindows(MainWindows& main)
{
    AddAtlasWindows(main);
    AddReceivedItemWindows(main);
    AddLootWindows(main);
    AddCubeWindows(main);
    AddRewardWindows(main);
    AddPetWindows(main);

    main.Add<PopupCostumeTransfer>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventShowCostumeTransfer, [&main] { main.Open<PopupCostumeTransfer>(); });
    main.Add<PanelAutoPotion>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventShowAutoPotionUI, [&main] { main.Open<PanelAutoPotion>(); });
    main.OnButton("PanelMenu/ButtonAutoPotion", [&main] { main.Open<PanelAutoPotion>(); });
    main.OnButton("PanelMenu/ButtonCollection",
                  [&main] { main.OpenPopup(EnumMainMenu::Collection, EnumSubMenu::Collection); });
    main.OnMapLoading([&main] {
        main.Close<PanelPetSetting, PopupCube>(); // the crafting NPC stays behind
        main.ShowButton("ButtonPetSetting", false);
    });
}
}
