#pragma once
#include "core/Singleton.h"
#include "runtime/Find.h"
#include <glm/vec3.hpp>
#include <map>
#include <optional>

namespace GameMain
{
// The items that lie on the ground, each with a VID of its own.
class GameItem : public Singleton<GameItem>
{
public:
    bool CreateItem(uint32_t vid, uint32_t itemId, glm::vec3 position); // false for an unknown item and for a VID that is there already
    void DeleteItem(uint32_t vid);
    void DeleteAllItems() { _groundItemList.clear(); }
    void SetOwnership(uint32_t vid, uint32_t ownerVid, std::string name);

    std::optional<std::string> GetOwnership(uint32_t vid) const; // the owner's name, which may be empty; tells the screens, too
    std::optional<glm::vec3> GetGroundItemPosition(uint32_t vid) const;
    uint32_t GetVirtualNumberOfGroundItem(uint32_t vid) const; // its item number, 0 without one

private:
    struct GroundItem
    {
        uint32_t itemId;
        glm::vec3 position; // in the scene
        uint32_t ownerVid = 0;
        std::string owner;
    };
    const GroundItem* Find(uint32_t vid) const { return FindIn(_groundItemList, vid); }

    std::map<uint32_t, GroundItem> _groundItemList;
};
}
