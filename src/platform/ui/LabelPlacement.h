#pragma once
#include "drawing/Shapes.h"
#include <glm/vec3.hpp>
#include <optional>
#include <vector>

namespace Platform
{
// Finds room on the screen for a text over the world. Where several texts would overlap, the one nearest to the
// player's character is shown and the others wait. No text covers the character or a button. The owner of a text keeps
// a LabelPlacement for it and calls Ask in each frame.
class LabelPlacement
{
public:
    LabelPlacement() = default;
    LabelPlacement(const LabelPlacement&) = delete;
    ~LabelPlacement();

    static constexpr float Hero = 1000; // `nearer` for texts of the player's own character, which may cover it
    // Pixels; texts that may move stay below it, so that no bar at the top covers them.
    static inline float Ceiling = 100000;

    static inline std::vector<Rect> Buttons; // areas of the screen's buttons, in pixels

    // Asks for room for a text: its area in pixels and its position in the world. It is treated as `nearer` units
    // nearer to the player's character, and may move up by `steps` times its height.
    void Ask(Rect area, glm::vec3 place, float nearer = 0, float steps = 0);
    float Share() const { return _share; } // opacity, 0 to 1
    float Lift() const { return _lift; }   // pixels by which it has to move up

    static void Settle(); // once a frame, after all calls of Ask

private:
    void FindRoom(std::vector<Rect>& taken);
    std::optional<float> FindLift(const std::vector<Rect>& taken, bool isUp) const;
    void Turn(bool isFree, float lift);
    static inline std::vector<LabelPlacement*> _asking;

    Rect _area;
    float _distance = 0, _highest = 0, _share = 0, _lift = 0;
    float _doubt = 0; // seconds since it should have appeared or disappeared
    size_t _order = 0;
    uint32_t _frame = 0;
    bool _isAsking = false, _isNew = true, _isFree = false, _wasSeen = false;
    static const bool Filled;
};
}
