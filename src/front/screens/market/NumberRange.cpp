#include "screens/market/NumberRange.h"
#include "runtime/Fields.h"

namespace GameMain
{
namespace
{
uint8_t NumberIn(const std::string& text)
{
    uint8_t number = 0;
    return ReadField(text, number) ? number : uint8_t(0);
}
}

void NumberRange::Wire(const Component& owner, Ref<InputField> minimum, Ref<InputField> maximum)
{
    _ends[0].field = minimum;
    _ends[1].field = maximum;
    for (size_t end = 0; end < 2; ++end)
        _ends[end].field->Changed.Add(owner, [this, end](const std::string& text) { OnChanged(end, text); });
}

void NumberRange::OnChanged(size_t end, const std::string& text)
{
    End &changed = _ends[end], &other = _ends[1 - end];
    const std::string plain = ToLatin1(text); // accepts digits of other scripts, too
    changed.value = NumberIn(plain);
    changed.typed = changed.value || text.empty() ? plain : "0";
    if (changed.typed != text) changed.field->SetQuiet(changed.typed);

    const uint8_t wanted = NumberIn(other.typed);
    const bool fits = end ? wanted <= changed.value : wanted >= changed.value;
    other.value = fits ? wanted : changed.value;
    const std::string shown = fits ? other.typed : fmt::to_string(other.value);
    if (shown != other.field->Value()) other.field->SetQuiet(shown);
}
}
