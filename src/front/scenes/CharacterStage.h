#pragma once
#include "actors/Outfit.h"
#include "drawing/Backdrop.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
using namespace Platform;

// The characters of an account in a ring of stones, behind the screen that lists them:
//
//     const auto stage = screen->Add<CharacterStage>();
//     stage->Show(0, {.Race = MAIN_RACE_WARRIOR_M, .Armor = 11200});
//     stage->Choose(0);
//
// Where it takes fingers, such as on a `Blank`, a drag turns the chosen one and a tap on another tells who it was.
class CharacterStage final : public Component, public ClickHandler, public DragHandler
{
public:
    static constexpr size_t Places = 5;
    static constexpr auto World = "Backdrop/Characters.xml";

    void Show(size_t slot, const Outfit& outfit); // instead of who stood there
    void Clear(size_t slot);
    void Choose(size_t slot);    // steps to the front, where the light is, and changes places with who stood there
    Signal<void(size_t)> Tapped; // the slot of a character

    void Created() override;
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
    Ref<Object> Place(const Figure& figure) const;
    void Stand(Figure& figure) const; // at its place, at once
    void Walk(Figure& figure) const;
    float Arrive(Figure& figure, float dt) const; // answers where it wants to look
    void Move(Figure& figure, float dt) const;
    Colour LightOn(const Figure& figure) const;

    Ref<Object> _world, _light;
    std::vector<glm::vec3> _fires;
    Figure _figures[Places]; // by slot
    size_t _chosen = 0;
    float _turn = 0; // of the chosen one, in degrees
    bool _isTurning = false;
};
}
