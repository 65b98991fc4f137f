#include "effects/Curves.h"
#include "runtime/Fields.h"
#include "text/TrimAscii.h"

namespace GameMain
{
namespace
{
using Platform::ReadField;

// Removes the text up to the next separator from the front, and returns it without surrounding spaces.
std::string_view TakeUpTo(std::string_view& text, char separator)
{
    text = Platform::TrimAscii(text);
    const size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = Platform::TrimAscii(text.substr(0, end));
    text = Platform::TrimAscii(text.substr(std::min(end + 1, text.size())));
    return part;
}

bool ReadNumber(std::string_view& text, float& value)
{
    return ReadField(TakeUpTo(text, ' '), value) && std::abs(value) <= MaxValue;
}
bool ReadPosition(std::string_view& text, glm::vec3& value)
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
    if (!ReadPosition(text, key.position)) return false;
    if (text.empty()) return true;
    key.movingType = MOVING_TYPE_BEZIER_CURVE;
    return ReadPosition(text, key.controlPoint) && text.empty();
}

template<class Key> bool ReadKeys(std::string_view text, Keys<Key>& value)
{
    Keys<Key> keys;
    bool hasMore = text.find_first_not_of(" \t\r\n") != text.npos;
    while (hasMore)
    {
        hasMore = text.find(',') != text.npos;
        std::string_view keyText = TakeUpTo(text, ',');
        Key key{};
        if (!ReadNumber(keyText, key.time) || !ReadValue(keyText, key)) return false;
        const bool isInOrder = keys.empty() || key.time >= keys.back().time;
        if (!isInOrder) return false;
        keys.push_back(key);
    }
    value = std::move(keys);
    return true;
}
}

bool ReadField(std::string_view text, Curve& value) { return ReadKeys(text, value); }
bool ReadField(std::string_view text, ColorCurve& value) { return ReadKeys(text, value); }
bool ReadField(std::string_view text, PositionCurve& value) { return ReadKeys(text, value); }
}
