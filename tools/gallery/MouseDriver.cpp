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
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { _isOld = true; });
    CharacterEvents::Instance().EventOnPointChange.Add(
        *this, [this](uint32_t, EnumPointTypes, int32_t, int32_t) { _isOld = true; });
}

void MouseDriver::Update(float)
{
    if (std::exchange(_isOld, false))
    {
        _bag->RefreshItemSlot();
        _bag->RefreshStatus();
    }
    WindowManager& windows = WindowManager::Instance();
    const glm::vec2 at = Input::PointerPosition();
    Hover(at);
    windows.RunMouseMove(at);
    const bool isHeld = Input::TouchCount() && !Input::Touch(0).ended, isRightHeld = Input::MouseHeld(1);
    if (isHeld && !_isHeld) windows.RunMouseLeftButtonDown(at);
    if (!isHeld && _isHeld) windows.RunMouseLeftButtonUp(at);
    if (isRightHeld && !_isRightHeld) UseItemUnder(windows.GetPointWindow());
    _isHeld = isHeld;
    _isRightHeld = isRightHeld;
}

// Screens treat the mouse as a finger, which exists only while it presses. Logic windows also need to know where it
// rests.
void MouseDriver::Hover(glm::vec2 at)
{
    std::vector<Ref<UILogicElement>> now;
    for (Ref<Object> object = EventSystem::HitTop(at); object; object = object->Parent())
        if (const Ref<UILogicElement> element = object->Get<UILogicElement>()) now.insert(now.begin(), element);
    for (const Ref<UILogicElement>& element : _hovered)
        if (element && !std::ranges::count(now, element)) element->PointerExit({});
    for (const Ref<UILogicElement>& element : now)
        element->PointerEnter({}); // again, as a finger that was lifted has just left them
    _hovered = std::move(now);
}

void MouseDriver::UseItemUnder(Ref<UILogic> window)
{
    const auto* list = dynamic_cast<const UILogicSlotList*>(window.Get());
    const Ref<UILogicSlot> slot = list ? list->GetPickedSlot() : Ref<UILogicSlot>();
    if (slot && slot->IsItem()) _bag->UseItemSlot(slot->GetSlotNumber());
}
