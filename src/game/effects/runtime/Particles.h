#pragma once
#include <cstddef>
#include <cstdint>
#include <glm/vec3.hpp>

namespace GameMain
{
// The living particles of one emitter, the oldest first. Each property has an array of its own, so that a curve can be
// evaluated for many particles at once. Emitters reuse each other's memory, so after a while nothing is allocated any
// more.
//
//     particles[Particles::Rotation][i]          the rotation of particle i
//     particles.Get(Particles::PositionX, i)     its position; properties X, Y and Z always follow each other
class Particles
{
public:
    enum FloatField : uint8_t {
        // In the world, or relative to the emitter if they move with it.
        PositionX,
        PositionY,
        PositionZ,
        // The position one frame earlier.
        PreviousX,
        PreviousY,
        PreviousZ,
        // The emitter's centre at their birth, around which they rotate.
        StartX,
        StartY,
        StartZ,
        // Units a second.
        VelocityX,
        VelocityY,
        VelocityZ,

        Rotation,      // degrees
        RotationSpeed, // degrees a second
        LifeTime,      // seconds from birth to death
        Remaining,     // seconds
        HalfSizeX,
        HalfSizeY,
        ScaleX,
        ScaleY,
        FloatFieldCount
    };
    enum IntField : uint8_t {
        Color, // 0xAARRGGBB
        Frame, // bits 0 to 7: texture frame; above: ParticleTextureAniType
        IntFieldCount
    };

    Particles() = default;
    Particles(const Particles&) = delete;
    ~Particles() { Free(); }

    size_t Count() const { return _count; }
    float* operator[](FloatField field) { return reinterpret_cast<float*>(_memory) + Offset(field); }
    const float* operator[](FloatField field) const { return reinterpret_cast<const float*>(_memory) + Offset(field); }
    uint32_t* operator[](IntField field) { return reinterpret_cast<uint32_t*>(_memory) + Offset(field); }
    const uint32_t* operator[](IntField field) const
    {
        return reinterpret_cast<const uint32_t*>(_memory) + Offset(field);
    }

    glm::vec3 Get(FloatField x, size_t i) const
    {
        return {(*this)[x][i], (*this)[FloatField(x + 1)][i], (*this)[FloatField(x + 2)][i]};
    }
    void Set(FloatField x, size_t i, glm::vec3 value)
    {
        (*this)[x][i] = value.x;
        (*this)[FloatField(x + 1)][i] = value.y;
        (*this)[FloatField(x + 2)][i] = value.z;
    }

    void Add(size_t count); // appends particles with undefined values
    void RemoveDead();      // those whose remaining life is below 0; the others keep their order
    void Clear() { _first = _count = 0; }
    void Free();

    static void FreeUnused(); // frees the memory that no emitter uses

private:
    size_t Offset(FloatField field) const { return field * _capacity + _first; }
    size_t Offset(IntField field) const { return (size_t(FloatFieldCount) + field) * _capacity + _first; }
    void MoveTo(std::byte* memory, size_t capacity);

    std::byte* _memory = nullptr; // all arrays, each with `_capacity` elements of 4 bytes
    size_t _first = 0;            // index of the oldest living particle; those before it have died
    size_t _count = 0, _capacity = 0;
};
}
