#pragma once
#include "drawing/Shapes.h"
#include <glm/vec3.hpp>
#include <optional>
#include <vector>

namespace Platform
{
// The place of a text over the world. Where several would lie on each other, the one nearest to the hero is read and the others
// wait; none lies on his body or below a button. Whoever shows such a text keeps a spot for it and asks in each frame.
class TextSpot
{
public:
    TextSpot() = default;
    TextSpot(const TextSpot&) = delete;
    ~TextSpot();

    static constexpr float Hero = 1000;   // so much nearer are his own texts, which may touch him
    static inline float Ceiling = 100000; // pixels: whatever may move stays below it, where no bar of the screen covers it

    static inline std::vector<Rect> Buttons; // of the screen, in pixels

    // Pixels, and where that is in the world. It counts as so much nearer to the hero, and may stand so many of its heights higher.
    void Ask(Rect area, glm::vec3 place, float nearer = 0, float steps = 0);
    float Share() const { return _share; } // that may be seen of it, 0 to 1
    float Lift() const { return _lift; }   // pixels

    static void Settle(); // once a frame, when all have asked

private:
    void FindRoom(std::vector<Rect>& taken);
    std::optional<float> FindLift(const std::vector<Rect>& taken, bool isUp) const;
    void Turn(bool isFree, float lift);
    static inline std::vector<TextSpot*> _asking;

    Rect _area;
    float _distance = 0, _highest = 0, _share = 0, _lift = 0;
    float _doubt = 0; // seconds since it should change
    size_t _order = 0;
    uint32_t _frame = 0;
    bool _isAsking = false, _isNew = true, _isFree = false, _wasSeen = false;
    static const bool Filled;
};
}
