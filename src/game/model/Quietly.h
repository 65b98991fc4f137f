#pragma once

namespace GameMain
{
// While an instance exists, the player isn't told why an action fails, because the player didn't ask for it.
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
