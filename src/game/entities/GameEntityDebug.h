#pragma once
#include "entities/GameEntity.h"

namespace GameMain
{
// For developers: changes the equipment of the entity that they assign to Main.
struct GameEntityDebug
{
    static inline Ref<GameEntity> Main;

    static void SetWeapon(uint32_t item) { Main->ChangeWeapon(item); }
    static void SetArmor(uint32_t item) { Main->ChangeArmor(item); }
    static void SetAcce(uint32_t item) { Main->ChangeAcce(item); }
    static void SetHair(uint32_t item) { Main->ChangeHair(item); }
    static void SetShape(uint32_t shape) { Main->SetShape(shape, 0); }
};
}
