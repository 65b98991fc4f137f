#include "scenes/CharacterStage.h"
#include "drawing/Camera.h"
#include "drawing/Model.h"
#include "drawing/Surface.h"
#include "runtime/Clock.h"
#include "sound/SoundSource.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <glm/ext/scalar_constants.hpp>
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
constexpr const char* Models[] = {"warrior-man",  "assassin-woman", "sura-man",   "shaman-woman", "warrior-woman",
                                  "assassin-man", "sura-woman",     "shaman-man", "wolfman"};
constexpr Colour InShade(176, 182, 198), ByFire(255, 206, 150);
constexpr float Seconds = 0.9f;               // from one place to another
constexpr float Aside = 0.1f, Bounce = 0.04f; // who goes keeps to the right by a share of the way, with four steps
constexpr float Quick = 9;                    // shares of what is left that pass in a second
constexpr float High = 1.85f, Wide = 0.3f;    // of a person; half its width is a share of the height
constexpr float DegreesPerHeight = 300;       // of the screen
}

void CharacterStage::Created()
{
    const Ref<Backdrop> backdrop = Host()->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>(World));
    _world = backdrop->World();
    if (!_world) return;
    _light = _world->Find("Light");
    for (const Ref<Drift>& part : _world->AllInChildren<Drift>(true))
        if (part->Host()->Name == "Flame") _fires.push_back(part->Host()->Position());
    for (size_t slot = 0; slot < Places; ++slot) _figures[slot].place = slot;
}

Ref<Object> CharacterStage::Place(const Figure& figure) const { return _world->Find(fmt::format("Place{}", figure.place + 1)); }

void CharacterStage::Show(size_t slot, EnumRace race)
{
    if (!_world || slot >= Places || size_t(race) >= std::size(Models)) return;
    Clear(slot);
    Figure& figure = _figures[slot];
    figure.body = Object::Create(fmt::format("Character{}", slot + 1), _world);
    figure.isNew = true;
    Stand(figure);
    figure.body->Add<ModelView>()->Show(Assets::LoadNow<Model>(fmt::format("models/{}.glb", Models[race])));
}

void CharacterStage::Stand(Figure& figure) const
{
    const Ref<Object> place = Place(figure);
    figure.body->SetPosition(place->Position());
    figure.body->SetRotation(place->Rotation());
    figure.bright = figure.place ? 0 : 1;
    figure.way = 1;
}

void CharacterStage::Clear(size_t slot)
{
    if (slot < Places && _figures[slot].body) Destroy(std::exchange(_figures[slot].body, {}));
}

void CharacterStage::Choose(size_t slot)
{
    slot = std::min(slot, Places - 1);
    if (!_world || slot == _chosen) return;
    Figure &comes = _figures[slot], &goes = *std::ranges::find(_figures, size_t(0), &Figure::place);
    std::swap(comes.place, goes.place);
    for (Figure* figure : {&comes, &goes})
        if (figure->body && figure->isNew) Stand(*figure);
        else if (figure->body) figure->from = figure->body->Position(), figure->way = 0;
    _chosen = slot;
    _turn = 0;
}

void CharacterStage::Move(Figure& figure, float dt) const
{
    const Ref<Object> place = Place(figure);
    const glm::vec3 whole = (place->Position() - figure.from) * glm::vec3(1, 0, 1);
    glm::quat goal = place->Rotation() * FromAngles({0, &figure == &_figures[_chosen] ? _turn : 0, 0});
    if (figure.way < 1)
    {
        figure.way = std::min(figure.way + dt / Seconds, 1.0f);
        const float share = figure.way * figure.way * (3 - 2 * figure.way), arc = std::sin(share * glm::pi<float>());
        glm::vec3 at = figure.from + whole * share + glm::cross(glm::vec3(0, 1, 0), whole) * Aside * arc;
        at.y = place->Position().y + Bounce * std::abs(std::sin(share * 4 * glm::pi<float>()));
        figure.body->SetPosition(at);
        if (figure.way < 0.7f && glm::length(whole) > 0.5f) goal = LookRotation(whole); // who is called back at once doesn't turn round
    }
    figure.body->SetRotation(glm::slerp(figure.body->Rotation(), goal, 1 - std::exp(-Quick * dt)));
}

Colour CharacterStage::LightOn(const Figure& figure) const
{
    const glm::vec3 at = figure.body->Position();
    float warmth = 0;
    for (const glm::vec3& fire : _fires) warmth = std::max(warmth, std::clamp((4.5f - glm::distance(at, fire)) / 3, 0.0f, 1.0f));
    const double time = Clock::Time() + at.x;
    const float flicker = 0.85f + 0.09f * float(std::sin(time * 9.1)) + 0.06f * float(std::sin(time * 23.7));
    return Mix(Mix(InShade, {}, figure.bright), ByFire, warmth * flicker);
}

void CharacterStage::Update(float dt)
{
    if (!_world || !_light) return;
    _light->SetActive(bool(_figures[_chosen].body));
    for (Figure& figure : _figures)
    {
        if (!figure.body) continue;
        figure.isNew = false;
        Move(figure, dt);
        figure.bright = std::lerp(figure.bright, figure.place ? 0.0f : 1.0f, 1 - std::exp(-Quick * 0.5f * dt));
        const Colour light = LightOn(figure);
        for (const Ref<MeshView>& view : figure.body->AllInChildren<MeshView>())
            if (!view->Material->glows) view->Tint = light;
    }
}

void CharacterStage::PointerClick(const PointerEvent& event)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera || _isTurning) return;
    size_t tapped = Places;
    float nearest = Wide; // whose middle the finger is closest to
    for (size_t slot = 0; slot < Places; ++slot)
    {
        const Ref<Object>& body = _figures[slot].body;
        if (!body) continue;
        const glm::vec3 foot = camera->ToSurface(body->Position()), head = camera->ToSurface(body->Position() + glm::vec3(0, High, 0));
        const float off = std::abs(event.position.x - foot.x) / std::max(head.y - foot.y, 1.0f);
        if (event.position.y > foot.y && event.position.y < head.y && off < nearest) tapped = slot, nearest = off;
    }
    if (tapped == Places || tapped == _chosen) return;
    PlayTouch("choose");
    Tapped(tapped);
}

void CharacterStage::Drag(const PointerEvent& event) { _turn -= event.delta.x / float(std::max(Surface::Size().y, 1)) * DegreesPerHeight; }
}
