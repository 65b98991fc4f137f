#pragma once
#include <functional>
#include <glm/vec3.hpp>
#include <string>
#include <vector>

// Reads one line of a text file, word by word. All reading functions throw if the line has something else there.
class WordReader
{
public:
    explicit WordReader(const std::string& line); // ignores everything after " #"

    bool IsAtEnd() const { return _next == _words.size(); }
    bool IsNumberNext() const;
    std::string ReadWord();
    float ReadNumber();
    glm::vec3 ReadVector();                // three numbers
    std::string ReadRest();                // all remaining words, separated by blanks
    bool Accept(std::string_view keyword); // skips the next word and returns true if it is this one

    // Removes the first remaining `name=value` from the line and returns its value, or the fallback if there is none.
    std::string TakeOption(std::string_view name); // fallback: empty
    float TakeOption(std::string_view name, float fallback);
    glm::vec3 TakeOption(std::string_view name, glm::vec3 fallback); // `name=1,2,3`

private:
    std::vector<std::string> _words;
    size_t _next = 0;
};

// Calls `read` for each line that isn't empty; it has to read the whole line. Exceptions name the file and the line.
void ReadLines(const std::string& path, const std::function<void(WordReader&)>& read);
