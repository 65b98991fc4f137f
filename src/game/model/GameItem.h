#pragma once
#include "core/Singleton.h"
#include "model/ItemManager.h"
#include <glm/vec3.hpp>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace Platform
{
class Collider;
}

namespace GameMain
{
class GroundItem;

// The items on the ground, by VID.
class GameItem : public Singleton<GameItem>
{
public:
    // Returns false for an unknown item or a VID that is in use.
    bool CreateItem(uint32_t vid, uint32_t itemId, glm::vec3 position);
    // Called when the player drops an item: the pet doesn't pick up the next one of this kind that appears.
    void NotifyItemDropped(uint32_t itemId);
    void DeleteItem(uint32_t vid);
    void DeleteAllItems(); // raises OnRemoveGroundItem for each
    void SetOwnership(uint32_t vid, uint32_t ownerVid, const std::string& name);

    // Returns the owner's name, which may be empty; none without such an item.
    std::optional<std::string> GetOwnership(uint32_t vid) const;
    std::optional<glm::vec3> GetGroundItemPosition(uint32_t vid) const;
    uint32_t GetVirtualNumberOfGroundItem(uint32_t vid) const; // item ID; 0 without such an item
    // Always false: items on the ground handle taps themselves.
    static bool GetPickedItemId(uint32_t& id)
    {
        id = 0;
        return false;
    }
    Ref<GroundItem> GetItem(uint32_t vid) const;
    Ref<GroundItem> GetItem(Ref<Collider> collider) const; // null unless it belongs to one of these items

    // ---- nearest item. All return its VID, and measure between positions cut to whole units.

    // The first two find only what the player may pick up.
    std::optional<uint32_t> GetCloseItem(glm::vec3 position, float maxDistance) const; // includes money
    std::optional<uint32_t> GetCloseMoney(glm::vec3 position, float maxDistance) const;
    std::optional<uint32_t> GetCloseItemOfOthers(glm::vec3 position, float maxDistance) const;
    // Items that the pet's settings include. Ignores those that are more than `maxHeight` cells high, but not money,
    // which needs no cell.
    std::optional<uint32_t> GetCloseItemForPet(glm::vec3 position, float maxDistance,
                                               uint8_t maxHeight = UINT8_MAX) const;
    // Like GetCloseItem(), but skips items for a while that couldn't be picked up.
    std::optional<uint32_t> GetCloseItemForAutoPickup(glm::vec3 position, float maxDistance) const;
    void RecordPickupAttempt(uint32_t vid); // called for each request of automatic pickup

    static bool IsFilteredPetItem(uint32_t itemId); // true if the pet's settings include the item

    static inline bool (*ShowsLootEffect)() = [] { return true; }; // set by the application

private:
    template<class Condition>
    std::optional<uint32_t> FindClosest(glm::vec3 position, float maxDistance, Condition isWanted) const;

    static constexpr double RetryDelay = 60; // seconds; the bag may have room by then

    std::map<uint32_t, Ref<GroundItem>> _groundItemList;
    std::map<uint32_t, double> _pickupAttempts; // VID, and game time of the first attempt

    // Items that the player has dropped, while they haven't appeared on the ground: item ID, and game time until which
    // the next item of this kind is taken for it.
    std::vector<std::pair<uint32_t, double>> _expectedDrops;
    // VID and item ID of dropped items on the ground. Other maps reuse VIDs, hence the item ID.
    std::set<std::pair<uint32_t, uint32_t>> _droppedByPlayer;
};
}
