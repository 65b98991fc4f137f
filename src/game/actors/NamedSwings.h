#pragma once
#include "drawing/Drift.h"

namespace GameMain
{
using namespace Platform;

// Selects one of several swings of an object by name. A fishing float has one at rest and one for being pulled down.
class NamedSwings final : public Component
{
public:
    struct Way : Swing
    {
        std::string Name;
        static void Fields(auto& self, auto&& field)
        {
            Swing::Fields(self, field);
            field("Name", self.Name);
        }
    };
    std::vector<Way> Ways;

    void Play(std::string_view name)
    {
        const auto way = std::ranges::find(Ways, name, &Way::Name);
        const Ref<Drift> drift = Host()->Get<Drift>();
        if (way != Ways.end() && drift) drift->Swing = *way;
    }
    static void Fields(auto& self, auto&& field) { field("Way", self.Ways); }
};
}
