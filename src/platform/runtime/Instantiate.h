#pragma once
#include "runtime/Object.h"
#include <span>

namespace Platform
{
// Returns a deep copy of an object, as the last child of the parent, or as a root of the active scene. Copies the
// declared fields and the listeners from templates, not those added at run time; references within the tree point into
// the copy. All fields are set before the first hook. With keepLocal the copy keeps its transform relative to the
// parent, else its place in the world. Returns null if the original or the parent is dead.
Ref<Object> Instantiate(Ref<Object> original, Ref<Object> parent = {}, bool keepLocal = true);

// Copies several objects that refer to each other, as roots of the active scene.
void Instantiate(std::span<const std::unique_ptr<Object>> originals);

// Finds an object by a path as in templates and Bind: "A/B" below the root, "." for the root itself.
Ref<Object> FindFrom(const Object& root, std::string_view path);

// Refers `ref` to the object at the path, or to its component. Logs an error and returns false if either is missing.
template<class T> bool Bind(Ref<Object> root, std::string_view path, Ref<T>& ref)
{
    return Detail::Bind(root, path, Detail::TypeOfField<Ref<T>>, &ref);
}
}
