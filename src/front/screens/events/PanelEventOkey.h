#pragma once
#include "core/Namespaces.h"
#include "runtime/Routine.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/UIQuestionDialog.h"

namespace GameMain::UI
{
// The board of the card game. The server deals, moves, counts and rewards; the board shows each move and requests the
// next.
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
    struct Card
    {
        int32_t type = 0, value = 0;
    };
    enum class Place : uint8_t { Hand, Field };
    struct Move // a moving card
    {
        RoutineHandle routine;
        Ref<Object> picture;
        Place to = Place::Hand;
        size_t index = 0;
        Card card;
        bool isRunning = false;
    };
    static Asset<Picture> GetCardSprite(Card card);
    static const char* CommandOf(Place place) { return place == Place::Hand ? "a" : "r"; }

    Ref<Object> SlotOf(Place place, size_t index) const;
    void Discard(Place place, int32_t index);
    void Restore(Place place, size_t index, Card card);
    void Start(Place from, int32_t fromIndex, Place to, int32_t toIndex, Card card, bool isFromDeck);
    Routine Fly(size_t move, glm::vec2 from, glm::vec2 to);
    void End(Move& move, bool isPlaced);
    Routine RewardEffect();
    void EndReward() const;
    void AskEnd();
    void Send(const std::string& command) const; // does nothing while a reward shows

    std::array<Move, 8> _moves; // by target: five slots of the hand, three of the field
    bool _safeMode = false;
    RoutineHandle _reward;
    Ref<Button> _buttonClose, _buttonEnd, _buttonDeck;
    Ref<Label> _textCardCount, _textDeckPoint, _textTotalPoint;
    Ref<Object> _goEmpty, _goHand, _goField, _goMoving, _goRewardEffect, _goRewardText;
    Ref<UIQuestionDialog> _dialogQuestion;
};
}
