#include "MouseDriver.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "model/events/ItemEvents.h"
#include "ui/EventSystem.h"
#include "ui/Input.h"
#include "ui/logic/WindowManager.h"

using namespace GameMain;

void MouseDriver::Created()
{
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { _hasChanged = true; });
    CharacterEvents::Instance().EventOnPointChange.Add(
        *this, [this](uint32_t, EnumPointTypes, int32_t, int32_t) { _hasChanged = true; });
}

void MouseDriver::Update(float)
{
    if (std::exchange(_hasChanged, false))
    {
        _bag->RefreshItemSlot();
        _bag->RefreshStatus();
    }
    WindowManager& windows = WindowManager::Instance();
    const glm::vec2 position = Input::PointerPosition();
    Hover(position);
    windows.RunMouseMove(position);
    constexpr int RightButton = 1;
    const bool isLeftHeld = Input::TouchCount() && !Input::Touch(0).ended; // the left button is a touch
    const bool isRightHeld = Input::MouseHeld(RightButton);
    if (isLeftHeld && !_isLeftHeld) windows.RunMouseLeftButtonDown(position);
    if (!isLeftHeld && _isLeftHeld) windows.RunMouseLeftButtonUp(position);
    if (isRightHeld && !_isRightHeld) UseItemUnder(windows.GetPointWindow());
    _isLeftHeld = isLeftHeld;
    _isRightHeld = isRightHeld;
}

// Tells the logic windows where the pointer is. The engine doesn't, because it treats the mouse as a finger, which
// exists only while a button is held.
void MouseDriver::Hover(glm::vec2 position)
{
    std::vector<Ref<UILogicElement>> hovered;
    for (Ref<Object> object = EventSystem::HitTop(position); object; object = object->Parent())
        if (const Ref<UILogicElement> element = object->Get<UILogicElement>()) hovered.insert(hovered.begin(), element);
    for (const Ref<UILogicElement>& element : _hovered)
        if (element && !std::ranges::count(hovered, element)) element->PointerExit({});
    for (const Ref<UILogicElement>& element : hovered)
        element->PointerEnter({}); // also those from before: when a finger is lifted, it leaves all elements
    _hovered = std::move(hovered);
}

void MouseDriver::UseItemUnder(Ref<UILogic> window)
{
    const auto* list = dynamic_cast<const UILogicSlotList*>(window.Get());
    const Ref<UILogicSlot> slot = list ? list->GetPickedSlot() : Ref<UILogicSlot>();
    if (slot && slot->IsItem()) _bag->UseItemSlot(slot->GetSlotNumber());
}
