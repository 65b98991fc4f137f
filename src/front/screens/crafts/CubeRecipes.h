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

// An entry that can't be read stays in the list as an empty recipe, because recipes are identified by their position.
struct CubeItem
{
    uint32_t ItemId = 0, ItemCount = 0;
    CubeItemRequirement Requirement;
    bool HasMaterials = false; // the server has sent its materials,
    bool IsMakeable = false;   // and they could be read
};

// The recipes of each crafting NPC, as the server sends them: first a list, then the materials in blocks. They are
// requested once and kept until the program ends. Answers about materials don't name the NPC, but arrive in the order
// of the requests.
class CubeRecipes
{
public:
    static constexpr size_t BlockSize = 7;

    static const std::vector<CubeItem>* Of(uint32_t npcId);       // null until the list has come
    static std::vector<std::string> MakeRequests(uint32_t npcId); // the commands that request what isn't known yet
    static void StoreList(uint32_t npcId, std::string_view result);
    static void StoreMaterials(uint32_t requestStartIndex, std::string_view result);
    static void DropPendingRequests(); // drops the pending requests, which a new connection won't answer
    static void Clear();               // drops the recipes, too
};
}
