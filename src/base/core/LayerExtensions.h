#pragma once
#include "core/MathExtensions.h"
#include "drawing/Camera.h"

// Layers 0 to 31 of objects, and who sees them.
namespace VuriZaz
{
inline void AddLayerToCullingMask(Camera& camera, int layer) { camera.Layers = uint32_t(AddLayerToLayerMask(int32_t(camera.Layers), layer)); }
inline void RemoveLayerFromCullingMask(Camera& camera, int layer) { camera.Layers = uint32_t(RemoveLayerFromLayerMask(int32_t(camera.Layers), layer)); }

// With children: of all objects from here down that have a component of type T, hidden ones too.
template<class T> void SetLayer(Object& object, int layer, bool includeChildren)
{
    object.Layer = layer;
    if (!includeChildren) return;
    for (const Ref<T>& found : object.AllInChildren<T>(true)) found->Host()->Layer = layer;
}
inline void SetLayer(Object& object, int layer, bool includeChildren) // of all objects
{
    object.Layer = layer;
    if (!includeChildren) return;
    for (const auto& child : object.Children()) SetLayer(*child, layer, true);
}

// An object is on one layer, so both put it there.
inline void AddLayer(Object& object, int layer, bool includeChildren) { SetLayer(object, layer, includeChildren); }
inline void RemoveLayer(Object& object, int layer, bool includeChildren) { SetLayer(object, layer, includeChildren); }
}
