#include "ui/Mirror.h"
#include "ui/Rectangle.h"

namespace Platform
{
void Mirror::Switch(bool rightToLeft)
{
    if (std::exchange(_rightToLeft, rightToLeft) != rightToLeft) _switched();
}

void Mirror::Created()
{
    _switched.Add(*this, [this] { Apply(); });
    Apply();
}

void Mirror::Apply() { Rectangle::GetOrAdd(*Host()).MirrorChildren(_rightToLeft && !Off); }
}
