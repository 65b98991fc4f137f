#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform
{
// A command with its arguments.
struct ScriptLine
{
    int number; // of the line, from 1
    const struct ScriptCommand* command;
    std::vector<double> numbers; // arguments at the start
    std::string text;            // the rest of the line
};

// Plays the game without a player, for tests, pictures and demonstrations. One command a line; lines that begin with
// `#` are comments:
//
//     tap 640 360                presses a point, in pixels from the upper left corner, as in a picture
//     tap Login/Buttons/Enter    presses the middle of an object; fails if something covers it, and waits while the
//                                screen ignores touches
//     drag 100 600 500 600 0.5   drags a finger: from x and y, to x and y, seconds
//     mouse 100 600 500 600 0.5  the same with the left mouse button held
//     type bob                   types the rest of the line
//     key Enter                  presses a key; the names are those of `Key`
//     hold 1.5 W                 holds a key for this many seconds
//     wait 2                     waits for this many seconds; the clocks run as they do for a player
//     step 30                    lets this many seconds pass at once, for animations and pauses
//     frames 3                   runs this many frames at once
//     until 20 Login/Name        waits until an object is shown; fails after this many seconds
//     until 20 no Loading        waits until it isn't shown any more
//     until 20 Hero/Level = 2    waits until it shows this text
//     expect Login/Name          fails unless it is shown now; "no" and "=" work here, too
//     picture login.png          saves the screen as a picture
//     dump login.txt             saves the screen as text
//     screen login               saves both beside the files of the program's options: road-login.png for
//                                `--picture road.png`
//     quit                       ends the program
//     follow play.txt            for interactive play: runs the lines that are added to this file, while the game
//                                continues; play.txt.out gets the result of each
//
// The game adds its own commands, see client/PlayCommands.cpp.
//
// A path begins with the name of any object; the first match that is shown counts.
class Script
{
public:
    // Returns nullopt if a line is wrong, and the line with the reason in `error`: "login.txt:3: unknown command: tpa".
    static std::optional<Script> Parse(std::string name, std::string_view text, std::string& error);

    // Runs frames until the script or the program ends. Returns an empty text, or `file:line: reason` if a command
    // failed, which ends it.
    std::string Run() const;
    static std::string Play(const std::string& file); // parses and runs a file; returns the same

    // Adds a command that is followed by text. `run` returns what failed, or an empty text. Call it before the script
    // is parsed.
    static void AddCommand(std::string_view name, std::string (*run)(const ScriptLine&));

private:
    std::string _name;
    std::vector<ScriptLine> _lines;
};
}
