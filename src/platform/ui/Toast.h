#pragma once
#include "ui/Rectangle.h"

namespace Platform
{
// Short messages that go away by themselves, each a copy of the template.
class Toast final : public Component
{
public:
    Ref<Object> Template; // a child, hidden, with a Label on itself or below
    float Seconds = 2;

    Ref<Object> Show(const std::string& text); // none without a template
    void FieldsSet() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Template", self.Template);
        field("Seconds", self.Seconds);
    }
    static void Operations(auto&& operation) { operation("Show", &Toast::Show); }
};
}
