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
    if (const Ref<BoneAnimator> before = Host()->Get<BoneAnimator>()) DestroyNow(before);
    const Ref<BoneAnimator> bones = model->skeleton ? Host()->Add<BoneAnimator>() : Ref<BoneAnimator>();
    if (bones) bones->SetSkeleton(model->skeleton);
    for (const Model::Part& part : model->parts)
    {
        const Ref<Object> above = part.bone >= 0     ? bones->Bone(part.bone)
                                  : part.parent >= 0 ? _parts[size_t(part.parent)]
                                                     : Host();
        const Ref<Object> object = Object::Create(part.name, above);
        object->SetLocalPosition(part.position);
        object->SetLocalRotation(part.rotation);
        object->SetLocalScale(part.scale);
        for (const auto& [mesh, material, skin] : part.primitives)
        {
            const Ref<SkinView> hung = skin ? object->Add<SkinView>() : Ref<SkinView>();
            if (hung) hung->Pose = bones->AttachSkin(skin);
            const Ref<MeshView> view = hung ? Ref<MeshView>(hung) : object->Add<MeshView>();
            view->Mesh = Asset(mesh);
            view->Material = Asset(material);
            view->CastsShadow = material->blend == Material::Blend::Opaque && !material->glows;
        }
        if (part.swing.Moves())
        {
            const Ref<Drift> drift = object->Add<Drift>();
            drift->Swing = part.swing;
            const glm::vec3 place = Host()->Position(); // neighbours don't swing in step
            drift->Start = place.x * 0.37f + place.z * 0.61f;
        }
        _parts.push_back(object);
    }
}
}
