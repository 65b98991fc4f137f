#include "screens/market/NumberRange.h"
#include "runtime/Fields.h"

namespace GameMain
{
namespace
{
uint8_t ParseByte(const std::string& text) // 0 if the text isn't a number from 0 to 255
{
    uint8_t number = 0;
    return ReadField(text, number) ? number : uint8_t(0);
}
}

void NumberRange::Connect(const Component& owner, Ref<InputField> minField, Ref<InputField> maxField)
{
    _min.field = minField;
    _max.field = maxField;
    minField->Changed.Add(owner, [this](const std::string& text) { OnChanged(_min, _max, text); });
    maxField->Changed.Add(owner, [this](const std::string& text) { OnChanged(_max, _min, text); });
}

void NumberRange::OnChanged(Limit& changed, Limit& other, const std::string& text)
{
    const std::string latinText = ToLatin1(text); // accepts digits of other scripts, too
    changed.value = ParseByte(latinText);
    changed.typed = changed.value || text.empty() ? latinText : "0";
    if (changed.typed != text) changed.field->SetQuiet(changed.typed);

    const uint8_t typedOther = ParseByte(other.typed);
    const bool isInOrder = &changed == &_max ? typedOther <= changed.value : typedOther >= changed.value;
    other.value = isInOrder ? typedOther : changed.value;
    const std::string otherText = isInOrder ? other.typed : fmt::to_string(other.value);
    if (otherText != other.field->Value()) other.field->SetQuiet(otherText);
}
}
