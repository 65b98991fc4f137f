#include "screens/items/PanelRefineResult.h"
#include "core/RefineCommands.h"
#include "core/UIExtensions.h"
#include "model/ItemManager.h"
#include "model/events/MessageEvents.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
void PanelRefineResult::Created()
{
    MessageEvents::Instance().EventServerCommand.Add(*this,
                                                     [this](const std::string& command) { OnServerCommand(command); });
    SetClickActions(*_buttonStop, *this, {[this] { StopRefine(); }});
    _sliderRefining->Max = RefineTime;
}

void PanelRefineResult::OnEnabled()
{
    constexpr uint32_t SmithRace = 20016;
    constexpr uint32_t UnusedVid = 2147483607; // any number that no real character has
    _preview->Show({.Type = TYPE_NPC, .VID = UnusedVid, .Race = SmithRace});
    IGameEntity* smith = _preview->Entity();
    if (smith) smith->PushLoopMotion(NAME_WAIT, 0.1f, 1);
    _anvil->SetActive(!smith); // a picture in place of the smith
}

void PanelRefineResult::OnDisabled()
{
    _isRefining = false;
    Stop(_closing); // otherwise it would close the dialog if that is opened again soon
    _preview->Clear();
}

void PanelRefineResult::ShowEffect(const Ref<Object>& effect)
{
    for (const Ref<Object>& each : {_effectRefining, _effectSuccess, _effectFail})
        each->SetActive(each == effect);
}

void PanelRefineResult::ShowProgress()
{
    _sliderRefining->Set(_currentTime);
    _handle->SetPosition({_sliderRefining->Share(_currentTime) * _sliderRefining->GetRectangle().Size().x, 0});
}

void PanelRefineResult::StartRefine(uint32_t itemId, ClickAction onRefine, ClickAction onRefineCancel)
{
    Host()->SetActive(true); // the first activation creates its widgets
    const MetaData::ItemData* kind = ItemManager::Get(itemId);
    const int height = kind ? std::max<int>(kind->Size, 1) : 1; // in cells
    for (const Ref<Image>& image : {_imageRefining, _imageSuccess, _imageFail})
    {
        Rectangle::Of(*image->Host()->Parent())->SetSize({UISlot::ITEM_WIDTH, UISlot::ITEM_HEIGHT * height});
        SetImage(*image, kind ? kind->GetItemIcon() : "");
    }
    ShowEffect(_effectRefining);
    OnRefine = std::move(onRefine);
    OnRefineCancel = std::move(onRefineCancel);
    _isRefining = true;
    _buttonStop->Interactable = true;
    _handle->Host()->SetActive(true);
    _currentTime = 0;
    ShowProgress();
}

void PanelRefineResult::OnUpdate(float time)
{
    if (!_isRefining) return;
    _currentTime += time;
    ShowProgress();
    if (_currentTime < RefineTime) return;
    _buttonStop->Interactable = false;
    constexpr float PauseWhenFull = 1; // seconds
    if (_currentTime < RefineTime + PauseWhenFull) return;
    _isRefining = false;
    if (OnRefine) OnRefine();
}

void PanelRefineResult::StopRefine()
{
    _isRefining = false;
    Clear();
    Host()->SetActive(false);
    if (OnRefineCancel) OnRefineCancel();
}

void PanelRefineResult::OnServerCommand(std::string_view cmd)
{
    const bool hasSucceeded = cmd == RefineSucceededCommand;
    if (!hasSucceeded && cmd != RefineFailedCommand) return;
    ShowEffect(hasSucceeded ? _effectSuccess : _effectFail);
    _isRefining = false;
    _buttonStop->Interactable = false;
    _handle->Host()->SetActive(false);
    if (IsActive()) Restart(_closing, *this, CloseLater());
}

Routine PanelRefineResult::CloseLater()
{
    constexpr float ResultTime = 1.5f;
    co_await Seconds{ResultTime};
    const ClickAction close = OnClose; // a copy, as the callback may replace itself
    Host()->SetActive(false);
    if (close) close();
}
}
