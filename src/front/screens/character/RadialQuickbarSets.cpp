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
    QuickbarParent set{.transform = Rectangle::GetOrAdd(*object),
                       .canvasGroup = object->Add<Group>(),
                       .setDisplayImage = _dots ? CreateDot(index) : Ref<Image>(),
                       .QuickbarButtons = {}};
    for (int32_t i = 0; i < _buttonsInSet; ++i)
    {
        const Ref<Object> copy = Instantiate(_buttonTemplate, object);
        copy->Name = fmt::format("Quickbar Button {:02}", i);
        const auto data =
            std::make_shared<RadialQuickbarButton>(RadialQuickbarButton{.Quickbar = *this,
                                                                        .buttonTransform = Rectangle::GetOrAdd(*copy),
                                                                        .ParentIndex = int32_t(index),
                                                                        .ButtonIndex = i});
        data->buttonTransform->SetAnchor(glm::vec2(0.5f));
        data->buttonTransform->SetPivot(glm::vec2(0.5f));
        const Ref<QuickBarButton> button = copy->Get<QuickBarButton>();
        button->SetSlotIndex(uint8_t(_baseIndex + int32_t(index) * _buttonsInSet + i));
        button->SetHandler(data);
        set.QuickbarButtons.push_back(data);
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
    const QuickbarParent& removed = QuickbarParents[set];
    if (removed.setDisplayImage) Destroy(removed.setDisplayImage->Host());
    Destroy(removed.transform->Host());
    QuickbarParents.erase(QuickbarParents.begin() + ptrdiff_t(set));
}

void RadialQuickbar::RemoveEmptyQuickbarSets()
{
    const auto isEmpty = [](const QuickbarParent& set) {
        return std::ranges::none_of(set.QuickbarButtons, [](const auto& button) { return button->Registered; });
    };
    for (size_t set = QuickbarParents.size(); set-- > 0 && QuickbarParents.size() > 1;) // one set remains in any case
        if (isEmpty(QuickbarParents[set])) DeleteThisParent(set);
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
