#pragma once
#include "runtime/Object.h"
#include <span>

// What the gallery can show. To add a page, give it a line in Pages.cpp: a layout file, a function that makes objects, or
// both, the function last.
struct Page
{
    const char* name;
    const char* what;
    const char* layout;                                            // its address, "" for none
    void (*build)(Platform::Ref<Platform::Object> page) = nullptr; // gets the layout's object, or an empty one
};
std::span<const Page> AllPages();

void BuildWidgets(Platform::Ref<Platform::Object> page);
