#include "scenes/NamePlates.h"
#include "actors/IActor.h"
#include "assets/Assets.h"
#include "assets/Template.h"
#include "entities/EntityHUD.h"
#include "entities/IGameEntity.h"
#include "model/events/TargetEvents.h"
#include "runtime/Clock.h"
#include "ui/PlaceLabel.h"

namespace GameMain
{
class NamePlates::Plate final : public EntityHUD
{
public:
    Plate(const IGameEntity& entity, Ref<Object> canvas)
        : _owner(entity.GetActor()), _label(Instantiate(Assets::LoadNow<Template>("GamePlay/GroundItem/Label.xml"), canvas)->Get<PlaceLabel>())
    {
        _label->Follows = static_cast<Object&>(entity.GetActor()->GetTransform());
        _label->Host()->Name = "NamePlate";
        SetVisibleName(entity.GetVisibleName());
    }
    ~Plate() override
    {
        if (_label) Destroy(_label->Host());
    }
    void FindHeight()
    {
        if (_label && _owner) _label->Above = _owner->GetBounds().Extents.y * 2 + (_owner->IsMountingHorse() ? 0.9f : 0.1f);
    }
    void SetType(uint32_t, EnumActorType) override {}
    void SetVisibleName(const std::string& richText) override { _name = richText, Show(); }
    void SetGuildName(const std::string& name) override { _guild = name, Show(); }
    void SetMessageBubbleActive(bool isActive) override { _isTalking = isActive, Show(); }
    void SetMessageBubbleText(const std::string& text) override { _words = text, Show(); }

private:
    void Show()
    {
        std::string text = _isTalking && !_words.empty() ? _words + "<br>" : "";
        if (!_guild.empty()) text += _guild + "<br>";
        if (_label) _label->SetText(text + _name);
    }
    Ref<IActor> _owner;
    Ref<PlaceLabel> _label;
    std::string _name, _guild, _words;
    bool _isTalking = false;
};

NamePlates::NamePlates() = default;
NamePlates::~NamePlates() = default;

void NamePlates::Created()
{
    TargetEvents::Instance().EventCreateEntityHUD.Add(*this, [this](Ref<IGameEntity> entity) -> Ref<EntityHUD> {
        auto& plate = _plates[int32_t(entity->GetVID())];
        plate = std::make_unique<Plate>(*entity, Host());
        return *plate;
    });
    TargetEvents::Instance().EventDeleteEntityHUD.Add(*this, [this](int32_t vid) { _plates.erase(vid); });
}

void NamePlates::LateUpdate(float)
{
    for (const auto& [vid, plate] : _plates) plate->FindHeight();
}
}
