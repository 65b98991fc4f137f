#include "screens/items/PanelRefineResult.h"
#include "core/UIExtensions.h"
#include "model/ItemManager.h"
#include "model/events/MessageEvents.h"

namespace GameMain
{
void PanelRefineResult::Created()
{
    MessageEvents::Instance().EventServerCommand.Add(*this,
                                                     [this](const std::string& command) { OnServerCommand(command); });
    SetClicks(*_buttonStop, *this, {[this] { StopRefine(); }});
    _sliderRefining->Max = RefineTime;
}

void PanelRefineResult::OnEnabled()
{
    constexpr uint32_t SmithRace = 20016;
    _preview->Show({.Type = TYPE_NPC, .VID = 2147483607, .Race = SmithRace});
    if (IGameEntity* smith = _preview->Entity()) smith->PushLoopMotion(NAME_WAIT, 0.1f, 1);
    _anvil->SetActive(!_preview->Entity());
}

void PanelRefineResult::OnDisabled()
{
    _isRefining = false;
    Stop(_closing); // a dialog that is opened again stays open
    _preview->Clear();
}

void PanelRefineResult::ShowEffect(const Ref<Object>& effect)
{
    for (const Ref<Object>& one : {_effectRefining, _effectSuccess, _effectFail})
        one->SetActive(one == effect);
}

void PanelRefineResult::ShowTime()
{
    _sliderRefining->Set(_currentTime);
    _handle->SetPosition({_sliderRefining->Share(_currentTime) * _sliderRefining->Place().Size().x, 0});
}

void PanelRefineResult::StartRefine(uint32_t itemId, ClickAction onRefine, ClickAction onRefineCancel)
{
    Host()->SetActive(true); // the first activation creates its widgets
    const MetaData::ItemData* item = ItemManager::Get(itemId);
    for (const Ref<Image>& image : {_imageRefining, _imageSuccess, _imageFail})
    {
        Rectangle::Of(*image->Host()->Parent())->SetSize({64, 64 * (item ? std::max<int>(item->Size, 1) : 1)});
        SetImage(*image, item ? item->GetItemIcon() : "");
    }
    ShowEffect(_effectRefining);
    OnRefine = std::move(onRefine);
    OnRefineCancel = std::move(onRefineCancel);
    _buttonStop->Interactable = _isRefining = true;
    _handle->Host()->SetActive(true);
    _currentTime = 0;
    ShowTime();
}

void PanelRefineResult::OnUpdate(float time)
{
    if (!_isRefining) return;
    _currentTime += time;
    ShowTime();
    if (_currentTime < RefineTime) return;
    _buttonStop->Interactable = false;
    if (_currentTime < RefineTime + 1) return;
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
    const bool isDone = cmd == "RefineSuceeded"; // as the server spells it
    if (!isDone && cmd != "RefineFailed") return;
    ShowEffect(isDone ? _effectSuccess : _effectFail);
    _buttonStop->Interactable = _isRefining = false;
    _handle->Host()->SetActive(false);
    if (IsActive()) Restart(_closing, *this, CloseLater());
}

Routine PanelRefineResult::CloseLater()
{
    co_await Seconds{1.5f};
    const ClickAction close = OnClose;
    Host()->SetActive(false);
    if (close) close();
}
}
