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
    // False for an unknown item or a VID that is in use.
    bool CreateItem(uint32_t vid, uint32_t itemId, glm::vec3 position);
    void NotifyItemDropped(uint32_t itemId); // the player drops an item: the pet ignores the next one that appears
    void DeleteItem(uint32_t vid);
    void DeleteAllItems(); // raises OnRemoveGroundItem for each
    void SetOwnership(uint32_t vid, uint32_t ownerVid, const std::string& name);

    // owner's name, may be empty; also raises OnChangeOwnershipGroundItem.
    std::optional<std::string> GetOwnership(uint32_t vid) const;
    std::optional<glm::vec3> GetGroundItemPosition(uint32_t vid) const;
    uint32_t GetVirtualNumberOfGroundItem(uint32_t vid) const; // item ID; 0 if there is no such VID
    // Always false: items on the ground handle taps themselves.
    static bool GetPickedItemId(uint32_t& id)
    {
        id = 0;
        return false;
    }
    Ref<GroundItem> GetItem(uint32_t vid) const;
    Ref<GroundItem> GetItem(Ref<Collider> collider) const; // null unless it belongs to a listed item

    // Return the VID of the nearest item or money that the player may pick up, or of the nearest item of others.
    // Distances are measured in whole units.
    std::optional<uint32_t> GetCloseItem(glm::vec3 position, float maxDistance) const;
    std::optional<uint32_t> GetCloseMoney(glm::vec3 position, float maxDistance) const;
    std::optional<uint32_t> GetCloseItemOfOthers(glm::vec3 position, float maxDistance) const;
    // Returns the nearest item that the pet should fetch, ignoring those higher than `tallest` cells.
    std::optional<uint32_t> GetCloseItemForPet(glm::vec3 position, float maxDistance,
                                               uint8_t tallest = UINT8_MAX) const;
    // Nearest item for automatic pickup.
    std::optional<uint32_t> GetCloseItemForAutoPickup(glm::vec3 position, float maxDistance) const;
    void RecordPickupAttempt(uint32_t vid); // records an automatic pickup; GetCloseItemForAutoPickup() skips the item
                                            // for a while if it stays
    static bool IsFilteredPetItem(uint32_t itemId); // true if the pet's settings include the item

    static inline bool (*ShowsLootEffect)() = [] { return true; };

private:
    template<class Wanted>
    std::optional<uint32_t> FindClosest(glm::vec3 position, float maxDistance, Wanted isWanted) const;

    static constexpr double Forgotten = 60; // seconds until an item is tried again: the bag may have room by then

    std::map<uint32_t, Ref<GroundItem>> _groundItemList;
    std::map<uint32_t, double> _asked;                // VID, and time of the first automatic pickup attempt
    std::vector<std::pair<uint32_t, double>> _thrown; // dropped item IDs, and until when each may appear on the ground
    // VID and item ID of dropped items, which the pet ignores; other lands reuse VIDs.
    std::set<std::pair<uint32_t, uint32_t>> _unwanted;
};
}
