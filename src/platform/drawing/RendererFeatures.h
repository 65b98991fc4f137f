#pragma once
#include <span>
#include <string_view>

namespace Platform
{
// A part of drawing the world that can be switched off.
struct RendererFeature
{
    std::string_view TypeName;
    bool IsActive;
};

class RendererFeatures
{
public:
    static std::span<RendererFeature> All() { return _all; } // in the order in which they are drawn
    static RendererFeature* Find(std::string_view typeName)  // the first one whose name contains `typeName`, or null
    {
        for (RendererFeature& feature : _all)
            if (feature.TypeName.find(typeName) != typeName.npos) return &feature;
        return nullptr;
    }
    static bool IsActive(std::string_view typeName, bool fallback = false)
    {
        const RendererFeature* feature = Find(typeName);
        return feature ? feature->IsActive : fallback;
    }
    static void SetActive(std::string_view typeName, bool isActive)
    {
        if (RendererFeature* feature = Find(typeName)) feature->IsActive = isActive;
    }

private:
    static inline RendererFeature _all[] = {{"HighlightOutlineFeature", true}, {"DebugLinesFeature", false}};
};
}
