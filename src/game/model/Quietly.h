#pragma once

namespace GameMain
{
// While one of these lives, the player isn't told why something can't be done: he hasn't asked for it.
class Quietly
{
public:
    Quietly() { ++_depth; }
    ~Quietly() { --_depth; }
    Quietly(const Quietly&) = delete;
    Quietly& operator=(const Quietly&) = delete;
    static bool IsSet() { return _depth > 0; }

private:
    static inline int _depth = 0;
};
}
