#pragma once
#include <glm/vec2.hpp>
#include <optional>
#include <string>

// A server to play against inside the program itself: `--server local`. It ends with the game.
struct LocalServer
{
    static bool IsHere();                                // whether its world's file is there
    static void Start();                                 // sets `Options::Given.server` to its address
    static std::string Tell(const std::string& command); // runs a command of its console, and returns the output
    static std::optional<glm::vec2> FindPlace(const std::string& name); // "map_a1/square", in the server's coordinates
};
