#include "ui/logic/UILogic.h"
#include "ui/logic/WindowManager.h"
#include <algorithm>
#include <map>

namespace GameMain
{
namespace
{
// Elements under a pointer, by layer, the highest layer first. In each layer, the latest element is at the end.
std::map<EnumUILayer, std::vector<Ref<UILogic>>, std::greater<>> hovered;
}

void UILogic::Created()
{
    if (WindowManager::Instantiated()) WindowManager::Instance().Register(*this);
}

void UILogic::Destroyed()
{
    if (WindowManager::Instantiated()) WindowManager::Instance().Unregister(*this);
}

Ref<UILogic> UILogic::GetRoot()
{
    Ref<UILogic> root = *this;
    while (root->_parent)
        root = root->_parent;
    return root;
}

Ref<UILogic> UILogic::PickWindow(float, float) { return IsFlag(FLAG_NOT_PICK) ? Ref<UILogic>() : Ref<UILogic>(*this); }

Ref<UILogic> UILogic::GetPicked()
{
    for (const auto& [layer, elements] : hovered)
        for (size_t i = elements.size(); i--;)
            if (elements[i]) return elements[i];
    return {};
}

void UILogic::EnterHovered()
{
    if (UIType() == EnumUIType::Empty || _isAdded) return;
    _isAdded = true;
    auto& layer = hovered[Layer()];
    std::erase_if(layer, [](const Ref<UILogic>& element) { return !element; });
    layer.push_back(*this);
}

void UILogic::LeaveHovered()
{
    if (!_isAdded) return;
    _isAdded = false;
    std::erase(hovered[Layer()], Ref<UILogic>(*this));
}
}
