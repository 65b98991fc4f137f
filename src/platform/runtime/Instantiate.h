#pragma once
#include "runtime/Object.h"
#include <span>

namespace Platform
{
// A deep copy of an object, as the last child of the parent, or as a root of the active scene. Copies the declared fields
// and the listeners of templates, not those added at run time; references within the tree point into the copy. All fields
// are set before the first hook. With keepLocal the copy stands to its parent as the original does to its own, else it
// stands where the original stands. None when the original or the parent is dead.
Ref<Object> Instantiate(Ref<Object> original, Ref<Object> parent = {}, bool keepLocal = true);

// Several that refer to each other, as roots of the active scene.
void Instantiate(std::span<const std::unique_ptr<Object>> originals);

// As templates and Bind write it: "A/B" below the root, "." the root itself.
Ref<Object> FindFrom(const Object& root, std::string_view path);

// Finds what a screen needs: the object at the path, or its component. False, with an error line, when either is missing.
template<class T> bool Bind(Ref<Object> root, std::string_view path, Ref<T>& ref) { return Detail::Bind(root, path, Detail::TypeOfField<Ref<T>>, &ref); }
}
