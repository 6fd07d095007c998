#pragma once

// What viewports, tiled viewports and named views share, and the viewport entity.

#include "kit/db/records/record.h"

struct CameraData {
    OdGePoint3d target;
    OdGeVector3d direction{0, 0, 1}; ///< From the target to the camera.
    double twist = 0;
    OdGePoint2d center; ///< Of the field, in display coordinates about the target.
    double height = 1;
    double width = 1; ///< Not used by a viewport entity, whose own shape decides.
    double lensLength = 50;
    double frontClip = 0, backClip = 0;
    bool perspective = false, frontClipOn = false, backClipOn = false, frontClipAtEye = true;
    bool isMoved = false; ///< By who has the drawing open. No file stores it.
    OD_FIELDS(target, direction, twist, center, height, width, lensLength, frontClip, backClip, perspective,
              frontClipOn, backClipOn, frontClipAtEye, isMoved)
};

struct CoordinateSystemData {
    OdGePoint3d origin;
    OdGeVector3d xAxis{1, 0, 0}, yAxis{0, 1, 0};
    double elevation = 0;
    int16_t orthographic = 0; ///< 0 none, 1 top, 2 bottom, 3 front, 4 back, 5 left, 6 right.
    OdDbObjectId named, base;
    OD_FIELDS(origin, xAxis, yAxis, elevation, orthographic, named, base)
};

struct ShadingData {
    uint8_t renderMode = 0; ///< 0 flat wireframe, 1 wireframe, 2 hidden, 3 flat, 4 Gouraud, 5 and 6 these with edges.
    OdDbObjectId visualStyle, background, sun;
    bool defaultLights = true;
    uint8_t defaultLightType = 1;
    double brightness = 0, contrast = 0;
    OdCmColor ambient = OdCmEntityColor::fromIndex(250);
    OD_FIELDS(renderMode, visualStyle, background, sun, defaultLights, defaultLightType, brightness, contrast, ambient)
};

/// Grid, snap and icon of a viewport.
struct DrawingAidsData {
    bool gridOn = false, snapOn = false, isometricSnap = false;
    int16_t isometricPlane = 0; ///< 0 left, 1 top, 2 right.
    OdGeVector2d gridSpacing{10, 10}, snapSpacing{10, 10};
    OdGePoint2d snapBase;
    double snapAngle = 0;
    int16_t gridFlags = 3; ///< 1 beyond the limits, 2 adaptive, 4 subdivided, 8 follows the UCS.
    int16_t gridMajor = 5;
    int16_t circleZoom = 1000;
    bool fastZoom = true;
    bool iconVisible = true, iconAtOrigin = true;
    bool ucsFollows = false, ucsPerViewport = true;
    OD_FIELDS(gridOn, snapOn, isometricSnap, isometricPlane, gridSpacing, snapSpacing, snapBase, snapAngle, gridFlags,
              gridMajor, circleZoom, fastZoom, iconVisible, iconAtOrigin, ucsFollows, ucsPerViewport)
};

/// A window of a layout onto model space. The first one of a layout stands for the sheet itself.
struct ViewportData : RecordOf<EntityData, OdDbKind::Viewport> {
    OdGePoint3d center;
    double width = 1, height = 1;
    bool off = false, locked = false, clipped = false, hideInPlot = false;
    OdDbObjectId clipEntity;
    CameraData camera;
    CoordinateSystemData ucs;
    ShadingData shading;
    DrawingAidsData aids;
    OdDbObjectIdArray frozenLayers;
    OdString styleSheet;
    int16_t shadePlotMode = 0;
    OdDbObjectId shadePlot;
    OD_FIELDS(center, width, height, off, locked, clipped, hideInPlot, clipEntity, camera, ucs, shading, aids,
              frozenLayers, styleSheet, shadePlotMode, shadePlot)
};

/// The switches of a viewport as the one word that both file formats store.
uint32_t viewportStatusFlags(const ViewportData& viewport);
void setViewportStatusFlags(ViewportData& viewport, uint32_t flags);
