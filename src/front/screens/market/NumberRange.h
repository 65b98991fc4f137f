#pragma once
#include "ui/InputField.h"

namespace GameMain
{
// Keeps a minimum and a maximum field in order, each from 0 to 255. If the player types a minimum above the maximum,
// the maximum follows, and returns to its typed number as soon as that fits again. The same applies the other way
// round.
class NumberRange
{
public:
    void Connect(const Component& owner, Ref<InputField> minField, Ref<InputField> maxField);
    int32_t Min() const { return _min.value; } // 0 for an empty field
    int32_t Max() const { return _max.value; }
    int32_t MinOr(int32_t valueIfEmpty) const { return _min.field->Value().empty() ? valueIfEmpty : Min(); }
    int32_t MaxOr(int32_t valueIfEmpty) const { return _max.field->Value().empty() ? valueIfEmpty : Max(); }

private:
    struct Limit
    {
        Ref<InputField> field;
        std::string typed; // by the player, even while the field shows the other limit
        uint8_t value = 0;
    };
    void OnChanged(Limit& changed, Limit& other, const std::string& text);
    Limit _min, _max;
};
}
