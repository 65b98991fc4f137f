#pragma once
#include <cstddef>
#include <cstdint>
#include <glm/vec3.hpp>

namespace GameMain
{
// The living particles of one emitter, the oldest first. Each quantity has its own array, so that a curve is evaluated
// for many at once. Emitters reuse each other's memory, so after a while nothing is allocated any more.
class Particles
{
public:
    enum Number : uint8_t {
        PositionX,
        PositionY,
        PositionZ, // in the world, or relative to the emitter if they move with it
        PreviousX,
        PreviousY,
        PreviousZ, // one frame earlier
        StartX,
        StartY,
        StartZ, // the emitter's centre at their birth, around which they rotate
        VelocityX,
        VelocityY,
        VelocityZ, // units a second
        Rotation,
        Turn, // degrees, and degrees a second
        LifeTime,
        Remaining, // seconds
        HalfSizeX,
        HalfSizeY,
        ScaleX,
        ScaleY,
        NumberCount
    };
    // 0xAARRGGBB; texture frame, and above its 8 bits a ParticleTextureAniType.
    enum Word : uint8_t { Color, Frame, WordCount };

    Particles() = default;
    Particles(const Particles&) = delete;
    ~Particles() { Free(); }

    size_t Count() const { return _count; }
    float* operator[](Number n) { return reinterpret_cast<float*>(_room) + n * _capacity + _first; }
    const float* operator[](Number n) const { return reinterpret_cast<const float*>(_room) + n * _capacity + _first; }
    uint32_t* operator[](Word w)
    {
        return reinterpret_cast<uint32_t*>(_room) + (size_t(NumberCount) + w) * _capacity + _first;
    }
    const uint32_t* operator[](Word w) const
    {
        return reinterpret_cast<const uint32_t*>(_room) + (size_t(NumberCount) + w) * _capacity + _first;
    }

    glm::vec3 Get(Number x, size_t i) const
    {
        return {(*this)[x][i], (*this)[Number(x + 1)][i], (*this)[Number(x + 2)][i]};
    }
    void Set(Number x, size_t i, glm::vec3 value)
    {
        (*this)[x][i] = value.x;
        (*this)[Number(x + 1)][i] = value.y;
        (*this)[Number(x + 2)][i] = value.z;
    }

    void Add(size_t count); // appends particles with undefined values
    void RemoveDead();      // whose remaining life is below 0; the others keep their order
    void Clear() { _first = _count = 0; }
    void Free();

    static void FreeUnused(); // frees the memory that no emitter uses

private:
    void MoveTo(std::byte* room, size_t capacity);

    std::byte* _room = nullptr;
    size_t _first = 0, _count = 0, _capacity = 0; // particles before _first have died
};
}
