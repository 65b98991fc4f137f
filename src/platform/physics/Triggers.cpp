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
    uint64_t key; // see KeyOf()
    Ref<Collider> one, other;
};

// Contacts in the order in which they were found, with a hash table of their keys.
class ContactSet
{
public:
    bool Has(uint64_t key) const { return !_table.empty() && _table[FindSlot(key)] != 0; }
    void Add(const Contact& contact) // does nothing if it is there already
    {
        if (_contacts.size() * 2 >= _table.size()) Grow();
        uint32_t& slot = _table[FindSlot(contact.key)];
        if (slot) return;
        _contacts.push_back(contact);
        slot = uint32_t(_contacts.size());
    }
    void Clear()
    {
        // Backwards: a contact's slot is found only while the slots of those added before it are still used.
        for (; !_contacts.empty(); _contacts.pop_back())
            _table[FindSlot(_contacts.back().key)] = 0;
    }
    const std::vector<Contact>& All() const { return _contacts; }

private:
    size_t FindSlot(uint64_t key) const // the slot of that key, or a free one for it
    {
        const size_t mask = _table.size() - 1;
        size_t slot = (key * 0x9E3779B97F4A7C15u >> 32) & mask; // Fibonacci hashing
        while (_table[slot] && _contacts[_table[slot] - 1].key != key)
            slot = (slot + 1) & mask;
        return slot;
    }
    void Grow()
    {
        _table.assign(std::max<size_t>(_table.size() * 2, 1024), 0);
        for (size_t i = 0; i < _contacts.size(); ++i)
            _table[FindSlot(_contacts[i].key)] = uint32_t(i + 1);
    }
    std::vector<Contact> _contacts;
    std::vector<uint32_t> _table; // index in _contacts + 1; 0 = free. Its size is a power of 2
};

ContactSet touching, touchingBefore; // at this step and the one before
std::vector<Contact> ended;

// A collider that is deactivated and activated again makes new contacts.
uint64_t KeyOf(const PlacedShape& one, const PlacedShape& other)
{
    const auto [older, newer] = std::minmax(one.activation, other.activation);
    return uint64_t(newer) << 32 | older;
}

struct ShapeSphere
{
    size_t shape;     // index in the entry
    glm::vec4 sphere; // its bounding sphere: centre and radius
};

// Finds the shapes of an entry whose bounding spheres touch a box. The inner loops are written so that the processor
// compares several spheres at once.
void FindShapesIn(const ColliderMap::Entry& entry, glm::vec3 low, glm::vec3 high, std::vector<ShapeSphere>& found)
{
    constexpr size_t MaxBatch = 16;
    found.clear();
    const size_t count = entry.shapes.size();
    const float *x = entry.spheres.data(), *y = x + count, *z = y + count, *radius = z + count;
    for (size_t first = 0; first < count; first += MaxBatch)
    {
        float gaps[MaxBatch]; // squared distance to the box, less the squared radius
        const size_t batch = std::min(MaxBatch, count - first);
        for (size_t i = 0; i < batch; ++i)
        {
            const float px = x[first + i], py = y[first + i], pz = z[first + i], r = radius[first + i];
            const float dx = px - std::min(std::max(px, low.x), high.x);
            const float dy = py - std::min(std::max(py, low.y), high.y);
            const float dz = pz - std::min(std::max(pz, low.z), high.z);
            gaps[i] = dx * dx + dy * dy + dz * dz - r * r;
        }
        for (size_t i = 0; i < batch; ++i)
            if (gaps[i] <= 0)
                found.push_back({first + i, {x[first + i], y[first + i], z[first + i], radius[first + i]}});
    }
}

bool AreSpheresTouching(const glm::vec4& a, const glm::vec4& b)
{
    const glm::vec3 offset = a - b;
    const float radius = a.w + b.w;
    return glm::dot(offset, offset) <= radius * radius;
}

