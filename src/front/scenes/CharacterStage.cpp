#include "scenes/CharacterStage.h"
#include "drawing/Camera.h"
#include "drawing/MeshView.h"
#include "drawing/Surface.h"
#include "drawing/Sway.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "sound/SoundSource.h"
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
constexpr Colour ShadeColour(176, 182, 198), FireColour(255, 206, 150);
constexpr float WalkSpeed = 1.8f;        // how much faster the characters walk than elsewhere
constexpr float MaxSidestep = 0.5f;      // units that walkers keep to the right, so that two don't collide
constexpr float ArrivalDistance = 0.25f; // units
constexpr float SettleRate = 9;          // rate at which movements approach their end, per second
constexpr float CharacterHeight = 1.85f; // units
constexpr float TapWidth = 0.3f;         // half the width of a character, as a share of the height
constexpr float DegreesPerHeight = 300;  // turned by a drag over the height of the screen

// Share of the remaining distance that a movement covers in `dt` seconds.
float SettleShare(float dt) { return 1 - std::exp(-SettleRate * dt); }
}

void CharacterStage::Created()
{
    _world = Scene::Find(World);
    if (!_world) return;
    _world->Find("Camera")->SetActive(true); // off in the template, which loading pictures show from elsewhere
    _light = _world->Find("Light");
    for (const Ref<Sway>& part : _world->AllInChildren<Sway>(true))
        if (part->Host()->Name == "Flame") _fires.push_back(part->Host()->Position());
    for (size_t slot = 0; slot < Places; ++slot)
        _figures[slot].place = slot;
}

void CharacterStage::ShowWorld(bool shown) const
{
    if (_world) _world->SetActive(shown);
}

Ref<Object> CharacterStage::Place(size_t place) const
{
    return _world->Find(fmt::format("CharacterPosition{}", place));
}

void CharacterStage::Show(size_t slot, Ref<Actor> actor)
{
    if (!_world || slot >= Places) return;
    Figure& figure = _figures[slot];
    figure.actor = actor;
    figure.isNew = true;
    if (!actor) return;
    actor->Host()->SetActive(!_presented);
    actor->SetWalkMode();
    actor->SetMoveSpeed(WalkSpeed);
    MoveToPlace(figure);
    // Each slot has another speed, so that the characters don't all move in step.
    actor->InterceptMotion(EnumMotionPushType::MOTION_TYPE_LOOP, NAME_INTRO_WAIT, 0.1f, 0, 1 + 0.04f * float(slot));
}

void CharacterStage::MoveToPlace(Figure& figure) const
{
    const Ref<Object> place = Place(figure.place);
    figure.actor->SetPixelPosition(place->Position());
    figure.actor->SetRotation(place->Angles().y);
    figure.actor->SetAdvancingRotation(place->Angles().y);
    figure.brightness = figure.place ? 0 : 1;
    figure.isWalking = false;
}

void CharacterStage::Choose(size_t slot)
{
    slot = std::min(slot, Places - 1);
    if (!_world) return;
    if (slot == _chosen) return;
    Figure& chosen = _figures[slot];
    Figure& previous = *std::ranges::find(_figures, size_t(0), &Figure::place);
    std::swap(chosen.place, previous.place);
    for (Figure* figure : {&chosen, &previous})
        if (figure->actor && figure->isNew)
            MoveToPlace(*figure);
        else if (figure->actor)
            StartWalking(*figure);
    _chosen = slot;
    _turn = 0;
}

void CharacterStage::Settle()
{
    for (Figure& figure : _figures)
        if (figure.actor && figure.isWalking)
        {
            MoveToPlace(figure);
            figure.actor->InterceptLoopMotion(NAME_INTRO_WAIT, 0);
        }
}

void CharacterStage::Present(Ref<Actor> actor)
{
    _presented = actor;
    for (const Figure& figure : _figures)
        if (figure.actor) figure.actor->Host()->SetActive(!actor);
    if (!actor) _turn = 0;
}

void CharacterStage::StartWalking(Figure& figure) const
{
    figure.isWalking = true;
    figure.actor->Move();
}

