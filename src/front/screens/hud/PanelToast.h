#pragma once
#include "assets/Template.h"
#include "core/Namespaces.h"
#include "runtime/Routine.h"
#include "ui/Animator.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include <deque>

namespace GameMain
{
ENUMERATION(EnumToastType, int32_t, Normal = 1, Error = 2)
struct StructTextToast
{
    EnumToastType Type;
    std::string Message; // a text, or its key
};

// The name of a land, or a public notice. It disappears after ten seconds. PanelToast creates it.
class Announcement final : public Component
{
public:
    void ShowArea(const std::string& map, float x, float y);
    void ShowNotice(const std::string& text);
    void Update(float) override;
    void Widgets(auto&& bind)
    {
        bind(".", _animator);
        bind("Wrapper/TopText", _textTop);
        bind("Wrapper/TopText", _paleBackground);
        bind("Wrapper/BottomTextMask", _bottom);
        bind("Wrapper/BottomTextMask/BottomText", _textBottom);
        bind("TextName1", _textNotice);
    }

private:
    bool HasFightBegun(); // call it each frame: it compares the player's health with that of the last call

    Ref<Animator> _animator;
    Ref<Label> _textTop, _textBottom; // a land's name and details
    Ref<Label> _textNotice;
    Ref<Panel> _paleBackground; // behind dark letters
    Ref<Object> _bottom;
    double _end = Clock::Time() + 10; // game time in seconds
    int32_t _health = 0;              // the player's health at the last update
    bool _isArea = false, _isHiding = false;
};

// Short messages that disappear by themselves. This panel at the top shows messages from others, names of lands and
// public notices.
class PanelToast : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Toast/PanelToast";

    // Returns the units from the upper edge to the first message; without it the panel doesn't move.
    std::function<float()> GetTop;

    std::function<bool()> IsCovered; // new messages wait while this returns true

    virtual void InitializeUI();
    virtual void DestroyUI() {} // subscriptions end by themselves
    void OnInfoMessage(const std::string& text) { _listTextToast.push_back({EnumToastType::Normal, text}); }
    void OnErrorMessage(const std::string& text) { _listTextToast.push_back({EnumToastType::Error, text}); }
    void BigToast(const std::string& text);
    void Notify(const std::string& text); // shows a message without waiting in the queue

    void Created() final { InitializeUI(); }
    void Activated() override { Start(*this, ShowTexts()); }
    void LateUpdate(float) override;
    void Destroyed() override { DestroyUI(); }
    void Widgets(auto&& bind)
    {
        bind("Texts", _trTextList);
        bind("Normal", _templateToastNormal);
        bind("Error", _templateToastError);
        bind("Popup", _trPopup);
    }
    static void Fields(auto& self, auto&& field) { field("ToastDisplayDuration", self._toastDisplayDuration); }

protected:
    Routine ErrorWithDelay(std::string text, float delay);
    Routine SuccessWithDelay(std::string text, float delay);

private:
    bool IsVisible() const;
    Routine ShowTexts();
    size_t MaxTexts() const;
    void ShowText(const StructTextToast& toast);
    void ShowMapName(const std::string& map, float x, float y);
    Ref<Announcement> CreateAnnouncement(const char* name);

    float _toastDisplayDuration = 2;
    std::deque<StructTextToast> _listTextToast; // waiting messages
    std::vector<std::string> _waitingNotices;   // arrived while the player couldn't see the panel
    Ref<Object> _trTextList, _templateToastNormal, _templateToastError, _trPopup;
    Asset<Platform::Template> _goAreaToast;
};

// The messages at the bottom, about the player's own actions.
class PanelToastBottom final : public PanelToast
{
public:
    static constexpr auto Template = "UserInterface/GUI/Toast/PanelToastBottom";

    void InitializeUI() override;
    // Operations that layouts can call. OnCannotUseSkill() takes a finished text, the others a text key.
    void OnEventCannotAttack(const std::string& key) { ShowRefusal(key); }
    void OnEventCannotShot(const std::string& key) { ShowRefusal(key); }
    void OnCannotUseSkill(const std::string& text) { OnErrorMessage(text); }
    void OnEventCannotMining() { ShowRefusal("GAME_CANNOT_MINING"); }
    static void Operations(auto&& operation)
    {
        operation("OnEventCannotAttack", &PanelToastBottom::OnEventCannotAttack);
        operation("OnEventCannotShot", &PanelToastBottom::OnEventCannotShot);
        operation("OnCannotUseSkill", &PanelToastBottom::OnCannotUseSkill);
        operation("OnEventCannotMining", &PanelToastBottom::OnEventCannotMining);
    }

private:
    void ListenToFishing();
    void ListenToRefusals();
    void ShowRefusal(const std::string& key);

    std::string _lastRefusal;    // text key
    double _lastRefusalTime = 0; // game time in seconds
};
}
