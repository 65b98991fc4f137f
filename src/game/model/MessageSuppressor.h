#pragma once

namespace GameMain
{
// While an instance exists, the player isn't told why a skill can't be used. For skills that auto-hunt tries by itself.
class MessageSuppressor
{
public:
    MessageSuppressor() { ++_depth; }
    ~MessageSuppressor() { --_depth; }
    MessageSuppressor(const MessageSuppressor&) = delete;
    MessageSuppressor& operator=(const MessageSuppressor&) = delete;
    static bool IsActive() { return _depth > 0; }

private:
    static inline int _depth = 0;
};
}
