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

const char* TextKeyOf(EnumChatType type) // null if players can't send this type
{
    switch (type)
    {
    case CHAT_TYPE_TALKING: return "CHAT_NORMAL";
    case CHAT_TYPE_PARTY: return "CHAT_PARTY";
    case CHAT_TYPE_GUILD: return "CHAT_GUILD";
    case CHAT_TYPE_SHOUT: return "CHAT_SHOUT";
    default: return nullptr;
    }
}

bool IsPlayerMovingOrFighting() // by the player's own input, not by auto-hunt
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto character = player.GetMainActor();
    if (!character || player.IsAutoPlay()) return false;
    return character->IsMoving() || character->IsAttacking() || character->IsUsingSkill();
}
}

void PanelChat::BindInputField()
{
    _inputField->Submitted.Add(*this, [this](const std::string& text) {
        if (text.empty()) return; // Enter in an empty field returns the keyboard to the game
        SendChat(text);
        Restart(_refocusing, *this, RefocusInput());
    });
    _inputField->Changed.Add(*this, [this](const std::string& text) { _buttonSend->Interactable = !text.empty(); });
    const auto closeOnBackKey = [this](const std::string&) {
        const bool closesKeyboardOnly = Device::Kind() == DeviceKind::Handheld;
        if (Input::Held(Key::Back) && !closesKeyboardOnly) AnimHide();
    };
    for (const Ref<InputField>& field : Host()->AllInChildren<InputField>(true)) // also those of private conversations
        field->EndEdit.Add(*this, closeOnBackKey);
    _inputField->EndEdit.Add(*this, [this](const std::string&) { // switching tabs keeps the focus
        const auto isPressed = [](const Ref<Toggle>& tab) { return EventSystem::Current()->IsPressed(*tab->Host()); };
        if (isPressed(_allButton) || std::ranges::any_of(_tabButtons, isPressed))
            Restart(_refocusing, *this, RefocusInput());
    });
    _buttonSend->Interactable = false;
}

void PanelChat::SetInputLimit()
{
    constexpr int32_t GameMasterLimit = 256; // characters
    const auto speaker = GamePlayer::Instance().GetMainActor();
    _inputField->Limit = speaker && speaker->IsGameMaster() ? GameMasterLimit : Settings().ChatTextLimit;
}

// Focuses the input field again as soon as the player may write. Gives up if the player moves or fights meanwhile,
// or if the cooldown takes minutes, as after a shout.
Routine PanelChat::RefocusInput()
{
    constexpr double Tolerance = 2; // seconds, as the block is checked once a second
    co_await NextFrame{};
    const double deadline = Clock::Time() + Settings().ChatTime + Tolerance;
    const EnumChatType blockedType = _type;
    bool isBusy = false;
    co_await While{[this, &isBusy] {
        isBusy = IsPlayerMovingOrFighting();
        return !isBusy && _chatBlock->Active();
    }};
    // If the player has ended the block by choosing another chat type, it doesn't matter how long it was.
    if (isBusy || (_type == blockedType && Clock::Time() > deadline)) co_return;
    if (_inputField->IsActive() && !EventSystem::Current()->Focus()) _inputField->Focus();
}

// ---- sending

void PanelChat::SendChat(std::string_view typed)
{
    constexpr size_t MinLength = 2;
    std::string text(typed.empty() ? _inputField->Value() : typed);
    if (text.empty()) return;
    text = Trim(text);
    if (!text.starts_with('/')) text = GameChat::RemoveRichText(text); // escapes markup, as all receivers do, too
    if (Length(text) < MinLength) return ClearInput();
    const auto speaker = GamePlayer::Instance().GetMainActor();
    if (speaker && !speaker->IsGameMaster())
    {
        if (!StartCooldown()) return; // the text stays in the input field
        if (IsFiltered(text)) return PretendToSend(*speaker, text);
    }
    GameRequests::Instance().SendChatPacket(text, _type);
    ClearInput();
}

void PanelChat::ClearInput()
{
    OnTypeChanged(); // shows the cooldown, if one has begun
    _inputField->Set({});
    _listView->ScrollToEnd(false);
}

bool PanelChat::StartCooldown()
{
    if (CooldownLeft() > 0) return false;
    if (_type == CHAT_TYPE_SHOUT)
        _shoutTime = Clock::UnscaledTime() + Settings().ShoutTime;
    else
        _chatTime = Clock::UnscaledTime() + Settings().ChatTime;
    return true;
}

bool PanelChat::IsFiltered(const std::string& text)
{
    return std::ranges::any_of(Settings().ChatRegex, [&text](const std::string& pattern) {
        const auto regex = Regex::Compile(pattern, {.ignoreCase = true, .dotMatchesNewline = true});
        return regex && regex->Matches(text);
    });
}

// Shows a filtered message to its sender only, so that advertisers don't notice the filter.
void PanelChat::PretendToSend(IGameEntity& speaker, const std::string& text)
{
    GameChat::Instance().AppendChat(_type, GamePlayer::Instance().GetName() + ": " + text, false,
                                    EnumEmpire(speaker.GetEmpireId()));
    speaker.ChatMessage(text);
    ClearInput();
}

// ---- chat type and block

void PanelChat::SetType(EnumChatType type)
{
    _type = type;
    OnTypeChanged();
}

void PanelChat::OnTypeChanged()
{
    _typeMenu->SetActive(false);
    if (const char* key = TextKeyOf(_type)) _textType->SetText(TR::LocalizeGame(key));
    if (const auto reason = FindRestriction())
        Block(*reason);
    else if (CooldownLeft() > 0)
        Block(CooldownText());
    // UpdateBlockRegularly() removes a block that no longer applies.
}

std::optional<std::string> PanelChat::FindRestriction() const
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto character = player.GetMainActor();
    if (_type == CHAT_TYPE_INFO) return ""; // a type without messages of players
    if (_type == CHAT_TYPE_PARTY && !player.IsPartyMemberByVID(character ? character->GetVID() : 0))
        return TR::LocalizeGame("CHAT_PARTY_NOT_IN_PARTY");
    if (_type == CHAT_TYPE_GUILD && !player.GetGuildId()) return TR::LocalizeGame("CHAT_GUILD_NOT_IN_GUILD");
    if (_type == CHAT_TYPE_SHOUT && player.GetStatus(POINT_LEVEL) < Settings().ShoutLevelLimit)
        return TR::LocalizeGame("CHAT_SHOUT_LEVEL_REQUIREMENT", Settings().ShoutLevelLimit);
    return {};
}

std::string PanelChat::CooldownText() const
{
    return TR::LocalizeGame(_type == CHAT_TYPE_SHOUT ? "CHAT_SHOUT_COOLDOWN" : "CHAT_GENERAL_COOLDOWN",
                            TimeHelper::SecondToDHM(int32_t(CooldownLeft())));
}

void PanelChat::Block(const std::string& reason) const
{
    _textChatBlock->SetText(reason);
    _chatBlock->SetActive(true);
}

Routine PanelChat::UpdateBlockRegularly()
{
    for (;; co_await Seconds{1})
    {
        if (const auto reason = FindRestriction())
            Block(*reason); // covers the input field, which only a cooldown also disables
        else if (CooldownLeft() < 0)
        {
            _chatBlock->SetActive(false);
            _inputField->Interactable = true;
        }
        else
        {
            Block(CooldownText());
            _inputField->Interactable = false;
        }
        if (_canvasGroup->Interactable) _buttonScrollDown->Host()->SetActive(!_listView->IsAtEnd());
    }
}
}
