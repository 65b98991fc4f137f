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

// A recipe. An entry that can't be read stays in the list as an empty recipe, because the index identifies a recipe.
struct CubeItem
{
    uint32_t ItemId = 0, ItemCount = 0; // the product
    CubeItemRequirement Requirement;
    bool HasMaterials = false; // the server has sent its materials,
    bool IsMakeable = false;   // and they could be read
};

// The recipes of each crafting NPC. The server first sends the list of products, then the materials in blocks. They are
// requested once and kept until the program ends. Replies with materials don't name the NPC, but arrive in the order of
// the requests.
class CubeRecipes
{
public:
    static constexpr size_t BlockSize = 7; // recipes whose materials are requested at once

    static const std::vector<CubeItem>* Of(uint32_t npcId); // null until the list has arrived
    // Returns the commands that request what isn't known yet. The caller must send them.
    static std::vector<std::string> MakeRequests(uint32_t npcId);
    static void StoreList(uint32_t npcId, std::string_view result);
    static void StoreMaterials(uint32_t requestStartIndex, std::string_view result);
    static void DropPendingRequests(); // for a new connection, which won't answer them
    static void Clear();               // also drops the recipes; for tests
};
}
