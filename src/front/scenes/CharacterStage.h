#pragma once
#include "core/Enumerations.h"
#include "drawing/Backdrop.h"

namespace GameMain
{
using namespace Platform;

// The characters of an account in a ring of stones, behind the screen that lists them:
//
//     const auto stage = screen->Add<CharacterStage>();
//     stage->Show(0, MAIN_RACE_WARRIOR_M);
//     stage->Choose(0);
class CharacterStage final : public Component
{
public:
    static constexpr size_t Places = 5;
    static constexpr auto World = "Backdrop/Characters.xml";

    void Show(size_t slot, EnumRace race); // instead of who stood there
    void Clear(size_t slot);
    void Choose(size_t slot); // the light falls on it and the eye goes there; an empty place has no light

    void Created() override;
    void Update(float dt) override;

private:
    Ref<Object> Place(size_t slot) const;
    glm::quat LookAt(size_t slot) const;

    Ref<Object> _world, _eye, _light;
    size_t _chosen = 0;
    float _bright[Places] = {}; // 0 to 1
};
}
