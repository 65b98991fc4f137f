#pragma once
#include "core/Singleton.h"

namespace GameMain
{
using namespace VuriZaz;

// The object of this component is the parent of all characters, so that they outlive the maps.
class EntityManager final : public SingletonBehaviour<EntityManager>
{
public:
    // The parent for a new character; null = the scene.
    static Ref<Object> Root() { return Instantiated() ? Instance().Host() : Ref<Object>(); }
};
}
