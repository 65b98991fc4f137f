#include "ui/toolkit/InputNode.h"
#include <algorithm>

namespace GameMain::InputSystem
{
void InputNode::TranslateInput(std::vector<EnumCommand>& commands, Axes& axes, EnumCursorResult& cursor)
{
    std::erase_if(_children, [](const Ref<InputNode>& child) { return !child; });
    const auto children = _children; // a copy, as handlers may change the list
    for (size_t i = children.size(); i--;)
        if (children[i] && children[i]->Enabled() && children[i]->Host()->ActiveInTree())
            children[i]->TranslateInput(commands, axes, cursor);

    for (size_t i = 0; i < commands.size();)
        switch (TranslateCommand(commands[i]))
        {
        case ETranslateResult::Ignore: ++i; break;
        case ETranslateResult::Block: commands.erase(commands.begin() + ptrdiff_t(i)); break;
        case ETranslateResult::BlockAll: commands.clear(); break;
        }
    if (axes) TranslateAxes(axes);
    cursor = std::max(cursor, ShouldLockCursor());
}

void InputNode::CheckDuplicateChildren()
{
    std::vector<Ref<InputNode>> kept;
    for (size_t i = _children.size(); i--;)
        if (std::ranges::find(kept, _children[i]) == kept.end()) kept.push_back(_children[i]);
    _children.assign(kept.rbegin(), kept.rend());
}

void InputNode::RecacheChildren()
{
    _children.clear();
    for (const auto& child : Host()->Children())
        if (const Ref<InputNode> node = child->Get<InputNode>())
        {
            _children.push_back(node);
            node->RecacheChildren();
        }
}
}
