#pragma once
#include "actors/Actor.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
using namespace Platform;

// The stage of the character selection: the characters stand and walk in a ring of stones, which is visible while this
// is active:
//
//     stage->Show(0, actor);
//     stage->Choose(0);
//
// A drag turns the chosen character, and Tapped reports a tap on another one. The actors belong to the caller;
// a destroyed one leaves its place empty.
class CharacterStage final : public Component, public ClickHandler, public DragHandler
{
public:
    static constexpr size_t Places = 5;         // place 0 is in front, in the light
    static constexpr auto World = "Characters"; // name of the object with the places, in any loaded scene

    void Show(size_t slot, Ref<Actor> actor); // replaces the actor of this slot
    void Choose(size_t slot); // the character walks to the front, into the light, and swaps places with the one there
    void Settle();            // puts all walking characters to their places at once
    void Present(Ref<Actor> actor);  // shows this actor alone in the light; null ends that
    Ref<Object> PreviewPlace() const // where a new character is previewed
    {
        return _world ? _world->Find("CharacterCreatePosition") : _world;
    }
    Signal<void(size_t)> Tapped; // the slot of a character

    void Created() override;
    void Activated() override { ShowWorld(true); }
    void Deactivated() override { ShowWorld(false); }
    void Update(float dt) override;
    void PointerClick(const PointerEvent& event) override;
    void BeginDrag(const PointerEvent&) override { _isTurning = true; }
    void Drag(const PointerEvent& event) override;
    void EndDrag(const PointerEvent&) override { _isTurning = false; } // comes after PointerClick()

private:
    struct Figure
    {
        Ref<Actor> actor; // null = empty slot
        size_t place = 0; // 0 = in front
        bool isWalking = false;
        float brightness = 0; // 1 = in the light
        bool isNew = true;    // not shown yet
    };
    void ShowWorld(bool shown) const;
    Ref<Object> Place(size_t place) const;
    void MoveToPlace(Figure& figure) const; // at once
    void StartWalking(Figure& figure) const;
    float UpdatePosition(Figure& figure, float dt) const; // returns the rotation to turn to, in degrees
    void UpdateFigure(Figure& figure, float dt) const;
    void UpdatePresented();
    void Illuminate(Actor& actor, float brightness) const;

    Ref<Object> _world, _light;
    std::vector<glm::vec3> _fires; // positions
    Figure _figures[Places];       // by slot
    Ref<Actor> _presented;         // see Present()
    size_t _chosen = 0;            // slot
    float _turn = 0;               // degrees by which the player has turned the chosen character
    bool _isTurning = false;
};
}
