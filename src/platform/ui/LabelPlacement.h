#pragma once
#include "drawing/Shapes.h"
#include <glm/vec3.hpp>
#include <optional>
#include <vector>

namespace Platform
{
// Finds a free area on the screen for a text over the world. Where several texts would overlap, the one nearest to the
// player's character is shown and the others wait. No text covers the character or a button. The owner of a text keeps
// a LabelPlacement for it and calls Request in each frame.
class LabelPlacement
{
public:
    LabelPlacement() = default;
    LabelPlacement(const LabelPlacement&) = delete;
    ~LabelPlacement();

    static constexpr float PlayerPriority = 1000; // for texts of the player's own character, which may cover it
    // Pixels; texts that may move stay below it, so that no bar at the top covers them.
    static inline float MaxY = 100000;

    static inline std::vector<Rect> ButtonAreas; // of the screen, in pixels

    // Requests a free area for a text whose own area (in pixels) belongs to a position in the world. The text is
    // treated as `priority` units nearer to the player's character, and may move by `maxSteps` times its height.
    void Request(Rect area, glm::vec3 worldPosition, float priority = 0, float maxSteps = 0);
    float Opacity() const { return _opacity; } // 0 while the text has no free area, up to 1
    float OffsetY() const { return _offsetY; } // pixels by which the text has to move up; negative = down

    static void PlaceAll(); // once a frame, after all calls of Request

private:
    void FindFreeArea(std::vector<Rect>& taken);
    std::optional<float> FindOffset(const std::vector<Rect>& taken, bool isUp) const;
    void Update(bool isFree, float offsetY);
    static inline std::vector<LabelPlacement*> _requests; // of this frame

    Rect _area;
    float _distance = 0;  // units from the player's character, minus the priority; the lowest one goes first
    float _maxOffset = 0; // pixels
    float _opacity = 0, _offsetY = 0;
    float _changePending = 0;   // seconds since the text should have appeared or disappeared
    size_t _order = 0;          // within the requests of a frame
    uint32_t _frame = 0;        // number of the frame of the last request
    bool _isRequested = false;  // in this frame
    bool _isNew = true;         // there was no request in the previous frame
    bool _isShown = false;      // fading in or visible
    bool _wasEverShown = false; // since it is new
    static const bool IsRegistered;
};
}
