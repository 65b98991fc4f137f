#include "effects/Curves.h"
#include "runtime/Fields.h"

namespace GameMain
{
namespace
{
using Platform::ReadField;

// Removes the text up to the next `mark` from the front, and returns it without surrounding spaces.
std::string_view Take(std::string_view& text, char mark)
{
    const auto trim = [](std::string_view part) {
        const size_t first = part.find_first_not_of(" \t\r\n");
        return first == part.npos ? std::string_view()
                                  : part.substr(first, part.find_last_not_of(" \t\r\n") - first + 1);
    };
    text = trim(text);
    const size_t end = std::min(text.find(mark), text.size());
    const std::string_view part = trim(text.substr(0, end));
    text = trim(text.substr(std::min(end + 1, text.size())));
    return part;
}

bool ReadNumber(std::string_view& text, float& value)
{
    return ReadField(Take(text, ' '), value) && std::abs(value) <= LargestValue;
}
bool ReadPlace(std::string_view& text, glm::vec3& value)
{
    return ReadNumber(text, value.x) && ReadNumber(text, value.y) && ReadNumber(text, value.z);
}

bool ReadValue(std::string_view text, ParticleKeyFrame& key) { return ReadNumber(text, key.value) && text.empty(); }
bool ReadValue(std::string_view text, ColorOverTime& key)
{
    Colour colour;
    if (!ReadField(text, colour)) return false;
    key.color = uint32_t(colour.a) << 24 | uint32_t(colour.r) << 16 | uint32_t(colour.g) << 8 | colour.b;
    return true;
}
bool ReadValue(std::string_view text, PositionOverTime& key)
{
    if (!ReadPlace(text, key.position)) return false;
    if (text.empty()) return true;
    key.movingType = MOVING_TYPE_BEZIER_CURVE;
    return ReadPlace(text, key.controlPoint) && text.empty();
}

template<class Key> bool ReadKeys(std::string_view text, Keys<Key>& value)
{
    Keys<Key> read;
    for (bool more = text.find_first_not_of(" \t\r\n") != text.npos; more;)
    {
        more = text.find(',') != text.npos;
        std::string_view one = Take(text, ',');
        Key key{};
        if (!ReadNumber(one, key.time) || !ReadValue(one, key) || (!read.empty() && key.time < read.back().time))
            return false;
        read.push_back(key);
    }
    value = std::move(read);
    return true;
}
}

bool ReadField(std::string_view text, Curve& value) { return ReadKeys(text, value); }
bool ReadField(std::string_view text, ColorCurve& value) { return ReadKeys(text, value); }
bool ReadField(std::string_view text, PositionCurve& value) { return ReadKeys(text, value); }
}
