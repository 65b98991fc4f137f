#include "drawing/Model.h"

namespace Platform
{
void ModelView::Show(const Asset<Platform::Model>& model)
{
    for (const Ref<Object>& part : _parts)
        if (part) Destroy(part);
    _parts.clear();
    _model = model;
    if (!model) return;
    const Ref<BoneAnimator> bones = ReplaceBones();
    for (const Model::Part& part : model->parts)
    {
        Ref<Object> parent = Host();
        if (part.bone >= 0)
            parent = bones->Bone(part.bone);
        else if (part.parent >= 0)
            parent = _parts[size_t(part.parent)];
        const Ref<Object> object = Object::Create(part.name, parent);
        object->SetLocalPosition(part.position);
        object->SetLocalRotation(part.rotation);
        object->SetLocalScale(part.scale);
        for (const Model::Primitive& primitive : part.primitives)
            AddView(*object, primitive, bones);
        if (part.swing.Moves()) AddSwing(*object, part.swing);
        _parts.push_back(object);
    }
}

Ref<BoneAnimator> ModelView::ReplaceBones()
{
    if (const Ref<BoneAnimator> old = Host()->Get<BoneAnimator>()) DestroyNow(old);
    if (!_model->skeleton) return {};
    const Ref<BoneAnimator> bones = Host()->Add<BoneAnimator>();
    bones->SetSkeleton(_model->skeleton);
    return bones;
}

void ModelView::AddView(Object& object, const Platform::Model::Primitive& primitive, const Ref<BoneAnimator>& bones)
{
    Ref<MeshView> view;
    if (primitive.skin)
    {
        const Ref<SkinView> skinned = object.Add<SkinView>();
        skinned->Pose = bones->AttachSkin(primitive.skin);
        view = skinned;
    }
    else
        view = object.Add<MeshView>();
    view->Mesh = Asset(primitive.mesh);
    view->Material = Asset(primitive.material);
    view->CastsShadow = primitive.material->blend == Material::Blend::Opaque && !primitive.material->glows;
}

void ModelView::AddSwing(Object& object, const Platform::Swing& swing) const
{
    const Ref<Sway> sway = object.Add<Sway>();
    sway->Swing = swing;
    const glm::vec3 position = Host()->Position(); // neighbours don't swing in step
    sway->Start = position.x * 0.37f + position.z * 0.61f;
}
}