float CharacterStage::UpdatePosition(Figure& figure, float dt) const
{
    const Ref<Object> place = Place(figure.place);
    const glm::vec3 position = figure.actor->GetInternalPosition(), offset = place->Position() - position;
    const float distance = glm::length(glm::vec2(offset.x, offset.z));
    if (figure.isWalking && distance < ArrivalDistance)
    {
        figure.isWalking = false;
        figure.actor->InterceptOnceMotion(figure.place ? NAME_INTRO_NOT_SELECTED : NAME_INTRO_SELECTED, 0.25f, 0, 1);
    }
    if (!figure.isWalking)
    {
        figure.actor->SetPixelPosition(position + offset * SettleShare(dt));
        return place->Angles().y + (&figure == &_figures[_chosen] ? _turn : 0);
    }
    figure.actor->SetPixelPosition({position.x, place->Position().y, position.z}); // the walk itself moves the actor
    const glm::vec3 right = glm::cross(glm::vec3(0, 1, 0), offset) / distance;
    const glm::vec3 direction = offset + right * std::min(MaxSidestep, distance / 2);
    return glm::degrees(std::atan2(-direction.x, -direction.z)); // 0 degrees looks along -z, 90 along -x
}

void CharacterStage::UpdateFigure(Figure& figure, float dt) const
{
    const float rotation = figure.actor->GetRotation(), targetRotation = UpdatePosition(figure, dt);
    const float turn = std::remainder(targetRotation - rotation, 360.0f) * SettleShare(dt);
    figure.actor->SetRotation(rotation + turn);
    figure.actor->SetAdvancingRotation(rotation + turn);
}

// Tints the actor: white in the light, bluish in the shade, and flickering orange near a fire.
void CharacterStage::Illuminate(Actor& actor, float brightness) const
{
    constexpr float FireRange = 4.5f, FireFade = 3; // units; the light fades out over the last FireFade
    const glm::vec3 position = actor.GetPosition();
    float warmth = 0;
    for (const glm::vec3& fire : _fires)
        warmth = std::max(warmth, std::clamp((FireRange - glm::distance(position, fire)) / FireFade, 0.0f, 1.0f));
    const double time = Clock::Time() + position.x; // so that characters don't flicker together
    const float flicker = 0.85f + 0.09f * float(std::sin(time * 9.1)) + 0.06f * float(std::sin(time * 23.7));
    const Colour light = Mix(Mix(ShadeColour, {}, brightness), FireColour, warmth * flicker);
    for (const Ref<MeshView>& view : actor.Host()->AllInChildren<MeshView>())
        if (!view->Material->glows) view->Tint = light;
}

void CharacterStage::Update(float dt)
{
    if (!_world || !_light) return;
    _light->SetActive(_presented || _figures[_chosen].actor);
    if (_presented) return UpdatePresented();
    for (Figure& figure : _figures)
    {
        if (!figure.actor) continue;
        figure.isNew = false;
        UpdateFigure(figure, dt);
        const float targetBrightness = figure.place ? 0 : 1;
        figure.brightness = std::lerp(figure.brightness, targetBrightness, SettleShare(dt / 2)); // at half the speed
        Illuminate(*figure.actor, figure.brightness);
    }
}

void CharacterStage::UpdatePresented()
{
    const Ref<Object> place = PreviewPlace();
    const float rotation = place->Angles().y + _turn;
    _presented->SetPixelPosition(place->Position()); // a skill may have moved it
    _presented->SetRotation(rotation);
    _presented->SetAdvancingRotation(rotation);
    Illuminate(*_presented, 1);
}

void CharacterStage::PointerClick(const PointerEvent& event)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera || _isTurning || _presented) return;
    size_t tapped = Places;   // none
    float nearest = TapWidth; // distance between the finger and a character's middle, as a share of the height
    for (size_t slot = 0; slot < Places; ++slot)
    {
        const Ref<Actor>& actor = _figures[slot].actor;
        if (!actor) continue;
        const glm::vec3 foot = camera->ToSurface(actor->GetPosition()),
                        head = camera->ToSurface(actor->GetPosition() + glm::vec3(0, CharacterHeight, 0));
        const float distance = std::abs(event.position.x - foot.x) / std::max(head.y - foot.y, 1.0f);
        if (event.position.y > foot.y && event.position.y < head.y && distance < nearest)
        {
            tapped = slot;
            nearest = distance;
        }
    }
    if (tapped == Places || tapped == _chosen) return;
    PlayTouchSound("choose");
    Tapped(tapped);
}

void CharacterStage::Drag(const PointerEvent& event)
{
    _turn -= event.delta.x / float(std::max(Surface::Size().y, 1)) * DegreesPerHeight;
}
}
