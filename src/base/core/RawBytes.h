#pragma once
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>
#include <vector>

// Converts lists of plain values to their bytes in memory, and back.
namespace VuriZaz
{
template<class T>
concept PlainValue = std::is_trivially_copyable_v<T>;

template<PlainValue T> std::vector<uint8_t> ToRawBytes(const std::vector<T>& buffer)
{
    const auto bytes = std::as_bytes(std::span(buffer));
    return {reinterpret_cast<const uint8_t*>(bytes.data()),
            reinterpret_cast<const uint8_t*>(bytes.data()) + bytes.size()};
}

// Copies whole elements only, and no more than `buffer` has room for.
template<PlainValue T> void CopyFromRawBytes(std::vector<T>& buffer, std::span<const uint8_t> bytes)
{
    const size_t count = std::min(buffer.size(), bytes.size() / sizeof(T));
    if (count) std::memcpy(buffer.data(), bytes.data(), count * sizeof(T));
}

template<PlainValue T> std::vector<T> FromRawBytes(std::span<const uint8_t> bytes)
{
    std::vector<T> buffer(bytes.size() / sizeof(T));
    CopyFromRawBytes(buffer, bytes);
    return buffer;
}
}
