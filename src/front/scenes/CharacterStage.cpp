#include "scenes/CharacterStage.h"
#include "drawing/Camera.h"
#include "drawing/Drift.h"
#include "drawing/MeshView.h"
#include "drawing/Surface.h"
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
constexpr Colour InShade(176, 182, 198), ByFire(255, 206, 150);
constexpr float Hurry = 1.8f;               // how much faster the characters walk than elsewhere
constexpr float Aside = 0.5f, Near = 0.25f; // walkers keep this far to the right; closer than Near, they have arrived
constexpr float Quick = 9;                  // rate at which movements approach their end, per second
constexpr float High = 1.85f, Wide = 0.3f;  // height of a character; half its width as a share of the height
constexpr float DegreesPerHeight = 300;     // turned by a drag over the height of the screen
}

void CharacterStage::Created()
{
    _world = Scene::Find(World);
    if (!_world) return;
    _light = _world->Find("Light");
    for (const Ref<Drift>& part : _world->AllInChildren<Drift>(true))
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
    actor->SetMoveSpeed(Hurry);
    Stand(figure);
    // Not all in step.
    actor->InterceptMotion(EnumMotionPushType::MOTION_TYPE_LOOP, NAME_INTRO_WAIT, 0.1f, 0, 1 + 0.04f * float(slot));
}

void CharacterStage::Stand(Figure& figure) const
{
    const Ref<Object> place = Place(figure.place);
    figure.actor->SetPixelPosition(place->Position());
    figure.actor->SetRotation(place->Angles().y);
    figure.actor->SetAdvancingRotation(place->Angles().y);
    figure.bright = figure.place ? 0 : 1;
    figure.isWalking = false;
}

void CharacterStage::Choose(size_t slot)
{
    slot = std::min(slot, Places - 1);
    if (!_world) return;
    for (size_t place = 0; place < Places; ++place)
        Place(place)->Find("Camera")->SetActive(place == slot);
    if (slot == _chosen) return;
    Figure &comes = _figures[slot], &goes = *std::ranges::find(_figures, size_t(0), &Figure::place);
    std::swap(comes.place, goes.place);
    for (Figure* figure : {&comes, &goes})
        if (figure->actor && figure->isNew)
            Stand(*figure);
        else if (figure->actor)
            Walk(*figure);
    _chosen = slot;
    _turn = 0;
}

void CharacterStage::Settle()
{
    for (Figure& figure : _figures)
        if (figure.actor && figure.isWalking)
        {
            Stand(figure);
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

void CharacterStage::Walk(Figure& figure) const
{
    figure.isWalking = true;
    figure.actor->Move();
}

float CharacterStage::Arrive(Figure& figure, float dt) const
{
    const Ref<Object> place = Place(figure.place);
    const glm::vec3 at = figure.actor->GetInternalPosition();
    glm::vec3 way = place->Position() - at;
    const float length = glm::length(glm::vec2(way.x, way.z));
    if (figure.isWalking && length < Near)
    {
        figure.isWalking = false;
        figure.actor->InterceptOnceMotion(figure.place ? NAME_INTRO_NOT_SELECTED : NAME_INTRO_SELECTED, 0.25f, 0, 1);
    }
    if (!figure.isWalking)
    {
        figure.actor->SetPixelPosition(at + way * (1 - std::exp(-Quick * dt)));
        return place->Angles().y + (&figure == &_figures[_chosen] ? _turn : 0);
    }
    figure.actor->SetPixelPosition({at.x, place->Position().y, at.z});
    way += glm::cross(glm::vec3(0, 1, 0), way) / length * std::min(Aside, length / 2);
    return glm::degrees(std::atan2(-way.x, -way.z));
}

void CharacterStage::Move(Figure& figure, float dt) const
{
    const float rotation = figure.actor->GetRotation();
    const float turn = std::remainder(Arrive(figure, dt) - rotation, 360.0f) * (1 - std::exp(-Quick * dt));
    figure.actor->SetRotation(rotation + turn);
    figure.actor->SetAdvancingRotation(rotation + turn);
}

void CharacterStage::Illuminate(Actor& actor, float bright) const
{
    const glm::vec3 at = actor.GetPosition();
    float warmth = 0;
    for (const glm::vec3& fire : _fires)
        warmth = std::max(warmth, std::clamp((4.5f - glm::distance(at, fire)) / 3, 0.0f, 1.0f));
    const double time = Clock::Time() + at.x;
    const float flicker = 0.85f + 0.09f * float(std::sin(time * 9.1)) + 0.06f * float(std::sin(time * 23.7));
    const Colour light = Mix(Mix(InShade, {}, bright), ByFire, warmth * flicker);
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
        Move(figure, dt);
        figure.bright = std::lerp(figure.bright, figure.place ? 0.0f : 1.0f, 1 - std::exp(-Quick * 0.5f * dt));
        Illuminate(*figure.actor, figure.bright);
    }
}

void CharacterStage::UpdatePresented()
{
    const Ref<Object> place = CreatePosition();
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
    size_t tapped = Places;
    float nearest = Wide; // smallest distance between the finger and a character's middle
    for (size_t slot = 0; slot < Places; ++slot)
    {
        const Ref<Actor>& actor = _figures[slot].actor;
        if (!actor) continue;
        const glm::vec3 foot = camera->ToSurface(actor->GetPosition()),
                        head = camera->ToSurface(actor->GetPosition() + glm::vec3(0, High, 0));
        const float off = std::abs(event.position.x - foot.x) / std::max(head.y - foot.y, 1.0f);
        if (event.position.y > foot.y && event.position.y < head.y && off < nearest)
        {
            tapped = slot;
            nearest = off;
        }
    }
    if (tapped == Places || tapped == _chosen) return;
    PlayTouch("choose");
    Tapped(tapped);
}

void CharacterStage::Drag(const PointerEvent& event)
{
    _turn -= event.delta.x / float(std::max(Surface::Size().y, 1)) * DegreesPerHeight;
}
}
