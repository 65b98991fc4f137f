#pragma once
#include "core/UpdateManager.h"
#include "screens/items/CharacterPreview.h"
#include "ui/Clicks.h"
#include "ui/Image.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// The smith at work: a progress bar while an item is refined, then success or failure. The panel is part of a refine
// dialog, which it closes some time after the server's reply.
class PanelRefineResult final : public UpdateableBehaviour
{
public:
    ClickAction OnRefine;       // called shortly after the bar is full
    ClickAction OnRefineCancel; // called when the player stops the bar
    ClickAction OnClose;        // called when the result has been shown

    void StartRefine(uint32_t itemId, ClickAction onRefine, ClickAction onRefineCancel);
    void StopRefine();
    void Clear() { ShowEffect(nullptr); }
    void OnServerCommand(std::string_view cmd); // shows the result, which the server sends as a text command

    void Created() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate(float time) override;
    void Widgets(auto&& bind)
    {
        bind("Refining", _effectRefining);
        bind("Refining/Frame/Icon", _imageRefining);
        bind("Success", _effectSuccess);
        bind("Success/Frame/Icon", _imageSuccess);
        bind("Fail", _effectFail);
        bind("Fail/Frame/Icon", _imageFail);
        bind("Bar", _sliderRefining);
        bind("Bar/Handle", _handle);
        bind("ButtonStop", _buttonStop);
        bind("Smith", _preview);
        bind("Anvil", _anvil);
    }

private:
    void ShowEffect(const Ref<Object>& effect); // hides the others
    void ShowProgress();
    Routine CloseLater();

    static constexpr float RefineTime = 3; // seconds until the bar is full
    float _currentTime = 0;                // seconds since the start
    bool _isRefining = false;
    RoutineHandle _closing; // of CloseLater()
    Ref<Object> _effectRefining, _effectSuccess, _effectFail, _anvil;
    Ref<Image> _imageRefining, _imageSuccess, _imageFail;
    Ref<ProgressBar> _sliderRefining;
    Ref<Rectangle> _handle;
    Ref<Button> _buttonStop;
    Ref<CharacterPreview> _preview;
};
}
