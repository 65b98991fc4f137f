#pragma once
#include "ui/PointerEvents.h"
#include "ui/Rectangle.h"

namespace Platform
{
// Shows a text beside its object while a finger rests on it.
class Tooltip : public Component, public LongPressHandler
{
public:
    std::string Text;
    virtual std::string TextNow() const { return Text; } // override it to get the text from elsewhere
    bool IsShown() const { return bool(_shown); }

    void LongPress(const PointerEvent&) override;
    void LongPressEnd(const PointerEvent&) override { Destroy(_shown); }
    void Deactivated() override { Destroy(_shown); }
    static void Fields(auto& self, auto&& field) { field("Text", self.Text); }

private:
    Ref<Object> _shown;
};
}
