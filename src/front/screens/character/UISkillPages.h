#pragma once
#include "runtime/Instantiate.h"
#include <map>

// A page of passive skills by kind: tabs with rows of slots, all copied from templates. No screen uses them yet.
namespace GameMain
{
ENUMERATION(EnumPassiveSkillType, int32_t, Type_None, Type_Language, Type_Horse, Type_Resource, Type_Other, Type_MAX)

// Copies of an object with the component T, by an index. The original stays hidden.
template<class T> class NumberedCopies
{
public:
    void Begin(Ref<T> original)
    {
        _original = original;
        if (_original) _original->Host()->SetActive(false);
    }
    Ref<T> Get(int32_t index) const // null if there is no such copy
    {
        const auto found = _copies.find(index);
        return found == _copies.end() ? Ref<T>() : found->second;
    }
    Ref<T> GetOrAdd(int32_t index) // null without an original
    {
        const Ref<T> existing = Get(index);
        if (existing || !_original) return existing;
        const Ref<Object> copy = Instantiate(_original->Host(), _original->Host()->Parent());
        copy->SetActive(true);
        return _copies[index] = copy->Get<T>();
    }

private:
    Ref<T> _original;
    std::map<int32_t, Ref<T>> _copies;
};

class UISkillSlot : public Component
{
public:
    void SetSkill() { Host()->SetActive(true); } // only shows the slot, which has no content yet
};
class UIPassiveSkillSlot final : public UISkillSlot
{
};

// A page with the skill slots that its layout lists.
class UISkillPage : public Component
{
public:
    Ref<UISkillSlot> GetSlot(int32_t index) const // null beyond the end
    {
        return size_t(index) < _slots.size() ? _slots[size_t(index)] : Ref<UISkillSlot>();
    }
    static void Fields(auto& self, auto&& field) { field("Slot", self._slots); }

private:
    std::vector<Ref<UISkillSlot>> _slots;
};
class UISkillWindow final : public Component
{
};

class UIPassiveSkillPageRow final : public Component
{
public:
    void Created() override { _slots.Begin(Host()->FindInChildren<UIPassiveSkillSlot>(true)); }
    Ref<UIPassiveSkillSlot> GetOrAddSlot(int32_t index) { return _slots.GetOrAdd(index); }
    Ref<UIPassiveSkillSlot> GetSlot(int32_t index) const { return _slots.Get(index); }

private:
    NumberedCopies<UIPassiveSkillSlot> _slots;
};

class UIPassiveSkillPageTab final : public Component
{
public:
    void Created() override { _rows.Begin(Host()->FindInChildren<UIPassiveSkillPageRow>(true)); }
    Ref<UIPassiveSkillPageRow> GetOrAddRow(int32_t index) { return _rows.GetOrAdd(index); }
    Ref<UIPassiveSkillPageRow> GetRow(int32_t index) const { return _rows.Get(index); }
    Ref<UIPassiveSkillSlot> GetSlot(int32_t rowIndex, int32_t index) const
    {
        const Ref<UIPassiveSkillPageRow> row = GetRow(rowIndex);
        return row ? row->GetSlot(index) : Ref<UIPassiveSkillSlot>();
    }

private:
    NumberedCopies<UIPassiveSkillPageRow> _rows;
};

class UIPassiveSkillPage final : public UISkillPage
{
public:
    struct UIPassiveTab
    {
        EnumPassiveSkillType Type{};
        Ref<UIPassiveSkillPageTab> TabPage;
        static void Fields(auto& self, auto&& field)
        {
            field("Type", self.Type);
            field("Page", self.TabPage);
        }
    };
    Ref<UIPassiveSkillPageTab> GetTab(EnumPassiveSkillType type) const
    {
        const auto found = std::ranges::find(_tabs, type, &UIPassiveTab::Type);
        return found == _tabs.end() ? Ref<UIPassiveSkillPageTab>() : found->TabPage;
    }
    static void Fields(auto& self, auto&& field)
    {
        UISkillPage::Fields(self, field);
        field("Tab", self._tabs);
    }

private:
    std::vector<UIPassiveTab> _tabs;
};
}
