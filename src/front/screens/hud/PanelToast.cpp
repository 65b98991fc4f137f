#include "screens/hud/PanelToast.h"
#include "locale/TR.h"
#include "model/events/FishingEvents.h"
#include "model/events/MessageEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/QuickBarEvents.h"
#include "runtime/Instantiate.h"
#include "sound/SoundSource.h"
#include "ui/Canvas.h"

namespace GameMain
{
constexpr size_t MaxShown = 3, MaxWaiting = 5; // messages

bool PanelToast::IsVisible() const
{
    const Ref<Canvas> canvas = Host()->FindInParents<Canvas>(); // hidden while the player is dead, for example
    return !(IsCovered && IsCovered()) && (!canvas || canvas->Enabled());
}

// Shows a waiting message every 0.1 s. If too many are waiting, it drops the newest ones of a burst, but the oldest
// ones after a time in which the player couldn't see this panel.
Routine PanelToast::ShowTexts()
{
    while (true)
    {
        if (!IsVisible())
        {
            co_await Until{[this] { return IsVisible(); }};
            while (_listTextToast.size() > MaxWaiting)
                _listTextToast.pop_front();
        }
        co_await Until{[this] { return !_listTextToast.empty(); }};
        if (!IsVisible()) continue;
        const StructTextToast toast = _listTextToast.front();
        _listTextToast.pop_front();
        ShowText(toast);
        if (_listTextToast.size() > MaxWaiting) _listTextToast.resize(MaxWaiting);
        co_await Seconds{0.1f};
    }
}

// Returns how many messages fit. At the top, they mustn't cover the name above the player's character.
size_t PanelToast::MaxTexts() const
{
    constexpr float PlayerNameY = 0.525f; // share of the screen's height, from the upper edge
    constexpr float Gap = 6, TextHeight = 48;
    if (!GetTop) return MaxShown;
    const float screenHeight = Rectangle::Of(*Host()->Parent())->Size().y;
    const float announcementHeight = Rectangle::Of(*_trPopup)->Size().y;
    const float freeHeight = screenHeight * PlayerNameY - GetTop() - announcementHeight - Gap;
    return size_t(std::clamp(int(freeHeight / TextHeight), 1, int(MaxShown)));
}

// Shows a message above the older ones.
void PanelToast::ShowText(const StructTextToast& toast)
{
    constexpr float MinWidth = 330, MaxWidth = 500; // units
    constexpr float Margins = 68;                   // on both sides of the text, with the icon
    while (_trTextList->ChildCount() >= MaxTexts())
        Destroy(_trTextList->Child(_trTextList->ChildCount() - 1));
    const bool isError = toast.Type == EnumToastType::Error;
    if (isError) PlayTouchSound("error");
    const Ref<Object> row = Instantiate(isError ? _templateToastError : _templateToastNormal, _trTextList);
    const Ref<Label> text = row->Find("Text")->Get<Label>();
    text->SetText(TR::LocalizeGame(toast.Message));
    const float listWidth = Rectangle::GetOrAdd(*_trTextList).Size().x;
    const float width =
        std::clamp(text->PreferredSize().x + Margins, std::min(MinWidth, listWidth), std::min(MaxWidth, listWidth));
    Rectangle::GetOrAdd(*row).SetSize(0, width);
    row->MoveFirst();
    row->SetActive(true);
    Destroy(row, _toastDisplayDuration);
}

void PanelToast::LateUpdate(float)
{
    if (!_waitingNotices.empty() && IsVisible())
        for (const std::string& notice : std::exchange(_waitingNotices, {}))
            BigToast(notice);
    if (!GetTop) return;
    Rectangle& panel = Rectangle::GetOrAdd(*Host());
    const float y = -GetTop();
    if (panel.Position().y != y) panel.SetPosition({panel.Position().x, y});
}

void PanelToast::Notify(const std::string& text) { ShowText({EnumToastType::Normal, text}); }

Routine PanelToast::ErrorWithDelay(std::string text, float delay)
{
    co_await Seconds{delay};
    OnErrorMessage(text);
}

Routine PanelToast::SuccessWithDelay(std::string text, float delay)
{
    co_await Seconds{delay};
    OnInfoMessage(text);
}

// ---- at the top

void PanelToast::InitializeUI()
{
    MessageEvents& messages = MessageEvents::Instance();
    messages.EventReceiveNoticeMessagee.Add(*this, [this](const std::string& text) { OnInfoMessage(text); });
    messages.EventReceiveBigNoticeMessage.Add(*this, [this](const std::string& text) { BigToast(text); });
    PopupEvents::Instance().EventShowMapName.Add(
        *this, [this](const std::string& map, float x, float y) { ShowMapName(map, x, y); });
}

Ref<Announcement> PanelToast::CreateAnnouncement(const char* name)
{
    constexpr size_t MaxAnnouncements = 2; // a third one would cover the player's character
    if (!_goAreaToast)
        _goAreaToast = Assets::LoadNow<Platform::Template>("UserInterface/GUI/Toast/AreaEnterToast2" +
                                                           std::string(TemplateExtension));
    while (_trPopup->ChildCount() >= MaxAnnouncements)
        Destroy(_trPopup->Child(0));
    const Ref<Object> announcement = Instantiate(_goAreaToast, _trPopup);
    announcement->Name = name;
    announcement->SetActive(true);
    return announcement->Get<Announcement>();
}

void PanelToast::ShowMapName(const std::string& map, float x, float y)
{
    while (const Ref<Object> old = _trPopup->Find("AreaToast"))
        Destroy(old);
    if (map.find_first_not_of(' ') != map.npos) CreateAnnouncement("AreaToast")->ShowArea(map, x, y);
}

void PanelToast::BigToast(const std::string& text)
{
    if (IsVisible())
        CreateAnnouncement("BigToast")->ShowNotice(text);
    else
        _waitingNotices.push_back(text);
}

// ---- at the bottom

void PanelToastBottom::InitializeUI()
{
    const auto showInfo = [this](const std::string& text) { OnInfoMessage(text); };
    PopupEvents::Instance().EventInfoMessage.Add(*this, showInfo);
    MessageEvents::Instance().EventReceiveInfoMessage.Add(*this, showInfo);
    PopupEvents::Instance().EventErrorMessage.Add(*this, [this](const std::string& text) { OnErrorMessage(text); });
    ListenToFishing();
    ListenToRefusals();
}

void PanelToastBottom::ListenToFishing()
{
    constexpr float LandingSeconds = 2; // until the line is out of the water; also delays what is on the hook
    FishingEvents& fishing = FishingEvents::Instance();
    // Returns a handler that shows one text for a fish and another one for any other catch.
    const auto showCatch = [this](const char* fishKey, const char* otherKey) {
        return [this, fishKey, otherKey](bool isFish, const std::string& item) {
            if (!IsActive()) return;
            Start(*this, SuccessWithDelay(TR::LocalizeGame(isFish ? fishKey : otherKey, item), LandingSeconds));
        };
    };
    fishing.EventFishingNotify.Add(*this, showCatch("FISHING_NOTIFY1", "FISHING_NOTIFY2"));
    fishing.EventFishingSuccess.Add(*this, showCatch("FISHING_SUCCESS1", "FISHING_SUCCESS2"));
    fishing.EventFishingFailure.Add(*this, [this] {
        if (IsActive()) Start(*this, ErrorWithDelay(TR::LocalizeGame("FISHING_FAILURE"), LandingSeconds));
    });
    fishing.EventFishingNotifyUnknown.Add(*this, [this] { OnErrorMessage(TR::LocalizeGame("FISHING_UNKNOWN")); });
    fishing.EventFishingWrongPlace.Add(*this, [this] { OnErrorMessage(TR::LocalizeGame("FISHING_WRONG_PLACE")); });
}

// Shows why an attack or a skill isn't possible.
void PanelToastBottom::ListenToRefusals()
{
    QuickBarEvents& refusals = QuickBarEvents::Instance();
    refusals.EventCannotAttack.Add(*this, [this](const std::string& key) { OnEventCannotAttack(key); });
    refusals.EventCannotMining.Add(*this, [this] { OnEventCannotMining(); });
    refusals.EventCannotShot.Add(*this, [this](const std::string& key) {
        if (key != "CANNOT_SHOOT_EMPTY_ARROW") OnEventCannotShot(key); // the character's speech bubble shows that one
    });
    refusals.EventCannotUseSkill.Add(*this, [this](const std::string& key) {
        if (!key.starts_with("CANNOT_SKILL_NOT_ENOUGH")) ShowRefusal(key); // PanelScreenEffect shows those
    });
}

// Shows a refusal once, however long the player holds the button: each repetition starts the pause anew.
void PanelToastBottom::ShowRefusal(const std::string& key)
{
    constexpr double Pause = 1; // seconds without the same refusal, after which it is shown again
    const bool isNew = std::exchange(_lastRefusal, key) != key;
    const double elapsed = Clock::Time() - std::exchange(_lastRefusalTime, Clock::Time());
    if (isNew || elapsed > Pause) OnErrorMessage(TR::LocalizeGame(key));
}
}