bool CanPair(const PlacedShape& a, const PlacedShape& b)
{
    const bool haveSameOwner = a.owner && a.owner == b.owner;
    const bool areBothSurfaces = a.surface && b.surface;
    return (a.isTrigger || b.isTrigger) && !haveSameOwner && !areBothSurfaces;
}

// Adds the contacts between the shapes of two entries. They can touch only where the entries' bounding boxes overlap.
void AddContactsBetween(uint32_t indexA, uint32_t indexB)
{
    static std::vector<ShapeSphere> shapesA, shapesB;
    const ColliderMap::Entry &a = ColliderMap::GetEntry(indexA), &b = ColliderMap::GetEntry(indexB);
    const ColliderMap::EntryBounds& boundsA = ColliderMap::GetBounds(indexA);
    const ColliderMap::EntryBounds& boundsB = ColliderMap::GetBounds(indexB);
    const glm::vec3 low = glm::max(boundsA.low, boundsB.low), high = glm::min(boundsA.high, boundsB.high);
    FindShapesIn(a, low, high, shapesA);
    if (shapesA.empty()) return;
    FindShapesIn(b, low, high, shapesB);
    for (const ShapeSphere& first : shapesA)
        for (const ShapeSphere& second : shapesB)
        {
            if (!AreSpheresTouching(first.sphere, second.sphere)) continue;
            const PlacedShape &one = a.shapes[first.shape], &other = b.shapes[second.shape];
            if (!CanPair(one, other)) continue;
            if (one.surface ? Touches(other.box, one) : Touches(one.box, other))
                touching.Add({KeyOf(one, other), *one.collider, *other.collider});
        }
}

struct Neighbour
{
    glm::vec3 low, high;
    uint32_t entry;
    uint32_t layerBit;
    bool isInGroup;
};

// Finds the contacts of a group: all entries of one cell that have moved. One search serves them all.
void FindContactsOf(std::span<const uint32_t> group)
{
    static std::vector<Neighbour> neighbours;
    neighbours.clear();
    glm::vec3 low(1e30f), high(-1e30f);
    uint32_t partners = 0;
    for (const uint32_t entry : group)
    {
        const ColliderMap::EntryBounds& bounds = ColliderMap::GetBounds(entry);
        low = glm::min(low, bounds.low);
        high = glm::max(high, bounds.high);
        partners |= Triggers::PartnersOf(ColliderMap::GetEntry(entry).object->Layer);
    }
    const uint64_t cell = ColliderMap::GetBounds(group[0]).cell;
    const SweptBounds boundsOfGroup{(low + high) * 0.5f, glm::vec3(0), (high - low) * 0.5f};
    ColliderMap::ForEachTouched(boundsOfGroup, {partners}, [&](uint32_t index) {
        const ColliderMap::EntryBounds& bounds = ColliderMap::GetBounds(index);
        const ColliderMap::Entry& entry = ColliderMap::GetEntry(index);
        if (entry.hasMoved && bounds.cell < cell) return; // the other cell's group finds this contact
        const bool isInGroup = entry.hasMoved && bounds.cell == cell;
        neighbours.push_back({bounds.low, bounds.high, index, 1u << entry.object->Layer, isInGroup});
    });
    for (const uint32_t entry : group)
    {
        const ColliderMap::EntryBounds& own = ColliderMap::GetBounds(entry);
        const uint32_t ownPartners = Triggers::PartnersOf(ColliderMap::GetEntry(entry).object->Layer);
        for (const Neighbour& other : neighbours)
        {
            // Using the largest gap takes one branch; comparing the six sides would take six.
            const glm::vec3 gap = glm::max(other.low - own.high, own.low - other.high);
            if (std::max({gap.x, gap.y, gap.z}) > 0 || !(other.layerBit & ownPartners)) continue;
            if (other.isInGroup && other.entry <= entry) continue; // each pair of the group once
            AddContactsBetween(entry, other.entry);
        }
    }
}

