#include "tools/painter/tracing/Tracer.h"

#include <cstring>
#include <memory>

#include "tools/painter/Camera.h"

namespace painter {

namespace {

RTCDevice Device() {
    // One thread each: sprites are painted side by side instead.
    thread_local const std::unique_ptr<RTCDeviceTy, void (*)(RTCDevice)> device(rtcNewDevice("threads=1"),
                                                                                rtcReleaseDevice);
    return device.get();
}

bool IsLeftByCuts(const Model& model, int index, Vector point) {
    const Shape& shape = model.shapes[index];
    const Shape& whole = shape.cutFrom < 0 ? shape : model.shapes[shape.cutFrom];
    if (shape.cutFrom >= 0 && !whole.solid.Holds(point)) return false;
    return std::ranges::none_of(
        whole.cuts, [&](int cut) { return cut != index && model.shapes[cut].solid.Holds(point); });
}

void DropWhatIsCut(const RTCFilterFunctionNArguments* call) {
    const RTCRay ray = rtcGetRayFromRayN(call->ray, call->N, 0);
    const Vector point =
        Vector{ray.org_x, ray.org_y, ray.org_z} + Vector{ray.dir_x, ray.dir_y, ray.dir_z} * ray.tfar;
    const int shape = int(RTCHitN_geomID(call->hit, call->N, 0));
    if (!IsLeftByCuts(*static_cast<const Model*>(call->geometryUserPtr), shape, point)) call->valid[0] = 0;
}

void DropAll(const RTCFilterFunctionNArguments* call) {
    call->valid[0] = 0;
}

RTCRay MakeRay(Vector from, Vector to, float nearest, float reach) {
    return {from.x, from.y, from.z, nearest, to.x, to.y, to.z, 0, reach, ~0u, 0, 0};
}

/// Embree 3, as in Debian 12, needs a context even where there is nothing to say.
void Trace(auto* function, RTCScene scene, auto* ray) {
#if RTC_VERSION_MAJOR < 4
    RTCIntersectContext context;
    rtcInitIntersectContext(&context);
    function(scene, &context, ray);
#else
    function(scene, ray, nullptr);
#endif
}

template <class T>
void Fill(RTCGeometry geometry, RTCBufferType type, RTCFormat format, const std::vector<T>& items) {
    std::memcpy(rtcSetNewGeometryBuffer(geometry, type, 0, format, sizeof(T), items.size()),
                items.data(),
                sizeof(T) * items.size());
}

}  // namespace

Tracer::Tracer(const Model& model, const std::function<bool(const Shape&)>& isWanted)
    : scene(rtcNewScene(Device())) {
    rtcSetSceneFlags(scene, RTC_SCENE_FLAG_ROBUST);
    for (unsigned index = 0; index < model.shapes.size(); ++index) {
        const Shape& shape = model.shapes[index];
        if (!isWanted(shape)) continue;
        const Mesh mesh = shape.solid.MakeMesh();
        if (shape.cutFrom < 0)
            for (const Vector point : mesh.points) seen.Add(Project(point));

        const RTCGeometry geometry = rtcNewGeometry(Device(), RTC_GEOMETRY_TYPE_QUAD);
        Fill(geometry, RTC_BUFFER_TYPE_VERTEX, RTC_FORMAT_FLOAT3, mesh.points);
        Fill(geometry, RTC_BUFFER_TYPE_INDEX, RTC_FORMAT_UINT4, mesh.quads);
        rtcSetGeometryUserData(geometry, const_cast<Model*>(&model));
        if (shape.cutFrom >= 0 || !shape.cuts.empty()) {
            rtcSetGeometryIntersectFilterFunction(geometry, DropWhatIsCut);
            rtcSetGeometryOccludedFilterFunction(geometry, DropWhatIsCut);
        }
        if (shape.material.finish == Finish::Glass || shape.material.finish == Finish::Glow)
            rtcSetGeometryOccludedFilterFunction(geometry, DropAll);
        rtcCommitGeometry(geometry);
        rtcAttachGeometryByID(scene, geometry, index);
        rtcReleaseGeometry(geometry);
    }
    rtcCommitScene(scene);
}

std::optional<Hit> Tracer::FindFirst(Vector from, Vector direction, float nearest) const {
    RTCRayHit query{MakeRay(from, direction, nearest, 1e9f), {}};
    query.hit.geomID = RTC_INVALID_GEOMETRY_ID;
    Trace(rtcIntersect1, scene, &query);
    if (query.hit.geomID == RTC_INVALID_GEOMETRY_ID) return std::nullopt;
    return Hit{int(query.hit.geomID), query.ray.tfar};
}

bool Tracer::IsShaded(Vector from, Vector direction, float reach) const {
    RTCRay ray = MakeRay(from, direction, 0, reach);
    Trace(rtcOccluded1, scene, &ray);
    return ray.tfar < 0;
}

}  // namespace painter
