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
    static constexpr size_t Places = 5;
    static constexpr auto World = "Characters"; // name of the object with the places, in any loaded scene

    void Show(size_t slot, Ref<Actor> actor); // replaces the actor of this slot
    void Choose(size_t slot); // the character walks to the front, into the light, and swaps places with the one there
    void Settle();            // ends all walks at once
    void Present(Ref<Actor> actor); // shows this actor alone in the light; null ends that
    Ref<Object> CreatePosition() const { return _world ? _world->Find("CharacterCreatePosition") : _world; }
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
        float bright = 0;  // 1 = in the light
        bool isNew = true; // not shown yet
    };
    void ShowWorld(bool shown) const;
    Ref<Object> Place(size_t place) const;
    void Stand(Figure& figure) const; // moves the actor to its place at once
    void Walk(Figure& figure) const;
    float Arrive(Figure& figure, float dt) const; // returns the rotation to turn to, in degrees
    void Move(Figure& figure, float dt) const;
    void UpdatePresented();
    void Illuminate(Actor& actor, float bright) const;

    Ref<Object> _world, _light;
    std::vector<glm::vec3> _fires;
    Figure _figures[Places]; // by slot
    Ref<Actor> _presented;
    size_t _chosen = 0;
    float _turn = 0; // of the chosen one, in degrees
    bool _isTurning = false;
};
}
