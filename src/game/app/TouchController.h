#pragma once
#include <cstdint>
#include <glm/vec2.hpp>

namespace GameMain::Controller
{
// What is kept of a gesture: where and when it began and ended.
struct TouchController
{
    struct Touch
    {
        glm::vec2 Position{0};
        uint32_t Time = 0;
    };
    struct Gesture
    {
        Touch StartTouch, EndTouch;
    };
    bool IsDetectingSimilarGestures = false;
};
}
