#pragma once
#include "ui/Rectangle.h"

namespace Platform
{
// Shows short messages that disappear by themselves, each a copy of the template.
class Toast final : public Component
{
public:
    Ref<Object> Template; // a hidden child with a Label on the object or below
    float Seconds = 2;    // until a message has disappeared

    Ref<Object> Show(const std::string& text); // null without a template
    void FieldsSet() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Template", self.Template);
        field("Seconds", self.Seconds);
    }
    static void Operations(auto&& operation) { operation("Show", &Toast::Show); }
};
}