void FindContactsOfMovedEntries()
{
    static std::vector<uint32_t> group;
    for (const uint32_t index : ColliderMap::MovedEntries())
    {
        const ColliderMap::Entry& entry = ColliderMap::GetEntry(index);
        if (!entry.hasMoved || entry.isCompared) continue; // deactivated since, or compared with its group
        group.clear();
        ColliderMap::ForEachInSameCell(index, [&](uint32_t other) {
            if (!ColliderMap::GetEntry(other).hasMoved) return;
            ColliderMap::GetEntry(other).isCompared = true;
            group.push_back(other);
        });
        FindContactsOf(group);
    }
}

// Contacts that weren't found again have ended if one of the colliders has moved. Otherwise nobody looked for them, and
// they go on. Those of colliders that were deactivated disappear.
void SortOutOldContacts()
{
    ended.clear();
    for (const Contact& contact : touchingBefore.All())
    {
        if (touching.Has(contact.key)) continue;
        const PlacedShape* one = contact.one ? ColliderMap::Find(*contact.one) : nullptr;
        const PlacedShape* other = contact.other ? ColliderMap::Find(*contact.other) : nullptr;
        if (!one || !other || KeyOf(*one, *other) != contact.key) continue;
        if (ColliderMap::HasMoved(*contact.one) || ColliderMap::HasMoved(*contact.other))
            ended.push_back(contact);
        else
            touching.Add(contact);
    }
}

// Calls the hook, with `other`, on the components of the object of `own`.
void Notify(void (Component::*hook)(Ref<Collider>), const Ref<Collider>& own, const Ref<Collider>& other)
{
    if (!own || !other || !own->IsActive() || !other->IsActive()) return;
    Triggers::Own = own;
    const Ref<Object> host = own->Host();
    const auto& components = host->Components();
    for (size_t i = 0; i < components.size() && host;)
    {
        Component& component = *components[i];
        if (component.IsActive()) Guard(component.Type().name(), [&] { (component.*hook)(other); });
        // The hook may have destroyed the object, or components. Then another one may have moved to this index.
        if (host && i < components.size() && components[i].get() == &component) ++i;
    }
}

void NotifyBoth(void (Component::*hook)(Ref<Collider>), const Contact& contact)
{
    Notify(hook, contact.one, contact.other);
    Notify(hook, contact.other, contact.one);
}
}

uint32_t Triggers::PartnersOf(int layer)
{
    static const std::array<uint32_t, 32> partners = [] {
        std::array<uint32_t, 32> table{};
        const auto pair = [&](std::string_view a, std::string_view b) {
            table[size_t(*Layers::Find(a))] |= 1u << *Layers::Find(b);
            table[size_t(*Layers::Find(b))] |= 1u << *Layers::Find(a);
        };
        pair("Entity_Body", "Entity_Body");
        pair("Entity_Body", "Object_Collider");
        pair("Entity_Defending", "Entity_Defending");
        pair("Entity_ItemPicker", "Ground_Item");
        return table;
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
    if (ColliderMap::MovedEntries().empty()) return;
    std::swap(touching, touchingBefore);
    touching.Clear();
    FindContactsOfMovedEntries();
    SortOutOldContacts();
    for (const uint32_t index : ColliderMap::MovedEntries())
    {
        ColliderMap::Entry& entry = ColliderMap::GetEntry(index);
        entry.hasMoved = false;
        entry.isCompared = false;
    }
    ColliderMap::MovedEntries().clear();

    for (const Contact& contact : ended)
        NotifyBoth(&Component::TriggerExit, contact);
    // static is safe: hooks may activate and deactivate colliders, but no other step begins meanwhile.
    static std::vector<Contact> begun;
    begun.clear();
    for (const Contact& contact : touching.All())
        if (!touchingBefore.Has(contact.key)) begun.push_back(contact);
    for (const Contact& contact : begun)
        NotifyBoth(&Component::TriggerEnter, contact);
}
}
