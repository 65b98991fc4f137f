#pragma once
#include "core/Singleton.h"

namespace GameMain
{
using namespace VuriZaz;

// Its object is the parent of all characters, so that they outlive the maps.
class EntityManager final : public SingletonBehaviour<EntityManager>
{
public:
    // Null = characters belong to the scene.
    static Ref<Object> Root() { return Instantiated() ? Instance().Host() : Ref<Object>(); }
};
}
