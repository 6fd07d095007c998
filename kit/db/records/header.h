/*
 * Holds what a drawing keeps for itself rather than for one object: system variables, summary
 * information and the ids from which its objects are found. HeaderData gathers these groups into
 * one record, so the generic functions compare, swap and search it like any entity. Nested groups
 * are entered field by field, which lets a single variable be undone, while a list or array counts
 * as a whole. The initial values make up the header of a new drawing, in which the ids are still
 * null.
 */
#pragma once

#include "kit/db/records/symbols.h"

/// A Julian day and the time in it, or a duration.
struct DateData {
    // The milliseconds count within the day, so a duration of a day and a half is 1 and 43200000.
    // The two are separate fields to the comparison, and a change of time within one day marks
    // only the second.
    int32_t days = 0, milliseconds = 0;
    OD_FIELDS(days, milliseconds)
};

/// The variables that model space and the current paper space have each, the latter under names that start with P.
struct SpaceVars {
    // The extents start inside out, which means empty. The first point replaces both corners
    // without a special case: for x = 3 the smaller of 1e20 and 3 is 3, and so is the larger of
    // -1e20 and 3. Test for a minimum above the maximum before using them as a box.
    OdGePoint3d insbase, extmin{1e20, 1e20, 1e20}, extmax{-1e20, -1e20, -1e20};
    OdGePoint2d limmin, limmax{12, 9};
    bool limcheck = false;
    double elevation = 0;
    OdGePoint3d ucsorg;
    // The third axis is not stored, as it is the cross product of these two: (1,0,0) and (0,1,0)
    // give (0,0,1). They have to stay perpendicular and of length 1.
    OdGeVector3d ucsxdir{1, 0, 0}, ucsydir{0, 1, 0};
    OdDbObjectId ucsname, ucsorthoref, ucsbase;
    int16_t ucsorthoview = 0;
    OdGePoint3d ucsorgtop, ucsorgbottom, ucsorgleft, ucsorgright, ucsorgfront, ucsorgback;
    OD_FIELDS(insbase, extmin, extmax, limmin, limmax, limcheck, elevation, ucsorg, ucsxdir, ucsydir, ucsname,
              ucsorthoref, ucsbase, ucsorthoview, ucsorgtop, ucsorgbottom, ucsorgleft, ucsorgright, ucsorgfront,
              ucsorgback)
};

// Each of the fixed texts can be undone alone, but `custom` is one list: a change to one pair
// takes the whole list with it. Nothing in the type prevents two pairs with the same key.
struct SummaryInfoData {
    struct Pair {
        OdString key, value;
        OD_FIELDS(key, value)
    };
    OdString title, subject, author, keywords, comments, lastSavedBy, revisionNumber;
    std::vector<Pair> custom;
    OD_FIELDS(title, subject, author, keywords, comments, lastSavedBy, revisionNumber, custom)
};

