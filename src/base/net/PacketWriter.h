#pragma once
#include "net/Wire.h"
#include <string_view>
#include <vector>

namespace VuriZaz
{
// Writes packets into bytes that it owns.
class PacketWriter : public Wire<PacketWriter>
{
public:
    static constexpr bool Reading = false;

    size_t Size() const { return _bytes.size(); }
    std::vector<uint8_t>& Bytes() { return _bytes; }
    void Raw(const void* from, size_t size)
    {
        const auto* bytes = static_cast<const uint8_t*>(from);
        _bytes.insert(_bytes.end(), bytes, bytes + size);
    }
    // Writes a field of `size` bytes, filled up with NULs. Throws a PacketError if the text has more than `maxLength`
    // characters.
    void Text(std::string_view text, size_t size, size_t maxLength);

private:
    std::vector<uint8_t> _bytes;
};
}
