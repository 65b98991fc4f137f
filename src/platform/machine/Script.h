#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform
{
// Plays the game without a player, for tests, pictures and demonstrations. One command a line, `#` begins a comment:
//
//     tap 640 360                  pixels from the upper left corner, as in a picture
//     tap Login/Buttons/Enter      the middle of the object with that path; fails if something covers it, waits while
//     it takes no touch drag 100 600 500 600 0.5     from, to, seconds mouse 100 600 500 600 0.5    the same with the
//     left button held type bob                     the rest of the line key Enter                    a name of `Key`
//     hold 1.5 W                   the same, for so many seconds
//     wait 2                       seconds; the clocks go as they do for a player
//     step 30                      seconds that pass at once, for animations and pauses
//     frames 3
//     until 20 Login/Name          waits until it is shown, at most so many seconds
//     expect Login/Name            fails unless it is shown now
//     expect no Login/Error        fails if it is
//     until 20 Hero/Level = 2      the same with that text; "until 20 no Loading" waits until it has gone
//     picture login.png
//     dump login.txt
//     screen login                 both, beside what the program saves at its end: `--picture road.png` gives
//     road-login.png quit follow play.txt              for interactive play: runs the lines that are added to this
//     file, and time goes on between
//                                  them; play.txt.out gets the result of each
//
// The game adds its own, see client/PlayCommands.cpp.
//
// A path begins with the name of any object; the first match that is shown counts.
struct ScriptLine
{
    int number;
    const struct ScriptCommand* command;
    std::vector<double> numbers;
    std::string text;
};

class Script
{
public:
    // Returns none if a line is wrong, and the line with the reason in `error`: "login.txt:3: unknown command: tpa".
    static std::optional<Script> Parse(std::string name, std::string_view text, std::string& error);

    // Runs frames until the script or the program ends. Returns an empty text, or `file:line: reason` if a command
    // failed, which ends it.
    std::string Run() const;
    static std::string Play(const std::string& file); // parses and runs a file; returns the same

    // Adds a command that is followed by words. `run` returns what failed, or an empty text. Call it before the script
    // is parsed.
    static void AddCommand(std::string_view name, std::string (*run)(const ScriptLine&));

private:
    std::string _name;
    std::vector<ScriptLine> _lines;
};
}
