#pragma once
#include "ui/InputField.h"

namespace GameMain
{
// A minimum and a maximum field, each from 0 to 255. If one end would pass the other, the other moves along,
// and returns to the typed number as soon as that fits again.
class NumberRange
{
public:
    void Wire(const Component& owner, Ref<InputField> minimum, Ref<InputField> maximum);
    int32_t Min() const { return _ends[0].value; } // 0 for an empty field
    int32_t Max() const { return _ends[1].value; }
    int32_t MinOr(int32_t none) const { return _ends[0].field->Value().empty() ? none : Min(); }
    int32_t MaxOr(int32_t none) const { return _ends[1].field->Value().empty() ? none : Max(); }

private:
    struct End
    {
        Ref<InputField> field;
        std::string typed;
        uint8_t value = 0;
    };
    void OnChanged(size_t end, const std::string& text);
    End _ends[2];
};
}
