#pragma once
#include <glm/vec2.hpp>
#include <optional>
#include <string>

// A server to play against inside the program itself: `--server local`. It ends with the game.
struct LocalServer
{
    static bool HasWorld(); // is the file of its world there?
    static void Start();    // sets `Options::Given.server` to its address
    // Runs a command of its console and returns the output.
    static std::string RunCommand(const std::string& command);
    // Returns the position of a named place, such as "map_a1/square", in the server's coordinates.
    static std::optional<glm::vec2> FindPlace(const std::string& name);
};
