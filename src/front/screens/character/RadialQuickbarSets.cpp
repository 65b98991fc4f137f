#include "runtime/Instantiate.h"
#include "screens/character/RadialQuickbar.h"

// Adding and removing sets.
namespace GameMain
{
void RadialQuickbar::CreateNewQuickbar()
{
    const size_t index = QuickbarParents.size();
    const Ref<Object> object = Object::Create(fmt::format("Quickbar Set {:02}", index), *Host());
    Rectangle::GetOrAdd(*object).Read("fill");
    QuickbarParent set{Rectangle::GetOrAdd(*object), object->Add<Group>(), _dots ? CreateDot(index) : Ref<Image>(), {}};
    for (int32_t i = 0; i < _buttonsInSet; ++i)
    {
        const Ref<Object> copy = Instantiate(_buttonTemplate, object);
        copy->Name = fmt::format("Quickbar Button {:02}", i);
        const auto button = std::make_shared<RadialQuickbarButton>(
            RadialQuickbarButton{*this, Rectangle::GetOrAdd(*copy), int32_t(index), i});
        const Ref<QuickBarButton> shown = copy->Get<QuickBarButton>();
        shown->SetSlotIndex(uint8_t(_baseIndex + int32_t(index) * _buttonsInSet + i));
        shown->SetHandler(button);
        button->buttonTransform->SetAnchor(glm::vec2(0.5f));
        button->buttonTransform->SetPivot(glm::vec2(0.5f));
        set.QuickbarButtons.push_back(button);
        copy->SetActive(true);
    }
    QuickbarParents.push_back(std::move(set));
    UpdateQuickbarPositioning();
}

Ref<Image> RadialQuickbar::CreateDot(size_t set) const
{
    const Ref<Object> object = Object::Create(fmt::format("Set Display Image {:02}", set), _dots);
    const Ref<Image> dot = object->Add<Image>();
    dot->PointerTarget = false;
    dot->SetPicture(_dotPicture);
    return dot;
}

void RadialQuickbar::DeleteThisParent(size_t set)
{
    FinishTransition();
    const QuickbarParent& gone = QuickbarParents[set];
    if (gone.setDisplayImage) Destroy(gone.setDisplayImage->Host());
    Destroy(gone.transform->Host());
    QuickbarParents.erase(QuickbarParents.begin() + ptrdiff_t(set));
}

void RadialQuickbar::RemoveEmptyQuickbarSets()
{
    for (size_t set = QuickbarParents.size(); set-- > 0 && QuickbarParents.size() > 1;)
        if (std::ranges::none_of(QuickbarParents[set].QuickbarButtons,
                                 [](const auto& button) { return button->Registered; }))
            DeleteThisParent(set);
    CurrentParentIndex = std::clamp(CurrentParentIndex, 0, std::max(int32_t(QuickbarParents.size()) - 1, 0));
    UpdateQuickbarPositioning();
}

void RadialQuickbar::ClearQuickbar()
{
    while (QuickbarParents.size() > 1)
        DeleteThisParent(QuickbarParents.size() - 1);
    CurrentParentIndex = 0;
    UpdateQuickbarPositioning();
}
}
