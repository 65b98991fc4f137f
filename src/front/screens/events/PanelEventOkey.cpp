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
// Commands to the server. All but the first and the last are followed by the index of a slot.
constexpr const char* DrawCards = "p";
constexpr const char* PlayCard = "a";     // from the hand to the field
constexpr const char* TakeCardBack = "r"; // from the field to the hand
constexpr const char* DiscardCard = "d";  // of the hand
constexpr const char* EndGame = "e";
}

void PanelEventOkey::Created()
{
    // The text is just "Success".
    _goRewardText->Get<Label>()->SetText(TR::LocalizeGame("GUILD_DRAGONLAIR_RANKING_SUCCESS"));
    SetClickActions(*_buttonDeck, *this, {[this] { Send(DrawCards); }});
    SetClickActions(*_buttonEnd, *this, {[this] { ConfirmEnd(); }});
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

void PanelEventOkey::ConfirmEnd()
{
    if (_goRewardEffect->Active()) return;
    _dialogQuestion->SetQuestionDialog(TR::LocalizeInterface("MINI_GAME_RUMI_TITLE"),
                                       TR::LocalizeGame("MINI_GAME_RUMI_EXIT_QUESTION"), TR::LocalizeInterface("OK"),
                                       TR::LocalizeInterface("CANCEL"));
    _dialogQuestion->SetButtonEvent(
        [this] {
            HideReward(); // Send() does nothing while a reward shows
            Send(EndGame);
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
        EndMove(move, false);
    HideReward();
    for (int32_t i = 0; i < HandSlots; ++i)
        ClearSlot({Area::Hand, i});
    for (int32_t i = 0; i < FieldSlots; ++i)
        ClearSlot({Area::Field, i});
    for (const auto& part : _buttonDeck->Host()->Children())
        part->SetActive(true);
    _textDeckPoint->SetText("0");
    _textCardCount->SetText("x 24");
    _textTotalPoint->SetText("0");
}

Ref<Object> PanelEventOkey::ObjectOf(Slot slot) const
{
    return (slot.area == Area::Hand ? _goHand : _goField)->Child(size_t(slot.index));
}

void PanelEventOkey::ClearSlot(Slot slot)
{
    if (!slot.IsValid()) return;
    EndMove(_moves[MoveIndexOf(slot)], false);
    const Ref<Object> object = ObjectOf(slot);
    object->Get<Button>()->Interactable = false;
    object->Find("Image")->SetActive(false);
    if (const Ref<Object> discard = object->Find("ButtonDiscard")) discard->SetActive(false);
}

void PanelEventOkey::ShowCard(Slot slot, Card card)
{
    const Ref<Object> object = ObjectOf(slot);
    const char* const action = slot.area == Area::Hand ? PlayCard : TakeCardBack;
    object->Get<Button>()->Interactable = true;
    SetClickActions(*object->Get<Button>(), *this,
                    {[this, command = fmt::format("{} {}", action, slot.index)] { Send(command); }});
    object->Find("Image")->SetActive(true);
    object->Find("Image")->Get<Image>()->SetPicture(GetCardSprite(card));
    const Ref<Object> discard = object->Find("ButtonDiscard"); // only in the hand
    if (!discard) return;
    discard->SetActive(true);
    SetClickActions(*discard->Get<Button>(), *this,
                    {[this, command = fmt::format("{} {}", DiscardCard, slot.index)] { Send(command); }});
}

Asset<Picture> PanelEventOkey::GetCardSprite(Card card)
{
    constexpr const char* Colours[] = {"", "red", "blue", "green"}; // by type
    const bool isKnown = card.type > 0 && card.type < int32_t(std::size(Colours));
    return TextureManager::Instance().GetOrCreateSprite(
        fmt::format("ui/EventOkey/{}_{}.png", isKnown ? Colours[card.type] : "", card.value));
}

// ---- moving cards

size_t PanelEventOkey::MoveIndexOf(Slot target) const
{
    return size_t(target.area == Area::Hand ? target.index : HandSlots + target.index);
}

// Doesn't clear the source: the server has done so with "discardh" or "discardf".
void PanelEventOkey::StartMove(std::optional<Slot> source, Slot target, Card card)
{
    if (!target.IsValid() || (source && !source->IsValid())) return;
    const size_t moveIndex = MoveIndexOf(target);
    Move& move = _moves[moveIndex];
    EndMove(move, false);
    move.target = target;
    move.card = card;
    move.isRunning = true;
    const Ref<Object> from = source ? ObjectOf(*source) : _goEmpty; // where the deck is
    const Ref<Object> to = ObjectOf(target);
    to->Get<Button>()->Interactable = false;
    if (!Host()->ActiveInTree()) return EndMove(move, true); // hidden: no animation
    if (!move.picture) move.picture = Instantiate(_goMoving, _goMoving->Parent());
    move.picture->SetActive(true);
    move.picture->Get<Image>()->SetPicture(GetCardSprite(card));
    const auto positionOf = [](const Ref<Object>& object) { return Rectangle::GetOrAdd(*object).WorldPosition(); };
    Platform::Restart(move.routine, *this, AnimateMove(moveIndex, positionOf(from), positionOf(to)));
}

Routine PanelEventOkey::AnimateMove(size_t moveIndex, glm::vec2 from, glm::vec2 to)
{
    constexpr float Duration = 0.25f; // seconds
    constexpr float MinWidth = 0.05f;
    for (float time = 0; time < Duration; time += Clock::Delta())
    {
        const float progress = time / Duration;
        const float easedProgress = 1 - (1 - progress) * (1 - progress);
        Rectangle& card = Rectangle::GetOrAdd(*_moves[moveIndex].picture);
        card.SetWorldPosition(glm::mix(from, to, easedProgress));
        const float width = std::abs(1 - 2 * progress) + MinWidth; // the card flips: it is thinnest halfway
        card.Host()->SetLocalScale({width, 1, 1});
        co_await NextFrame{};
    }
    EndMove(_moves[moveIndex], true);
}

void PanelEventOkey::EndMove(Move& move, bool isCardPlaced)
{
    if (move.picture) move.picture->SetActive(false);
    if (!std::exchange(move.isRunning, false)) return;
    if (isCardPlaced) ShowCard(move.target, move.card);
    Stop(move.routine);
}

void PanelEventOkey::Deactivated()
{
    _dialogQuestion->Close(); // the player may come back to another game
    for (Move& move : _moves)
        EndMove(move, true);
    if (_goRewardEffect->Active()) _textDeckPoint->SetText("0");
    HideReward();
}

// ---- rewards

void PanelEventOkey::ShowReward()
{
    if (Host()->ActiveInTree())
        Platform::Restart(_reward, *this, RewardEffect());
    else
        _textDeckPoint->SetText("0");
}

Routine PanelEventOkey::RewardEffect()
{
    _goRewardEffect->SetActive(true);
    _goRewardText->SetActive(true);
    co_await Seconds{1};
    HideReward();
    _textDeckPoint->SetText("0");
}

void PanelEventOkey::HideReward() const
{
    _goRewardEffect->SetActive(false);
    _goRewardText->SetActive(false);
}

// ---- commands of the server

void PanelEventOkey::OnServerCommand(const std::string& command)
{
    const CommandWords words(command);
    if (words[0] != "cards") return;
    const std::string_view name = words[1];
    int32_t from = 0, to = 0, number = 0;
    Card card;
    if (name == "reward")
        ShowReward();
    else if (name == "d2h") // deck to hand
    {
        if (words.Read(2, to, card.type, card.value)) StartMove({}, {Area::Hand, to}, card);
    }
    else if (name == "n2f") // hand to field
    {
        if (words.Read(2, from, to, card.type, card.value)) StartMove(Slot{Area::Hand, from}, {Area::Field, to}, card);
    }
    else if (name == "f2h") // field to hand
    {
        if (words.Read(2, from, to, card.type, card.value)) StartMove(Slot{Area::Field, from}, {Area::Hand, to}, card);
    }
    else if (words.Read(2, number))
        OnNumberReceived(name, number);
}

void PanelEventOkey::OnNumberReceived(std::string_view command, int32_t number)
{
    if (command == "discardh") ClearSlot({Area::Hand, number});
    if (command == "discardf") ClearSlot({Area::Field, number});
    if (command == "point") _textTotalPoint->SetText(std::to_string(number));
    if (command == "fpoint") _textDeckPoint->SetText(std::to_string(number));
    if (command != "remaincard") return;
    _textCardCount->SetText(fmt::format("x {}", number));
    if (number > 0) return;
    for (const auto& part : _buttonDeck->Host()->Children()) // the deck is empty
        if (part->Name != "Empty" && part->Name != "Count") part->SetActive(false);
}
}
