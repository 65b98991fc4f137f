#pragma once
#include "actors/Actor.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
using namespace Platform;

// Lets the characters of an account stand and walk in the ring of stones, which is shown while this is:
//
//     stage->Show(0, actor);
//     stage->Choose(0);
//
// It takes fingers: a drag turns the chosen one and a tap on another tells who it was. Others own the actors; one that dies
// leaves its place.
class CharacterStage final : public Component, public ClickHandler, public DragHandler
{
public:
    static constexpr size_t Places = 5;
    static constexpr auto World = "Characters"; // the object with its places, anywhere in the scenes

    void Show(size_t slot, Ref<Actor> actor); // instead of who stood there
    void Choose(size_t slot);                 // steps to the front, where the light is, and changes places with who stood there
    void Settle();                            // everybody stands where he was going
    void Present(Ref<Actor> actor);           // alone in the light, until there is none again
    Ref<Object> CreatePosition() const { return _world ? _world->Find("CharacterCreatePosition") : _world; }
    Signal<void(size_t)> Tapped; // the slot of a character

    void Created() override;
    void Activated() override { ShowWorld(true); }
    void Deactivated() override { ShowWorld(false); }
    void Update(float dt) override;
    void PointerClick(const PointerEvent& event) override;
    void BeginDrag(const PointerEvent&) override { _isTurning = true; }
    void Drag(const PointerEvent& event) override;
    void EndDrag(const PointerEvent&) override { _isTurning = false; } // after the click

private:
    struct Figure
    {
        Ref<Actor> actor; // none: an empty slot
        size_t place = 0; // 0: in front
        bool isWalking = false;
        float bright = 0;  // 1: in the light
        bool isNew = true; // nobody has seen it yet
    };
    void ShowWorld(bool shown) const;
    Ref<Object> Place(size_t place) const;
    void Stand(Figure& figure) const; // at its place, at once
    void Walk(Figure& figure) const;
    float Arrive(Figure& figure, float dt) const; // answers where it wants to look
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
