#include "screens/events/PanelEventOkey.h"
#include "core/CommandWords.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "model/events/MessageEvents.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain::UI
{
namespace
{
constexpr size_t HandPlaces = 5, FieldPlaces = 3;
constexpr float FlightSeconds = 0.25f;
}

Asset<Picture> PanelEventOkey::GetCardSprite(Card card)
{
    constexpr const char* colours[] = {"", "red", "blue", "green"};
    return TextureManager::Instance().GetOrCreateSprite(
        fmt::format("ui/EventOkey/{}_{}.png", card.type > 0 && card.type < 4 ? colours[card.type] : "", card.value));
}

void PanelEventOkey::Created()
{
    _goRewardText->Get<Label>()->SetText(TR::LocalizeGame("GUILD_DRAGONLAIR_RANKING_SUCCESS"));
    SetClickActions(*_buttonDeck, *this, {[this] { Send("p"); }});
    SetClickActions(*_buttonEnd, *this, {[this] { AskEnd(); }});
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
    // Also while hidden.
    MessageEvents::Instance().EventServerCommand.Add(*this,
                                                     [this](const std::string& command) { OnServerCommand(command); });
    Restart(_safeMode);
}

void PanelEventOkey::Send(const std::string& command) const
{
    if (!_goRewardEffect->Active()) GameRequests::SendCommand("/cards " + command);
}

void PanelEventOkey::AskEnd()
{
    if (_goRewardEffect->Active()) return;
    _dialogQuestion->SetQuestionDialog(TR::LocalizeInterface("MINI_GAME_RUMI_TITLE"),
                                       TR::LocalizeGame("MINI_GAME_RUMI_EXIT_QUESTION"), TR::LocalizeInterface("OK"),
                                       TR::LocalizeInterface("CANCEL"));
    _dialogQuestion->SetButtonEvent(
        [this] {
            EndReward(); // Send() does nothing while a reward shows
            Send("e");
            _dialogQuestion->Close();
            Restart(false);
        },
        [this] { _dialogQuestion->Close(); });
    _dialogQuestion->Host()->SetActive(true);
}

// ---- the board

void PanelEventOkey::Restart(bool safeMode)
{
    _safeMode = safeMode;
    for (Move& move : _moves)
        End(move, false);
    EndReward();
    for (int32_t i = 0; i < int32_t(HandPlaces); ++i)
        Discard(Place::Hand, i);
    for (int32_t i = 0; i < int32_t(FieldPlaces); ++i)
        Discard(Place::Field, i);
    for (const auto& part : _buttonDeck->Host()->Children())
        part->SetActive(true);
    _textDeckPoint->SetText("0");
    _textCardCount->SetText("x 24");
    _textTotalPoint->SetText("0");
}

Ref<Object> PanelEventOkey::SlotOf(Place place, size_t index) const
{
    return (place == Place::Hand ? _goHand : _goField)->Child(index);
}

void PanelEventOkey::Discard(Place place, int32_t index)
{
    if (index < 0 || size_t(index) >= (place == Place::Hand ? HandPlaces : FieldPlaces)) return;
    End(_moves[place == Place::Hand ? size_t(index) : HandPlaces + size_t(index)], false);
    const Ref<Object> slot = SlotOf(place, size_t(index));
    slot->Get<Button>()->Interactable = false;
    slot->Find("Image")->SetActive(false);
    if (const Ref<Object> discard = slot->Find("ButtonDiscard")) discard->SetActive(false);
}

void PanelEventOkey::Restore(Place place, size_t index, Card card)
{
    const Ref<Object> slot = SlotOf(place, index);
    slot->Get<Button>()->Interactable = true;
    SetClickActions(*slot->Get<Button>(), *this,
                    {[this, command = fmt::format("{} {}", CommandOf(place), index)] { Send(command); }});
    slot->Find("Image")->SetActive(true);
    slot->Find("Image")->Get<Image>()->SetPicture(GetCardSprite(card));
    const Ref<Object> discard = slot->Find("ButtonDiscard");
    if (!discard) return;
    discard->SetActive(true);
    SetClickActions(*discard->Get<Button>(), *this, {[this, index] { Send(fmt::format("d {}", index)); }});
}

// ---- moves

void PanelEventOkey::Start(Place from, int32_t fromIndex, Place to, int32_t toIndex, Card card, bool isFromDeck)
{
    const auto isPlace = [](Place place, int32_t index) {
        return index >= 0 && size_t(index) < (place == Place::Hand ? HandPlaces : FieldPlaces);
    };
    if (!isPlace(to, toIndex) || (!isFromDeck && !isPlace(from, fromIndex))) return;
    Move& move = _moves[to == Place::Hand ? size_t(toIndex) : HandPlaces + size_t(toIndex)];
    End(move, false);
    move.to = to;
    move.index = size_t(toIndex);
    move.card = card;
    move.isRunning = true;
    const Ref<Object> target = SlotOf(to, move.index), source = isFromDeck ? _goEmpty : SlotOf(from, size_t(fromIndex));
    target->Get<Button>()->Interactable = false;
    if (!Host()->ActiveInTree()) return End(move, true); // hidden: no animation
    if (!move.picture) move.picture = Instantiate(_goMoving, _goMoving->Parent());
    move.picture->SetActive(true);
    move.picture->Get<Image>()->SetPicture(GetCardSprite(card));
    const auto middle = [](const Ref<Object>& object) { return Rectangle::GetOrAdd(*object).WorldPosition(); };
    Platform::Restart(move.routine, *this, Fly(size_t(&move - _moves.data()), middle(source), middle(target)));
}

Routine PanelEventOkey::Fly(size_t number, glm::vec2 from, glm::vec2 to)
{
    for (float time = 0; time < FlightSeconds; time += Clock::Delta())
    {
        const float share = time / FlightSeconds, eased = 1 - (1 - share) * (1 - share);
        Rectangle& card = Rectangle::GetOrAdd(*_moves[number].picture);
        card.SetWorldPosition(glm::mix(from, to, eased));
        // The card flips.
        card.Host()->SetLocalScale(
            {std::abs(1 - 2 * std::min(share, 0.5f)) + 2 * std::max(share - 0.5f, 0.0f) + 0.05f, 1, 1});
        co_await NextFrame{};
    }
    End(_moves[number], true);
}

void PanelEventOkey::End(Move& move, bool isPlaced)
{
    if (move.picture) move.picture->SetActive(false);
    if (!std::exchange(move.isRunning, false)) return;
    if (isPlaced) Restore(move.to, move.index, move.card);
    Stop(move.routine);
}

void PanelEventOkey::Deactivated()
{
    _dialogQuestion->Close(); // the player may come back to another game
    for (Move& move : _moves)
        End(move, true);
    if (_goRewardEffect->Active()) _textDeckPoint->SetText("0");
    EndReward();
}

// ---- rewards

Routine PanelEventOkey::RewardEffect()
{
    _goRewardEffect->SetActive(true);
    _goRewardText->SetActive(true);
    co_await Seconds{1};
    EndReward();
    _textDeckPoint->SetText("0");
}

void PanelEventOkey::EndReward() const
{
    _goRewardEffect->SetActive(false);
    _goRewardText->SetActive(false);
}

// ---- the server

void PanelEventOkey::OnServerCommand(const std::string& command)
{
    const CommandWords words(command);
    if (words[0] != "cards") return;
    const std::string_view what = words[1];
    int32_t a = 0, b = 0;
    Card card;
    if (what == "reward")
    {
        if (Host()->ActiveInTree())
            Platform::Restart(_reward, *this, RewardEffect());
        else
            _textDeckPoint->SetText("0");
    }
    else if (what == "d2h")
    {
        if (words.Read(2, a, card.type, card.value)) Start(Place::Hand, 0, Place::Hand, a, card, true);
    }
    else if (what == "n2f" || what == "f2h")
    {
        const bool isToField = what == "n2f";
        if (words.Read(2, a, b, card.type, card.value))
            Start(isToField ? Place::Hand : Place::Field, a, isToField ? Place::Field : Place::Hand, b, card, false);
    }
    else if (!words.Read(2, a))
        return;
    else if (what == "discardh" || what == "discardf")
        Discard(what == "discardh" ? Place::Hand : Place::Field, a);
    else if (what == "point")
        _textTotalPoint->SetText(std::to_string(a));
    else if (what == "fpoint")
        _textDeckPoint->SetText(std::to_string(a));
    else if (what == "remaincard")
    {
        _textCardCount->SetText(fmt::format("x {}", a));
        if (a > 0) return;
        for (const auto& part : _buttonDeck->Host()->Children())
            if (part->Name != "Empty" && part->Name != "Count") part->SetActive(false);
    }
}
}
