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
constexpr size_t MostShown = 3, MostWaiting = 5;

// Shows a message every 0.1 s. Keeps the oldest of a burst, but the newest of those that came while nobody could see
// them.
Routine PanelToast::ShowTexts()
{
    const Ref<Canvas> canvas = Host()->InParents<Canvas>(); // hidden while the player is dead, for example
    const auto isSeen = [this, canvas] { return !(IsCovered && IsCovered()) && (!canvas || canvas->Enabled()); };
    while (true)
    {
        if (!isSeen())
        {
            co_await Until{isSeen};
            while (_listTextToast.size() > MostWaiting)
                _listTextToast.pop_front();
        }
        co_await Until{[this] { return !_listTextToast.empty(); }};
        if (!isSeen()) continue;
        const StructTextToast toast = _listTextToast.front();
        _listTextToast.pop_front();
        ShowText(toast);
        if (_listTextToast.size() > MostWaiting) _listTextToast.resize(MostWaiting);
        co_await Seconds{0.1f};
    }
}

// Returns how many messages have room. At the top, they must leave the player's name free.
size_t PanelToast::MostTexts() const
{
    constexpr float HeroAt = 0.525f, Gap = 6, Each = 48; // HeroAt: of the screen's height
    if (!Top) return MostShown;
    const float room =
        Rectangle::Of(*Host()->Parent())->Size().y * HeroAt - Top() - Rectangle::Of(*_trPopup)->Size().y - Gap;
    return size_t(std::clamp(int(room / Each), 1, int(MostShown)));
}

// Shows a message above the older ones.
void PanelToast::ShowText(const StructTextToast& toast)
{
    constexpr float Least = 330, Most = 500, Beside = 68; // units; Beside: width beyond the text
    while (_trTextList->ChildCount() >= MostTexts())
        Destroy(_trTextList->Child(_trTextList->ChildCount() - 1));
    if (toast.Type == EnumToastType::Error) PlayTouchSound("error");
    const Ref<Object> shown =
        Instantiate(toast.Type == EnumToastType::Error ? _templateToastError : _templateToastNormal, _trTextList);
    const Ref<Label> text = shown->Find("Text")->Get<Label>();
    text->SetText(TR::LocalizeGame(toast.Message));
    const float room = Rectangle::GetOrAdd(*_trTextList).Size().x;
    Rectangle::GetOrAdd(*shown).SetSize(
        0, std::clamp(text->PreferredSize().x + Beside, std::min(Least, room), std::min(Most, room)));
    shown->MoveFirst();
    shown->SetActive(true);
    Destroy(shown, _toastDisplayDuration);
}

void PanelToast::LateUpdate(float)
{
    if (!Top) return;
    Rectangle& place = Rectangle::GetOrAdd(*Host());
    if (const float from = Top(); place.Position().y != -from) place.SetPosition({place.Position().x, -from});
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

Ref<Announcement> PanelToast::Announce(const char* name)
{
    constexpr size_t MostAtOnce = 2; // a third one would cover the player
    if (!_goAreaToast)
        _goAreaToast = Assets::LoadNow<Platform::Template>("UserInterface/GUI/Toast/AreaEnterToast2" +
                                                           std::string(TemplateExtension));
    while (_trPopup->ChildCount() >= MostAtOnce)
        Destroy(_trPopup->Child(0));
    const Ref<Object> made = Instantiate(_goAreaToast, _trPopup);
    made->Name = name;
    made->SetActive(true);
    return made->Get<Announcement>();
}

void PanelToast::ShowMapName(const std::string& map, float x, float y)
{
    while (const Ref<Object> old = _trPopup->Find("AreaToast"))
        Destroy(old);
    if (map.find_first_not_of(' ') != map.npos) Announce("AreaToast")->ShowArea(map, x, y);
}

void PanelToast::BigToast(const std::string& text) { Announce("BigToast")->ShowNotice(text); }

// ---- at the bottom

void PanelToastBottom::InitializeUI()
{
    const auto info = [this](const std::string& text) { OnInfoMessage(text); };
    PopupEvents::Instance().EventInfoMessage.Add(*this, info);
    MessageEvents::Instance().EventReceiveInfoMessage.Add(*this, info);
    PopupEvents::Instance().EventErrorMessage.Add(*this, [this](const std::string& text) { OnErrorMessage(text); });

    constexpr float Landing = 2; // seconds until the line is out of the water
    FishingEvents& fishing = FishingEvents::Instance();
    const auto tell = [this](const char* fish, const char* other) {
        return [this, fish, other](bool isFish, const std::string& item) {
            if (IsActive()) Start(*this, SuccessWithDelay(TR::LocalizeGame(isFish ? fish : other, item), Landing));
        };
    };
    fishing.EventFishingNotify.Add(*this, tell("FISHING_NOTIFY1", "FISHING_NOTIFY2"));
    fishing.EventFishingSuccess.Add(*this, tell("FISHING_SUCCESS1", "FISHING_SUCCESS2"));
    fishing.EventFishingFailure.Add(*this, [this] {
        if (IsActive()) Start(*this, ErrorWithDelay(TR::LocalizeGame("FISHING_FAILURE"), Landing));
    });
    fishing.EventFishingNotifyUnknown.Add(*this, [this] { OnErrorMessage(TR::LocalizeGame("FISHING_UNKNOWN")); });
    fishing.EventFishingWrongPlace.Add(*this, [this] { OnErrorMessage(TR::LocalizeGame("FISHING_WRONG_PLACE")); });

    QuickBarEvents& refusals = QuickBarEvents::Instance();
    refusals.EventCannotAttack.Add(*this, [this](const std::string& key) { OnEventCannotAttack(key); });
    refusals.EventCannotMining.Add(*this, [this] { OnEventCannotMining(); });
    refusals.EventCannotShot.Add(*this, [this](const std::string& key) {
        if (key != "CANNOT_SHOOT_EMPTY_ARROW") OnEventCannotShot(key); // the character says that itself
    });
    refusals.EventCannotUseSkill.Add(*this, [this](const std::string& key) {
        if (!key.starts_with("CANNOT_SKILL_NOT_ENOUGH")) Refuse(key); // PanelScreenEffect shows those
    });
}

// Shows a refusal once, however long the player holds the button.
void PanelToastBottom::Refuse(const std::string& key)
{
    constexpr double Pause = 1; // seconds; the message shows a little longer
    const bool isNew = std::exchange(_refused, key) != key;
    if (Clock::Time() - std::exchange(_refusedAt, Clock::Time()) > Pause || isNew)
        OnErrorMessage(TR::LocalizeGame(key));
}
}
