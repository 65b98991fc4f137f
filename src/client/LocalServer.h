#pragma once
#include <glm/vec2.hpp>
#include <optional>
#include <string>

// A server to play against inside the program itself: `--server local`. It ends with the game.
struct LocalServer
{
    static bool IsHere();                                               // does it find its world?
    static void Start();                                                // from then on `Options::Given.server` is its address
    static std::string Tell(const std::string& command);                // answers what went wrong
    static std::optional<glm::vec2> FindPlace(const std::string& name); // "map_a1/square", as the server counts
};
