#pragma once
#include "actors/Actor.h"

namespace GameMain
{
// What a person is and wears, as the server names it. An armour of 0 and 1 are plain clothes, an accessory counts from 85000.
struct Outfit
{
    uint32_t Race = 0, Armor = 0, Hair = 0, Weapon = 0, Acce = 0;

    void PutOn(Actor& actor) const;
    static void PlaceAccessory(const Actor& actor); // as large as it shall be
};

// A person whom no entity drives: on a screen, in the list of characters.
Ref<Actor> ShowActor(const std::string& name, Ref<Object> parent, const Outfit& outfit);
}
