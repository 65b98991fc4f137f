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

// The items that lie on the ground, each with a VID of its own.
class GameItem : public Singleton<GameItem>
{
public:
    bool CreateItem(uint32_t vid, uint32_t itemId, glm::vec3 position); // false for an unknown item and for a VID that is there already
    void ThrowAway(uint32_t itemId);                                    // the player does: his pet leaves the next one that comes to lie there
    void DeleteItem(uint32_t vid);
    void DeleteAllItems(); // tells nobody
    void SetOwnership(uint32_t vid, uint32_t ownerVid, const std::string& name);

    std::optional<std::string> GetOwnership(uint32_t vid) const; // the owner's name, which may be empty; tells the screens, too
    std::optional<glm::vec3> GetGroundItemPosition(uint32_t vid) const;
    uint32_t GetVirtualNumberOfGroundItem(uint32_t vid) const;          // its item number, 0 without one
    static bool GetPickedItemId(uint32_t& id) { return id = 0, false; } // taps reach an item itself, nobody looks for it
    Ref<GroundItem> GetItem(uint32_t vid) const;
    Ref<GroundItem> GetItem(Ref<Collider> collider) const; // none unless it is one of ours

    // The VID of the nearest one that the player may take, and that one of money. Distances count in whole units.
    std::optional<uint32_t> GetCloseItem(glm::vec3 position, float maxDistance) const;
    std::optional<uint32_t> GetCloseMoney(glm::vec3 position, float maxDistance) const;
    std::optional<uint32_t> GetCloseItemOfOthers(glm::vec3 position, float maxDistance) const;
    // That his pet shall fetch, none that covers more cells.
    std::optional<uint32_t> GetCloseItemForPet(glm::vec3 position, float maxDistance, uint8_t tallest = UINT8_MAX) const;
    std::optional<uint32_t> GetCloseLoot(glm::vec3 position, float maxDistance) const; // that he takes by himself
    void AskFor(uint32_t vid);                                                         // he does; what still lies there then he leaves for a while
    static bool IsFilteredPetItem(uint32_t itemId);                                    // true: it takes them

    static inline bool (*ShowsLootEffect)() = [] { return true; };

private:
    template<class Wanted> std::optional<uint32_t> FindClosest(glm::vec3 position, float maxDistance, Wanted isWanted) const;

    static constexpr double Forgotten = 60; // seconds: by then there may be room in the bag

    std::map<uint32_t, Ref<GroundItem>> _groundItemList;
    std::map<uint32_t, double> _asked;                 // since when he asks for it by himself
    std::vector<std::pair<uint32_t, double>> _thrown;  // items, and until when each may come to lie there
    std::set<std::pair<uint32_t, uint32_t>> _unwanted; // those that did: VID and item, as another land counts its VIDs anew
};
}
