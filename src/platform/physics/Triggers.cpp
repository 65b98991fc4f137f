#include "physics/Triggers.h"
#include "physics/ColliderMap.h"
#include "runtime/Guard.h"
#include "runtime/Layers.h"

namespace Platform
{
namespace
{
struct Contact
{
    uint64_t key; // from the `showing` of both
    Ref<Collider> one, other;
};

// Contacts in the order in which they were found.
class Contacts
{
public:
    bool Has(uint64_t key) const { return !_slots.empty() && _slots[Slot(key)] != 0; }
    void Add(const Contact& contact)
    {
        if (_all.size() * 2 >= _slots.size()) Grow();
        uint32_t& slot = _slots[Slot(contact.key)];
        if (slot) return;
        _all.push_back(contact);
        slot = uint32_t(_all.size());
    }
    void Clear()
    {
        for (; !_all.empty(); _all.pop_back())
            _slots[Slot(_all.back().key)] = 0; // the last one first, so that all are found
    }
    const std::vector<Contact>& All() const { return _all; }

private:
    size_t Slot(uint64_t key) const
    {
        const size_t mask = _slots.size() - 1;
        size_t at = (key * 0x9E3779B97F4A7C15u >> 32) & mask;
        while (_slots[at] && _all[_slots[at] - 1].key != key)
            at = (at + 1) & mask;
        return at;
    }
    void Grow()
    {
        _slots.assign(std::max<size_t>(_slots.size() * 2, 1024), 0);
        for (size_t i = 0; i < _all.size(); ++i)
            _slots[Slot(_all[i].key)] = uint32_t(i + 1);
    }
    std::vector<Contact> _all;
    std::vector<uint32_t> _slots; // place in the list + 1
};

Contacts touching, before;
std::vector<Contact> parted;

uint64_t KeyOf(const PlacedShape& one, const PlacedShape& other)
{
    const auto [older, newer] = std::minmax(one.showing, other.showing);
    return uint64_t(newer) << 32 | older;
}

struct Near // a shape of an entry, and the ball around it
{
    size_t shape;
    glm::vec4 ball;
};

// Finds the shapes of an entry that may reach into a box. The loops let the processor compare several at once.
void FindWithin(const ColliderMap::Entry& entry, glm::vec3 low, glm::vec3 high, std::vector<Near>& found)
{
    constexpr size_t Some = 16;
    found.clear();
    const size_t count = entry.shapes.size();
    const float *x = entry.around.data(), *y = x + count, *z = y + count, *radius = z + count;
    for (size_t first = 0; first < count; first += Some)
    {
        float beyond[Some];
        const size_t some = std::min(Some, count - first);
        for (size_t i = 0; i < some; ++i)
        {
            const float px = x[first + i], py = y[first + i], pz = z[first + i], r = radius[first + i];
            const float dx = px - std::min(std::max(px, low.x), high.x),
                        dy = py - std::min(std::max(py, low.y), high.y),
                        dz = pz - std::min(std::max(pz, low.z), high.z);
            beyond[i] = dx * dx + dy * dy + dz * dz - r * r;
        }
        for (size_t i = 0; i < some; ++i)
            if (beyond[i] <= 0)
                found.push_back({first + i, {x[first + i], y[first + i], z[first + i], radius[first + i]}});
    }
}

// Adds the contacts between two entries. They can touch only where their bounding boxes overlap.
void Compare(uint32_t placeOfA, uint32_t placeOfB)
{
    static std::vector<Near> ofA, ofB;
    const ColliderMap::Entry &a = ColliderMap::At(placeOfA), &b = ColliderMap::At(placeOfB);
    const ColliderMap::Room &roomOfA = ColliderMap::RoomOf(placeOfA), &roomOfB = ColliderMap::RoomOf(placeOfB);
    const glm::vec3 low = glm::max(roomOfA.low, roomOfB.low), high = glm::min(roomOfA.high, roomOfB.high);
    FindWithin(a, low, high, ofA);
    if (ofA.empty()) return;
    FindWithin(b, low, high, ofB);
    for (const Near& first : ofA)
        for (const Near& second : ofB)
        {
            const glm::vec3 apart = first.ball - second.ball;
            const float reach = first.ball.w + second.ball.w;
            if (glm::dot(apart, apart) > reach * reach) continue;
            const PlacedShape &one = a.shapes[first.shape], &other = b.shapes[second.shape];
            if (!(one.isTrigger || other.isTrigger) || (one.owner && one.owner == other.owner)) continue;
            if (one.surface && other.surface) continue; // two pieces of land
            if (!(one.surface ? Touches(other.box, one) : Touches(one.box, other))) continue;
            touching.Add({KeyOf(one, other), *one.collider, *other.collider});
        }
}

struct Neighbour
{
    glm::vec3 low, high;
    uint32_t place, layers; // index; a bit for its layer
    bool isOfGroup;
};

// Finds the contacts of all entries of one cell that have moved, with one search.
void FindContactsOf(std::span<const uint32_t> group)
{
    static std::vector<Neighbour> near;
    near.clear();
    glm::vec3 low(1e30f), high(-1e30f);
    uint32_t partners = 0;
    for (const uint32_t place : group)
    {
        const ColliderMap::Room& room = ColliderMap::RoomOf(place);
        low = glm::min(low, room.low);
        high = glm::max(high, room.high);
        partners |= Triggers::PartnersOf(ColliderMap::At(place).object->Layer);
    }
    const uint64_t cell = ColliderMap::RoomOf(group[0]).cell;
    ColliderMap::Each({(low + high) * 0.5f, glm::vec3(0), (high - low) * 0.5f}, partners, [&](uint32_t place) {
        const ColliderMap::Room& room = ColliderMap::RoomOf(place);
        const ColliderMap::Entry& entry = ColliderMap::At(place);
        if (entry.hasMoved && room.cell < cell) return; // the other group finds this contact
        near.push_back({room.low, room.high, place, 1u << entry.object->Layer, entry.hasMoved && room.cell == cell});
    });
    for (const uint32_t place : group)
    {
        const ColliderMap::Room& own = ColliderMap::RoomOf(place);
        const uint32_t layers = Triggers::PartnersOf(ColliderMap::At(place).object->Layer);
        for (const Neighbour& other : near)
        {
            // The largest gap decides with one branch; comparing the six sides would take six.
            const glm::vec3 gap = glm::max(other.low - own.high, own.low - other.high);
            if (std::max({gap.x, gap.y, gap.z}) > 0 || !(other.layers & layers) ||
                (other.isOfGroup && other.place <= place))
                continue;
            Compare(place, other.place);
        }
    }
}

void FindContacts()
{
    std::swap(touching, before);
    touching.Clear();
    static std::vector<uint32_t> group;
    for (const uint32_t place : ColliderMap::Moved())
    {
        const ColliderMap::Entry& entry = ColliderMap::At(place);
        if (!entry.hasMoved || entry.isCompared) continue; // hidden since, or compared with another of its cell
        group.clear();
        ColliderMap::EachBeside(place, [&](uint32_t other) {
            if (ColliderMap::At(other).hasMoved)
            {
                ColliderMap::At(other).isCompared = true;
                group.push_back(other);
            }
        });
        FindContactsOf(group);
    }
    parted.clear();
    for (const Contact& contact : before.All())
        if (!touching.Has(contact.key))
        {
            const PlacedShape *one = contact.one ? ColliderMap::Find(*contact.one) : nullptr,
                              *other = contact.other ? ColliderMap::Find(*contact.other) : nullptr;
            if (!one || !other || KeyOf(*one, *other) != contact.key) continue;
            if (ColliderMap::HasMoved(*contact.one) || ColliderMap::HasMoved(*contact.other))
                parted.push_back(contact);
            else
                touching.Add(contact);
        }
    for (const uint32_t place : ColliderMap::Moved())
        ColliderMap::At(place).hasMoved = ColliderMap::At(place).isCompared = false;
    ColliderMap::Moved().clear();
}

// Calls the hook, with `other`, on the components of the object of `own`.
void Tell(void (Component::*hook)(Ref<Collider>), const Ref<Collider>& own, const Ref<Collider>& other)
{
    if (!own || !other || !own->IsActive() || !other->IsActive()) return;
    Triggers::Own = own;
    const Ref<Object> host = own->Host();
    const auto& all = host->Components();
    for (size_t i = 0; i < all.size() && host;) // hooks may add and destroy some
    {
        Component& component = *all[i];
        if (component.IsActive()) Guard(component.Type().name(), [&] { (component.*hook)(other); });
        if (host && i < all.size() && all[i].get() == &component) ++i;
    }
}
}

uint32_t Triggers::PartnersOf(int layer)
{
    static const std::array<uint32_t, 32> partners = [] {
        std::array<uint32_t, 32> all{};
        const auto pair = [&](std::string_view a, std::string_view b) {
            all[size_t(*Layers::Find(a))] |= 1u << *Layers::Find(b);
            all[size_t(*Layers::Find(b))] |= 1u << *Layers::Find(a);
        };
        pair("Entity_Body", "Entity_Body");
        pair("Entity_Body", "Object_Collider");
        pair("Entity_Defending", "Entity_Defending");
        pair("Entity_ItemPicker", "Ground_Item");
        return all;
    }();
    return partners[size_t(layer & 31)];
}

bool Triggers::AreTouching(const Collider& one, const Collider& other)
{
    const PlacedShape *a = ColliderMap::Find(one), *b = ColliderMap::Find(other);
    return a && b && touching.Has(KeyOf(*a, *b));
}

void Triggers::Step()
{
    ColliderMap::Refresh();
    if (ColliderMap::Moved().empty()) return;
    FindContacts();
    for (const Contact& contact : parted)
    {
        Tell(&Component::TriggerExit, contact.one, contact.other);
        Tell(&Component::TriggerExit, contact.other, contact.one);
    }
    // static is safe: hooks may hide and show colliders, but no other step begins meanwhile.
    static std::vector<Contact> met;
    met.clear();
    for (const Contact& contact : touching.All())
        if (!before.Has(contact.key)) met.push_back(contact);
    for (const Contact& contact : met)
    {
        Tell(&Component::TriggerEnter, contact.one, contact.other);
        Tell(&Component::TriggerEnter, contact.other, contact.one);
    }
}
}
