#pragma once
#include "core/Singleton.h"

namespace GameMain
{
using namespace VuriZaz;

// Below its object stand all characters, so that they outlive the maps.
class EntityManager final : public SingletonBehaviour<EntityManager>
{
public:
    static Ref<Object> Root() { return Instantiated() ? Instance().Host() : Ref<Object>(); } // none: they stand in the scene
};
}