/// The system variables that a drawing stores, under their own names, with the values of a new imperial drawing.
struct HeaderVars {
    // A variable added here must also go into OD_FIELDS, or its changes are not noticed. Each
    // takes at least one bit of FieldSet, which has 320 for the whole header; setting a bit beyond
    // them throws std::out_of_range.
    bool dimaso = true, dimsho = true, plinegen = false, orthomode = false, regenmode = true, fillmode = true;
    bool qtextmode = false, psltscale = true, usrtimer = true, skpoly = false, angdir = false, splframe = false;
    bool mirrtext = false, worldview = true, tilemode = true, visretain = true, dispsilh = false, pellipse = false;
    bool lwdisplay = false, xedit = true, extnames = true, pstylemode = true, olestartup = false;
    bool cameradisplay = false, realworldscale = true;
    int16_t measurement = 0, insunits = 1, lunits = 2, luprec = 4, aunits = 0, auprec = 0, unitmode = 0;
    int16_t proxygraphics = 1, treedepth = 3020, attmode = 1, pdmode = 0, maxactvp = 64, isolines = 4, textqlty = 50;
    int16_t useri1 = 0, useri2 = 0, useri3 = 0, useri4 = 0, useri5 = 0;
    int16_t splinesegs = 8, splinetype = 6, surfu = 6, surfv = 6, surftype = 6, surftab1 = 6, surftab2 = 6;
    int16_t shadedge = 3, shadedif = 70, cmljust = 0, tstackalign = 1, tstacksize = 70, cepsntype = 0;
    int16_t obscolor = 257, intersectioncolor = 257, loftparam = 7;
    uint8_t endcaps = 0, joinstyle = 0, sortents = 127, indexctl = 0, hidetext = 1, xclipframe = 2, dimassoc = 2;
    uint8_t halogap = 0, obsltype = 0, intersectiondisplay = 0, solidhist = 0, showhist = 1, loftnormals = 1;
    uint8_t lightglyphdisplay = 1, tilemodelightsynch = 1, dwfframe = 2, dgnframe = 0, cshadow = 0;
    int32_t timezone = -8000;
    int64_t requiredversions = 0;
    double ltscale = 1, celtscale = 1, textsize = 0.2, tracewid = 0.05, sketchinc = 0.1, filletrad = 0, thickness = 0;
    double angbase = 0, pdsize = 0, plinewid = 0, facetres = 0.5, cmlscale = 1, psvpscale = 0;
    double userr1 = 0, userr2 = 0, userr3 = 0, userr4 = 0, userr5 = 0;
    double chamfera = 0, chamferb = 0, chamferc = 0, chamferd = 0;
    double stepspersec = 2, stepsize = 6, lenslength = 50, cameraheight = 0, psolwidth = 0.25, psolheight = 4;
    // A C++ name cannot begin with a digit, so "3D" has moved to the end.
    double dwfprec3d = 2; ///< 3DDWFPREC
    // The angles are in radians: the default is 90 degrees.
    double loftang1 = OdPI / 2, loftang2 = OdPI / 2, loftmag1 = 0, loftmag2 = 0;
    double latitude = 37.795, longitude = -122.394, northdirection = 0, shadowplanelocation = 0;
    OdString menu = ".", hyperlinkbase, stylesheet, projectname, fingerprintguid, versionguid;
    // The first two are moments and the last two durations, though they share a type. A difference
    // between moments must borrow a day when the milliseconds become negative.
    DateData tdcreate, tdupdate, tdindwg, tdusrtimer;
    OdCmColor cecolor, interferecolor = OdCmEntityColor::fromIndex(1);
    OdLineWeight celweight = kLnWtByLayer;
    // Null until the objects they name exist. forEachId() passes over them while they are null and
    // reports them afterwards.
    OdDbObjectId clayer, textstyle, celtype, cmaterial, dimstyle, cmlstyle, cepsnid;
    OdDbObjectId interfereobjvs, interferevpvs, dragvs;
    OD_FIELDS(dimaso, dimsho, plinegen, orthomode, regenmode, fillmode, qtextmode, psltscale, usrtimer, skpoly, angdir,
              splframe, mirrtext, worldview, tilemode, visretain, dispsilh, pellipse, lwdisplay, xedit, extnames,
              pstylemode, olestartup, cameradisplay, realworldscale, measurement, insunits, lunits, luprec, aunits,
              auprec, unitmode, proxygraphics, treedepth, attmode, pdmode, maxactvp, isolines, textqlty, useri1, useri2,
              useri3, useri4, useri5, splinesegs, splinetype, surfu, surfv, surftype, surftab1, surftab2, shadedge,
              shadedif, cmljust, tstackalign, tstacksize, cepsntype, obscolor, intersectioncolor, loftparam, endcaps,
              joinstyle, sortents, indexctl, hidetext, xclipframe, dimassoc, halogap, obsltype, intersectiondisplay,
              solidhist, showhist, loftnormals, lightglyphdisplay, tilemodelightsynch, dwfframe, dgnframe, cshadow,
              timezone, requiredversions, ltscale, celtscale, textsize, tracewid, sketchinc, filletrad, thickness,
              angbase, pdsize, plinewid, facetres, cmlscale, psvpscale, userr1, userr2, userr3, userr4, userr5,
              chamfera, chamferb, chamferc, chamferd, stepspersec, stepsize, lenslength, cameraheight, psolwidth,
              psolheight, dwfprec3d, loftang1, loftang2, loftmag1, loftmag2, latitude, longitude, northdirection,
              shadowplanelocation, menu, hyperlinkbase, stylesheet, projectname, fingerprintguid, versionguid, tdcreate,
              tdupdate, tdindwg, tdusrtimer, cecolor, interferecolor, celweight, clayer, textstyle, celtype, cmaterial,
              dimstyle, cmlstyle, cepsnid, interfereobjvs, interferevpvs, dragvs)
};

/// What belongs to the drawing as a whole. It is edited and undone like an object, and has handle 0.
struct HeaderData : RecordOf<ObjectData, OdDbKind::Header> {
    // The same variable may exist in more than one group: INSBASE is model.insbase and PINSBASE is
    // paper.insbase. As both spaces have one type, code can take either by reference.
    HeaderVars vars;
    SpaceVars model, paper;
    DimVars dim;
    SummaryInfoData summary;

    // The roots from which every object is owned. All other dictionaries are found by name from namedObjects.
    std::array<OdDbObjectId, kSymbolTableCount> tables; ///< By OdDbTableType.
    // A dictionary that has no field here has to be looked up by name from this one.
    OdDbObjectId namedObjects;

    // Found by name when a drawing has been read.
    OdDbObjectId modelSpace;
    OdDbObjectId paperSpace; ///< The block named "*Paper_Space": that of the layout that was shown last.
    // These repeat what the tables already tell, to save the search by name. They are listed in
    // OD_FIELDS, so code that replaces ids through forEachId() reaches them too and they do not go
    // on naming old objects.
    OdDbObjectId layerZero, linetypeByLayer, linetypeByBlock, linetypeContinuous;
    OD_FIELDS(vars, model, paper, dim, summary, tables, namedObjects, modelSpace, paperSpace, layerZero,
              linetypeByLayer, linetypeByBlock, linetypeContinuous)
};
