#pragma once
#include "core/MathExtensions.h"
#include "drawing/Camera.h"

// Layers of objects, 0 to 31, and the cameras that see them.
namespace VuriZaz
{
inline void AddLayerToCullingMask(Camera& camera, int layer)
{
    camera.Layers = uint32_t(AddLayerToLayerMask(int32_t(camera.Layers), layer));
}
inline void RemoveLayerFromCullingMask(Camera& camera, int layer)
{
    camera.Layers = uint32_t(RemoveLayerFromLayerMask(int32_t(camera.Layers), layer));
}

// With `includeChildren`, also sets the layer of all objects below that have a component of type T, even of hidden
// ones.
template<class T> void SetLayer(Object& object, int layer, bool includeChildren)
{
    object.Layer = layer;
    if (!includeChildren) return;
    for (const Ref<T>& found : object.AllInChildren<T>(true))
        found->Host()->Layer = layer;
}
inline void SetLayer(Object& object, int layer, bool includeChildren)
{
    object.Layer = layer;
    if (!includeChildren) return;
    for (const auto& child : object.Children())
        SetLayer(*child, layer, true);
}

// An object is on exactly one layer, so there is nothing to add or remove: both put the object on `layer`.
inline void AddLayer(Object& object, int layer, bool includeChildren) { SetLayer(object, layer, includeChildren); }
inline void RemoveLayer(Object& object, int layer, bool includeChildren) { SetLayer(object, layer, includeChildren); }
}
