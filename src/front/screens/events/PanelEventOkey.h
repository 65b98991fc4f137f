#pragma once
#include "core/Namespaces.h"
#include "runtime/Routine.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/UIQuestionDialog.h"

namespace GameMain::UI
{
// The board of the card game: a deck, the player's hand, and a field on which three cards may score. The server deals,
// moves, counts and rewards; the board shows each move and requests the next.
class PanelEventOkey final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Events/PanelEventOkey";

    void Restart(bool safeMode);                  // empties the board; safeMode: a game is open
    bool IsSafeMode() const { return _safeMode; } // a game is open, even if the board is hidden
    void OnServerCommand(const std::string& command);

    void Created() override;
    void Deactivated() override; // ends all card moves and the reward's effect
    void Widgets(auto&& bind)
    {
        bind("Window/Close", _buttonClose);
        bind("Window/ButtonEnd", _buttonEnd);
        bind("Window/Deck", _buttonDeck);
        bind("Window/Deck/Empty", _goEmpty);
        bind("Window/Deck/Count/Text", _textCardCount);
        bind("Window/Points/Text", _textDeckPoint);
        bind("Window/Total/Text", _textTotalPoint);
        bind("Window/Hand", _goHand);
        bind("Window/Field", _goField);
        bind("Window/Moving", _goMoving);
        bind("Window/RewardEffect", _goRewardEffect);
        bind("Window/RewardText", _goRewardText);
        bind("Question", _dialogQuestion);
    }

private:
    static constexpr int32_t HandSlots = 5, FieldSlots = 3;
    struct Card
    {
        int32_t type = 0; // 1 = red, 2 = blue, 3 = green
        int32_t value = 0;
    };
    enum class Area : uint8_t { Hand, Field };
    struct Slot
    {
        Area area = Area::Hand;
        int32_t index = 0;

        bool IsValid() const { return index >= 0 && index < (area == Area::Hand ? HandSlots : FieldSlots); }
    };
    struct Move // of a card to a slot
    {
        RoutineHandle routine;
        Ref<Object> picture; // null until the first move
        Slot target;
        Card card;
        bool isRunning = false;
    };

    Ref<Object> ObjectOf(Slot slot) const;
    size_t MoveIndexOf(Slot target) const;
    void ClearSlot(Slot slot);
    void ShowCard(Slot slot, Card card);
    static Asset<Picture> GetCardSprite(Card card);

    void StartMove(std::optional<Slot> source, Slot target, Card card); // no source = from the deck
    Routine AnimateMove(size_t moveIndex, glm::vec2 from, glm::vec2 to);
    void EndMove(Move& move, bool isCardPlaced);

    void ShowReward();
    Routine RewardEffect();
    void HideReward() const;
    void OnNumberReceived(std::string_view command, int32_t number);
    void ConfirmEnd();
    void Send(const std::string& command) const; // does nothing while a reward shows

    std::array<Move, HandSlots + FieldSlots> _moves; // by target; see MoveIndexOf()
    bool _safeMode = false;
    RoutineHandle _reward;
    Ref<Button> _buttonClose, _buttonEnd, _buttonDeck;
    Ref<Label> _textCardCount, _textDeckPoint, _textTotalPoint; // _textDeckPoint: points of the cards on the field
    Ref<Object> _goEmpty, _goHand, _goField, _goMoving, _goRewardEffect, _goRewardText;
    Ref<UIQuestionDialog> _dialogQuestion;
};
}
