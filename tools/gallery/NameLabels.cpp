#include "NameLabels.h"
#include "actors/Actor.h"
#include "assets/Template.h"
#include "entities/IGameEntity.h"
#include "model/events/TargetEvents.h"
#include "ui/PlaceLabel.h"

using namespace GameMain;

struct NameLabels::Plate final : EntityHUD
{
    Plate(Ref<IActor> owner, Ref<Object> canvas) : owner(owner)
    {
        label = Instantiate(Assets::LoadNow<Template>("GamePlay/GroundItem/Label.xml"), canvas)->Get<PlaceLabel>();
        label->Follows = dynamic_cast<Actor&>(*owner).Host();
    }
    ~Plate() override
    {
        if (label) Destroy(label->Host());
    }

    void SetType(uint32_t, EnumActorType) override {}
    void SetVisibleName(const std::string& text) override { name = text, Show(); }
    void SetGuildName(const std::string& text) override { guild = text, Show(); }
    void SetMessageBubbleActive(bool isActive) override { isTalking = isActive, Show(); }
    void SetMessageBubbleText(const std::string& text) override { speech = text, Show(); }
    void Show() { label->SetText((isTalking ? speech + "\n" : "") + name + (guild.empty() ? "" : "\n[" + guild + "]")); }

    Ref<IActor> owner;
    Ref<PlaceLabel> label;
    std::string name, guild, speech;
    bool isTalking = false;
};

void NameLabels::Created()
{
    TargetEvents::Instance().EventCreateEntityHUD.Add(*this, [this](Ref<IGameEntity> entity) -> Ref<EntityHUD> {
        const Ref<IActor> actor = entity->GetActor();
        std::shared_ptr<Plate>& plate = _plates[actor.Id()];
        if (!plate) plate = std::make_shared<Plate>(actor, Host());
        return *plate;
    });
    TargetEvents::Instance().EventDeleteEntityHUD.Add(*this, [this](int32_t id) { _plates.erase(id); });
}

void NameLabels::LateUpdate(float)
{
    for (const auto& [id, plate] : _plates)
        if (plate->owner) plate->label->Above = plate->owner->GetBounds().Extents.y * 2 + (plate->owner->IsMountingHorse() ? 0.9f : 0.1f);
}
