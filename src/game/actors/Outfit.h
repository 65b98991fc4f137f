#pragma once
#include "actors/Actor.h"

namespace GameMain
{
// The race and equipment of a person, as sent by the server. Armour and weapon are item IDs, but armour 0 and 1 are
// plain clothes. Hair is a number in the race's file. An accessory is its item ID minus 85000.
struct Outfit
{
    uint32_t Race = 0, Armor = 0, Hair = 0, Weapon = 0, Acce = 0;

    void ApplyTo(Actor& actor) const;
    static void ScaleAccessory(const Actor& actor); // their models are too large
};

// Creates an actor without an entity, for example for a screen or the character selection.
Ref<Actor> CreateDisplayActor(const std::string& name, Ref<Object> parent, const Outfit& outfit);
}
