#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace GameMain
{
struct CubeMaterial
{
    uint32_t ItemId = 0, ItemCount = 0;
};

struct CubeItemRequirement
{
    uint32_t Gold = 0;
    std::vector<CubeMaterial> Materials;            // all of them are needed
    std::vector<CubeMaterial> ComplicatedMaterials; // one of them is enough
};

struct CubeItem // 0 pieces of nothing where the server's words make no sense: a recipe is known by its place in the list
{
    uint32_t ItemId = 0, ItemCount = 0;
    CubeItemRequirement Requirement;
    bool IsTold = false;     // the server has answered what it takes,
    bool IsMakeable = false; // and the answer could be read
};

// What people can make for the player, as the server tells it: first a list, then the materials in blocks. It is asked once and
// kept as long as the program runs. Answers about materials name nobody, but come in the order of the questions.
class CubeRecipes
{
public:
    static constexpr size_t BlockSize = 7;

    static const std::vector<CubeItem>* Of(uint32_t npcId); // null until the list has come
    static std::vector<std::string> AskFor(uint32_t npcId); // the commands that ask the server for what isn't known yet
    static void TakeList(uint32_t npcId, std::string_view result);
    static void TakeMaterials(uint32_t requestStartIndex, std::string_view result);
    static void ForgetQuestions(); // the line that they went over has ended
    static void Clear();           // as at the start of the program
};
}
