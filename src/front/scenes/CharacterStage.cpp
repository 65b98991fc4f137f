#include "scenes/CharacterStage.h"
#include "drawing/Model.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace GameMain
{
namespace
{
constexpr const char* Models[] = {"warrior-man",  "assassin-woman", "sura-man",   "shaman-woman", "warrior-woman",
                                  "assassin-man", "sura-woman",     "shaman-man", "wolfman"};
constexpr Colour InShade(176, 182, 198); // who isn't chosen
constexpr float Quick = 5;               // shares of what is left that pass in a second
}

void CharacterStage::Created()
{
    const Ref<Backdrop> backdrop = Host()->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>(World));
    _world = backdrop->World();
    if (!_world) return;
    _eye = _world->Find("Eye");
    _light = _world->Find("Light");
    Choose(0);
    if (_eye) _eye->SetRotation(LookAt(0));
}

Ref<Object> CharacterStage::Place(size_t slot) const { return _world && slot < Places ? _world->Find(fmt::format("Place{}", slot + 1)) : Ref<Object>(); }

void CharacterStage::Show(size_t slot, EnumRace race)
{
    const Ref<Object> place = Place(slot);
    if (!place || size_t(race) >= std::size(Models)) return;
    Clear(slot);
    Object::Create("Character", place)->Add<ModelView>()->Show(Assets::LoadNow<Model>(fmt::format("models/{}.glb", Models[race])));
}

void CharacterStage::Clear(size_t slot)
{
    const Ref<Object> place = Place(slot), character = place ? place->Find("Character") : place;
    if (character) Destroy(character);
}

void CharacterStage::Choose(size_t slot) { _chosen = std::min(slot, Places - 1); }

glm::quat CharacterStage::LookAt(size_t slot) const
{
    const glm::vec3 goal = Place(slot)->Position() + glm::vec3(0, 1.11f, 1);
    return LookRotation(goal - _world->Find(fmt::format("Eyes/{}", slot + 1))->Position());
}

void CharacterStage::Update(float dt)
{
    if (!_world || !_eye || !_light) return;
    const float share = 1 - std::exp(-Quick * dt);
    const Ref<Object> chosen = Place(_chosen);
    _eye->SetPosition(glm::mix(_eye->Position(), _world->Find(fmt::format("Eyes/{}", _chosen + 1))->Position(), share * 0.6f));
    _eye->SetRotation(glm::slerp(_eye->Rotation(), LookAt(_chosen), share * 0.6f));
    _light->SetPosition(chosen->Position());
    _light->SetActive(bool(chosen->Find("Character")));
    for (size_t slot = 0; slot < Places; ++slot)
    {
        _bright[slot] = std::lerp(_bright[slot], slot == _chosen ? 1.0f : 0.0f, share);
        for (const Ref<MeshView>& view : Place(slot)->AllInChildren<MeshView>()) view->Tint = Mix(InShade, {}, _bright[slot]);
    }
}
}
