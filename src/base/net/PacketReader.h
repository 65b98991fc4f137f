#pragma once
#include "net/Wire.h"
#include <cstring>
#include <span>
#include <string>

namespace VuriZaz
{
// Reads records from the bytes of a packet, which it doesn't own.
class PacketReader : public Wire<PacketReader>
{
public:
    static constexpr bool Reading = true;

    explicit PacketReader(std::span<const uint8_t> bytes) : _bytes(bytes) {}

    size_t Left() const { return _bytes.size(); }
    std::span<const uint8_t> Take(size_t size)
    {
        if (size > _bytes.size()) throw EndOfData();
        const auto taken = _bytes.first(size);
        _bytes = _bytes.subspan(size);
        return taken;
    }
    void Raw(void* to, size_t size) { std::memcpy(to, Take(size).data(), size); }
    std::string Text(size_t size); // reads a field of `size` bytes, up to its first NUL

private:
    std::span<const uint8_t> _bytes;
};
}
