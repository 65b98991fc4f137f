#include "scenes/PanelLoading.h"
#include "app/ReferralQrCode.h"
#include "core/AssetManager.h"
#include "locale/TR.h"
#include "machine/Random.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventUIToUI.h"
#include "model/events/SceneEvents.h"
#include "ui/popup/UIData.h"

namespace GameMain
{
void PanelLoading::Created()
{
    SceneEvents::Instance().EventSceneLoadComplete.Add(*this, [this](bool) { _bar->Complete(); });
}

void PanelLoading::Activated()
{
    constexpr int Pictures = 10;
    _textLoading->SetText(TR::LocalizeInterface("Loading"));
    const std::string picture = fmt::format("ui/Loading/bg{}.jpeg", Random::Int(1, Pictures + 1));
    _imageLoading->SetPicture(Assets::LoadNow<Picture>(picture, &AssetManager::RegisterHandle));
    if (const auto code = Host()->FindInChildren<ReferralQrCode>()) Guard("PanelLoading", [&] { code->GenerateQR(); });
    if (UIData::Instantiated()) UIData::Instance().FirstLoading = false; // nothing reads it yet
    _bar->Begin();
    Start(*this, FinishWhenFull());
}

Routine PanelLoading::FinishWhenFull()
{
    co_await Until{[bar = _bar] { return bar->IsFull(); }};
    co_await Seconds{1}; // lets the player see the full bar
    // Neither of these has an effect yet.
    GameEventUIToUI::Instance().OnEventLoadingSliderComplete();
    GameEventToInGame::Instance().OnEventLoadingUIComplete();
    Assets::UnloadUnused();
}
}
