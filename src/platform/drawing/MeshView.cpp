#include "drawing/MeshView.h"
#include "drawing/InSight.h"

namespace Platform
{
void MeshView::Activated()
{
    _place = _all.size();
    _all.push_back(this);
    _body = Host()->InParents<OneBody>();
}

void MeshView::Deactivated()
{
    _all[_place] = _all.back();
    _all[_place]->_place = _place;
    _all.pop_back();
}

Ref<OneBody> MeshView::PartOf() const { return _body && _body->Rider ? _body->Rider : _body; }
}
