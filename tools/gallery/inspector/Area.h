#pragma once
#include "core/Delegate.h"
#include "runtime/Instantiate.h"
#include "ui/Label.h"

// A part of the inspector that shows one model. It draws anew in the frame in which the model has told something.
class Area : public Platform::Component
{
public:
    void LateUpdate(float) override
    {
        if (std::exchange(_isOld, false)) Redraw();
    }

protected:
    virtual void Redraw() = 0;
    void SetOld() { _isOld = true; }
    template<class... Payload> void RedrawAt(VuriZaz::Delegate<Payload...>& event)
    {
        event.Add(*this, [this](const Payload&...) { SetOld(); });
    }
    void Write(std::string_view path, std::string_view text) const { Write(Host(), path, text); }
    static void Write(const Platform::Ref<Platform::Object>& below, std::string_view path, std::string_view text)
    { below->Find(path)->Get<Platform::Label>()->SetText(text); }

private:
    bool _isOld = true;
};

// Copies of one object, as many as there is something to show.
class Rows
{
public:
    Rows() = default;
    explicit Rows(Platform::Ref<Platform::Object> sample) : _sample(sample) { _sample->SetActive(false); }
    void Fill(const auto& items, auto&& show) // show(row, item)
    {
        size_t count = 0;
        for (const auto& item : items)
        {
            if (count == _rows.size()) _rows.push_back(Instantiate(_sample, _sample->Parent()));
            _rows[count]->SetActive(true);
            show(_rows[count++], item);
        }
        while (count < _rows.size()) _rows[count++]->SetActive(false);
    }

private:
    Platform::Ref<Platform::Object> _sample;
    std::vector<Platform::Ref<Platform::Object>> _rows;
};

// "Skill master" for ("PARTY_ROLE_SKILL_MASTER", "PARTY_ROLE_").
std::string ReadableName(std::string_view member, std::string_view prefix);

// Makes them known to layouts.
void RegisterCharacterAreas();
void RegisterTalkAreas();
void RegisterPeopleAreas();
