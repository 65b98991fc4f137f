#pragma once
#include "net/Wire.h"
#include <cstring>
#include <span>
#include <string>

namespace VuriZaz
{
// Reads packets from received bytes, which it doesn't own. Throws EndOfData if there are too few.
class PacketReader : public Wire<PacketReader>
{
public:
    static constexpr bool Reading = true;

    explicit PacketReader(std::span<const uint8_t> bytes) : _bytes(bytes) {}

    size_t Left() const { return _bytes.size(); } // bytes not read yet
    std::span<const uint8_t> Take(size_t size)    // reads the next bytes without copying them
    {
        if (size > _bytes.size()) throw EndOfData();
        const auto taken = _bytes.first(size);
        _bytes = _bytes.subspan(size);
        return taken;
    }
    void Raw(void* to, size_t size) { std::memcpy(to, Take(size).data(), size); }
    std::string Text(size_t size); // reads a field of `size` bytes, up to its first NUL

private:
    std::span<const uint8_t> _bytes; // not read yet
};
}
