#pragma once
#include "drawing/Sway.h"

namespace GameMain
{
using namespace Platform;

// Selects one of several swings of an object by name. A fishing float has one at rest and one for being pulled down.
class NamedSwings final : public Component
{
public:
    struct NamedSwing : Swing
    {
        std::string Name;
        static void Fields(auto& self, auto&& field)
        {
            Swing::Fields(self, field);
            field("Name", self.Name);
        }
    };
    std::vector<NamedSwing> Swings;

    void Play(std::string_view name) // does nothing without such a swing
    {
        const auto swing = std::ranges::find(Swings, name, &NamedSwing::Name);
        const Ref<Sway> sway = Host()->Get<Sway>();
        if (swing != Swings.end() && sway) sway->Swing = *swing;
    }
    static void Fields(auto& self, auto&& field) { field("Way", self.Swings); }
};
}
