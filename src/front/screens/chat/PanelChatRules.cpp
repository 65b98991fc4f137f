#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "machine/Device.h"
#include "model/GamePlayer.h"
#include "screens/chat/PanelChat.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "text/Regex.h"
#include "ui/EventSystem.h"
#include "ui/Input.h"
#include "webapi/RemoteConfig.h"

// Sending of chat messages, and the rules that limit it.
namespace GameMain
{
namespace
{
const API::RemoteGameConfig& Settings() { return API::RemoteConfig::Instance().GetCurrentServer(); }

bool IsHeroBusy() // by the player's own input, not by auto-hunt
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto hero = player.GetMainActor();
    return hero && !player.IsAutoPlay() && (hero->IsMoving() || hero->IsAttacking() || hero->IsUsingSkill());
}
}

void PanelChat::BindLine()
{
    _inputField->Submitted.Add(*this, [this](const std::string& text) {
        if (text.empty()) return; // Enter on an empty line returns the keyboard to the game
        SendChat(text);
        Restart(_return, *this, ReturnToLine());
    });
    _inputField->Changed.Add(*this, [this](const std::string& text) { _buttonSend->Interactable = !text.empty(); });
    for (const Ref<InputField>& field :
         Host()->AllInChildren<InputField>(true)) // includes those of private conversations
        field->EndEdit.Add(*this, [this](const std::string&) {
            if (Input::Held(Key::Back) && Device::Kind() != DeviceKind::Handheld)
                AnimHide(); // on a phone, Back only closes the keyboard
        });
    _inputField->EndEdit.Add(*this, [this](const std::string&) { // switching tabs keeps the focus
        const auto isHeld = [](const Ref<Toggle>& tab) { return EventSystem::Current()->IsPressed(*tab->Host()); };
        if (isHeld(_allButton) || std::ranges::any_of(_tabButtons, isHeld)) Restart(_return, *this, ReturnToLine());
    });
    _buttonSend->Interactable = false;
}

void PanelChat::LimitLine()
{
    constexpr int32_t Master = 256;
    const auto speaker = GamePlayer::Instance().GetMainActor();
    _inputField->Limit = speaker && speaker->IsGameMaster() ? Master : Settings().ChatTextLimit;
}

// Focuses the input line again as soon as the player may write. Gives up if the player moves or fights meanwhile,
// or if the pause takes minutes, as after a shout.
Routine PanelChat::ReturnToLine()
{
    constexpr double Round = 2; // seconds of tolerance, as the block is checked once a second
    co_await NextFrame{};
    const double latest = Clock::Time() + Settings().ChatTime + Round;
    const EnumChatType kind = _type;
    bool isBusy = false;
    co_await While{[this, &isBusy] { return !(isBusy = IsHeroBusy()) && _chatBlock->Active(); }};
    if (isBusy || (_type == kind && Clock::Time() > latest)) co_return;
    if (_inputField->IsActive() && !EventSystem::Current()->Focus()) _inputField->Focus();
}

// ---- sending

void PanelChat::SendChat(std::string_view typed)
{
    constexpr size_t Shortest = 2;
    std::string text(typed.empty() ? _inputField->Value() : typed);
    if (text.empty()) return;
    text = Trim(text);
    if (!text.starts_with('/')) text = GameChat::RemoveRichText(text);
    if (Length(text) < Shortest) return EndLine();
    const auto speaker = GamePlayer::Instance().GetMainActor();
    if (speaker && !speaker->IsGameMaster())
    {
        if (IsTooEarly(Clock::FrameTime())) return;
        if (IsFiltered(text)) return PretendToSend(*speaker, text);
    }
    GameRequests::Instance().SendChatPacket(text, _type);
    EndLine();
}

void PanelChat::EndLine()
{
    OnTypeChanged();
    _inputField->Set({});
    _listView->ScrollToEnd(false);
}

bool PanelChat::IsTooEarly(double now)
{
    if (PauseLeft(now) > 0) return true;
    if (_type == CHAT_TYPE_SHOUT)
        _shoutTime = now + Settings().ShoutTime;
    else
        _chatTime = now + Settings().ChatTime;
    return false;
}

bool PanelChat::IsFiltered(const std::string& text)
{
    return std::ranges::any_of(Settings().ChatRegex, [&text](const std::string& pattern) {
        const auto regex = Regex::Compile(pattern, true, true);
        return regex && regex->Matches(text);
    });
}

// Shows a filtered message to its sender only, so that advertisers don't notice the filter.
void PanelChat::PretendToSend(IGameEntity& speaker, const std::string& text)
{
    GameChat::Instance().AppendChat(_type, GamePlayer::Instance().GetName() + ": " + text, false,
                                    EnumEmpire(speaker.GetEmpireId()));
    speaker.ChatMessage(text);
    EndLine();
}

// ---- reasons why the player can't write

void PanelChat::SetType(EnumChatType type)
{
    _type = type;
    OnTypeChanged();
}

void PanelChat::OnTypeChanged()
{
    _types->SetActive(false); // closes the list of chat types
    const char* const name = _type == CHAT_TYPE_TALKING ? "CHAT_NORMAL"
                             : _type == CHAT_TYPE_PARTY ? "CHAT_PARTY"
                             : _type == CHAT_TYPE_GUILD ? "CHAT_GUILD"
                             : _type == CHAT_TYPE_SHOUT ? "CHAT_SHOUT"
                                                        : nullptr;
    if (name) _textType->SetText(TR::LocalizeGame(name));
    const double now = Clock::FrameTime();
    if (const auto rule = RuleAgainst())
        Block(*rule);
    else if (PauseLeft(now) > 0)
        Block(PauseText(now));
}

std::optional<std::string> PanelChat::RuleAgainst() const
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto hero = player.GetMainActor();
    if (_type == CHAT_TYPE_INFO) return "";
    if (_type == CHAT_TYPE_PARTY && !player.IsPartyMemberByVID(hero ? hero->GetVID() : 0))
        return TR::LocalizeGame("CHAT_PARTY_NOT_IN_PARTY");
    if (_type == CHAT_TYPE_GUILD && !player.GetGuildId()) return TR::LocalizeGame("CHAT_GUILD_NOT_IN_GUILD");
    if (_type == CHAT_TYPE_SHOUT && player.GetStatus(POINT_LEVEL) < Settings().ShoutLevelLimit)
        return TR::LocalizeGame("CHAT_SHOUT_LEVEL_REQUIREMENT", Settings().ShoutLevelLimit);
    return {};
}

std::string PanelChat::PauseText(double now) const
{
    return TR::LocalizeGame(_type == CHAT_TYPE_SHOUT ? "CHAT_SHOUT_COOLDOWN" : "CHAT_GENERAL_COOLDOWN",
                            TimeHelper::SecondToDHM(int32_t(PauseLeft(now))));
}

void PanelChat::Block(const std::string& why) const
{
    _textChatBlock->SetText(why);
    _chatBlock->SetActive(true);
}

Routine PanelChat::WatchBlock()
{
    for (;; co_await Seconds{1})
    {
        const double now = Clock::FrameTime();
        if (const auto rule = RuleAgainst())
            Block(*rule);
        else if (PauseLeft(now) < 0)
        {
            _chatBlock->SetActive(false);
            _inputField->Interactable = true;
        }
        else
        {
            Block(PauseText(now));
            _inputField->Interactable = false;
        }
        if (_canvasGroup->Interactable) _buttonScrollDown->Host()->SetActive(!_listView->IsAtEnd());
    }
}
}
