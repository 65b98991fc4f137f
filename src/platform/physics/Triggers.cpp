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
    uint64_t key; // of both showings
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
        for (; !_all.empty(); _all.pop_back()) _slots[Slot(_all.back().key)] = 0; // the last one first, so that all are found
    }
    const std::vector<Contact>& All() const { return _all; }

private:
    size_t Slot(uint64_t key) const
    {
        const size_t mask = _slots.size() - 1;
        size_t at = (key * 0x9E3779B97F4A7C15u >> 32) & mask;
        while (_slots[at] && _all[_slots[at] - 1].key != key) at = (at + 1) & mask;
        return at;
    }
    void Grow()
    {
        _slots.assign(std::max<size_t>(_slots.size() * 2, 1024), 0);
        for (size_t i = 0; i < _all.size(); ++i) _slots[Slot(_all[i].key)] = uint32_t(i + 1);
    }
    std::vector<Contact> _all;
    std::vector<uint32_t> _slots; // place in the list + 1
};

Contacts touching, before;
std::vector<Contact> parted;

glm::vec4 BallAround(const ColliderMap::Entry& entry, size_t i)
{
    const size_t count = entry.shapes.size();
    const float* x = &entry.around[i];
    return {x[0], x[count], x[2 * count], x[3 * count]};
}

// Is it near any of them? The machine looks at several at once.
bool IsNear(glm::vec4 ball, const ColliderMap::Entry& entry)
{
    const size_t count = entry.shapes.size();
    const float *x = entry.around.data(), *y = x + count, *z = y + count, *radius = z + count;
    int near = 0;
    for (size_t i = 0; i < count; ++i)
    {
        const float dx = x[i] - ball.x, dy = y[i] - ball.y, dz = z[i] - ball.z, reach = radius[i] + ball.w;
        near |= dx * dx + dy * dy + dz * dz <= reach * reach;
    }
    return near;
}

void Compare(const ColliderMap::Entry& a, const ColliderMap::Entry& b)
{
    for (size_t i = 0; i < a.shapes.size(); ++i)
    {
        const glm::vec4 ball = BallAround(a, i);
        const glm::vec3 outside = glm::max(glm::max(b.low - glm::vec3(ball), glm::vec3(ball) - b.high), 0.0f);
        if (glm::dot(outside, outside) > ball.w * ball.w || !IsNear(ball, b)) continue; // most end here
        for (size_t k = 0; k < b.shapes.size(); ++k)
        {
            const glm::vec4 near = BallAround(b, k);
            const glm::vec3 apart = ball - near;
            if (glm::dot(apart, apart) > (ball.w + near.w) * (ball.w + near.w)) continue;
            const PlacedShape &one = a.shapes[i], &other = b.shapes[k];
            if (!(one.isTrigger || other.isTrigger) || (one.owner && one.owner == other.owner)) continue;
            if (one.surface && other.surface) continue; // two pieces of land
            if (!(one.surface ? Touches(other.solid, one) : Touches(one.solid, other))) continue;
            const auto [low, high] = std::minmax(one.showing, other.showing);
            touching.Add({uint64_t(high) << 32 | low, *one.collider, *other.collider});
        }
    }
}

void FindContacts()
{
    std::swap(touching, before);
    touching.Clear();
    for (const uint32_t place : ColliderMap::Moved())
    {
        const ColliderMap::Entry& entry = ColliderMap::At(place);
        if (!entry.hasMoved) continue; // hidden since
        const Passage around{(entry.low + entry.high) * 0.5f, glm::vec3(0), (entry.high - entry.low) * 0.5f};
        ColliderMap::Each(around, Triggers::PartnersOf(entry.object->Layer), [&](uint32_t other) {
            const ColliderMap::Entry& near = ColliderMap::At(other);
            if (other != place && !(near.hasMoved && other < place)) Compare(entry, near); // two that moved: once
        });
    }
    parted.clear();
    for (const Contact& contact : before.All())
        if (!touching.Has(contact.key))
        {
            const PlacedShape *one = contact.one ? ColliderMap::Find(*contact.one) : nullptr,
                              *other = contact.other ? ColliderMap::Find(*contact.other) : nullptr;
            if (!one || !other || (uint64_t(std::max(one->showing, other->showing)) << 32 | std::min(one->showing, other->showing)) != contact.key) continue;
            if (ColliderMap::HasMoved(*contact.one) || ColliderMap::HasMoved(*contact.other)) parted.push_back(contact);
            else touching.Add(contact);
        }
    for (const uint32_t place : ColliderMap::Moved()) ColliderMap::At(place).hasMoved = false;
    ColliderMap::Moved().clear();
}

// The components on the object of `own` hear of `other`.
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
    static std::vector<Contact> met; // hooks may hide and show, but no step begins meanwhile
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
