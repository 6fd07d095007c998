/*
 * Stores the header variables of a drawing in one long fixed sequence, with one template for
 * reading and writing. The entry is headerVariables, which calls the other parts in file order and
 * passes the dimension variables to dimVars. What is not a variable, such as the seed and the root
 * objects, travels in HeaderHandles. Places without a field are filled with constants in writing
 * and passed over in reading; leaving one out would shift what follows.
 */
#pragma once

#include "kit/dwg/fields/dim_vars.h"

namespace dwg {

/// What the header variables hold beside the header record.
struct HeaderHandles {
    OdDbHandle seed = 0;
    // Used in writing up to R2000; in reading, the handle is passed over and this field stays as
    // it was.
    OdDbHandle currentViewport = 0; ///< its entry in the table of viewport headers
    // Stored up to R2000, and taken over from the file in reading.
    OdDbHandle viewportHeaders = 0;
    Roots roots;
};

template <class Io> void date(Io& io, Of<Io, DateData>& d) {
    eachBl(io, d.days, d.milliseconds);
}

/// Switches that left the drawing after R14, and stamps that mean nothing.
template <class Io> void skipOld(Io& io, int bits, int shorts) {
    // From R2000 on both loops end at their first test, so a call costs nothing there. Bits go
    // before shorts if a call asks for both.
    for (; io.until(vR14) && bits > 0; --bits)
        io.b(false);
    for (; io.until(vR14) && shorts > 0; --shorts)
        io.bs(0);
}

template <class Io> void programStamp(Io& io) {
    // Three numbers from R2004 on, none before.
    for (int i = 0; io.since(vR2004) && i < 3; ++i)
        io.bl(0);
}

/// A dictionary that the database finds by its name.
template <class Io> void namedDictionary(Io& io, [[maybe_unused]] const char* name) {
    // In reading, the handle is taken from the file and dropped, as the name is enough to find the
    // dictionary. In writing, the name leads to the object whose handle is stored.
    if constexpr (Io::kReading)
        io.handle();
    else
        io.id(HardPointer, io.plan.database().namedObject(name));
}

template <class Io> void headerStart(Io& io, Of<Io, HeaderVars>& v, const HeaderHandles& handles) {
    if (io.since(vR2013))
        io.bll(v.requiredversions);
    // The loop variables are copies, so whatever a file has in these places is lost on purpose.
    // The four numbers come before the four names.
    for (double unitRatio : {412148564080.0, 1.0, 1.0, 1.0})
        io.bd(unitRatio);
    for (OdString unitName : {"m", "", "", ""})
        io.text(unitName);
    io.bl(0);
    io.bl(0);
    skipOld(io, 0, 1);
    // The handles are const here, so this one is written from them but not kept in reading.
    if (io.until(vR2000))
        io.handle(HardPointer, handles.currentViewport);
}

template <class Io> void headerSwitches(Io& io, Of<Io, HeaderData>& d) {
    auto& v = d.vars;
    eachB(io, v.dimaso, v.dimsho);
    skipOld(io, 1, 0);
    // The check of limits belongs to a space in memory, yet its bit stands among the general
    // switches: that of the model here, that of the paper further down.
    eachB(io, v.plinegen, v.orthomode, v.regenmode, v.fillmode, v.qtextmode, v.psltscale, d.model.limcheck);
    // R2000 alone lacks this bit, which is why skipOld does not fit: it would leave the bit out
    // from R2004 on as well.
    if (io.until(vR14) || io.since(vR2004))
        io.b(false);
    eachB(io, v.usrtimer, v.skpoly, v.angdir, v.splframe);
    skipOld(io, 2, 0);
    eachB(io, v.mirrtext, v.worldview);
    skipOld(io, 1, 0);
    eachB(io, v.tilemode, d.paper.limcheck, v.visretain);
    skipOld(io, 1, 0);
    eachB(io, v.dispsilh, v.pellipse);
}

template <class Io> void headerNumbers(Io& io, Of<Io, HeaderVars>& v) {
    io.bs(v.proxygraphics);
    skipOld(io, 0, 1);
    eachBs(io, v.treedepth, v.lunits, v.luprec, v.aunits, v.auprec);
    skipOld(io, 0, 1);
    io.bs(v.attmode);
    skipOld(io, 0, 1);
    io.bs(v.pdmode);
    skipOld(io, 0, 1);
    // The two stamps stand in the middle of the variables, here and after tdupdate, and not at
    // either end.
    programStamp(io);
    eachBs(io, v.useri1, v.useri2, v.useri3, v.useri4, v.useri5, v.splinesegs, v.surfu, v.surfv, v.surftype, v.surftab1,
           v.surftab2, v.splinetype, v.shadedge, v.shadedif, v.unitmode, v.maxactvp, v.isolines, v.cmljust, v.textqlty);
    eachBd(io, v.ltscale, v.textsize, v.tracewid, v.sketchinc, v.filletrad, v.thickness, v.angbase, v.pdsize,
           v.plinewid, v.userr1, v.userr2, v.userr3, v.userr4, v.userr5, v.chamfera, v.chamferb, v.chamferc, v.chamferd,
           v.facetres, v.cmlscale, v.celtscale);
    io.text(v.menu);
    date(io, v.tdcreate);
    date(io, v.tdupdate);
    programStamp(io);
    date(io, v.tdindwg);
    date(io, v.tdusrtimer);
    io.color(v.cecolor);
}

template <class Io> void spaceVars(Io& io, Of<Io, SpaceVars>& d) {
    eachBd(io, d.insbase, d.extmin, d.extmax);
    io.rd(d.limmin);
    io.rd(d.limmax);
    eachBd(io, d.elevation, d.ucsorg, d.ucsxdir, d.ucsydir);
    io.id(HardPointer, d.ucsname);
    // The views of the coordinate system came with R2000; older files go straight on to what
    // follows the space.
    if (io.until(vR14))
        return;
    io.id(HardPointer, d.ucsorthoref);
    io.bs(d.ucsorthoview);
    io.id(HardPointer, d.ucsbase);
    eachBd(io, d.ucsorgtop, d.ucsorgbottom, d.ucsorgleft, d.ucsorgright, d.ucsorgfront, d.ucsorgback);
}

template <class Io> void headerFlags(Io& io, Of<Io, HeaderVars>& v) {
    enum { EndCapsShift = 5, JoinStyleShift = 7 };
    enum { WeightsHidden = 0x200, NoXedit = 0x400, ExtNames = 0x800, ColorStyles = 0x2000, OleStartup = 0x4000 };
    // The low five bits hold the index of the line weight, the next two the end caps, the next two
    // the joins. Index 29, caps 1 and joins 2 give 29 + 32 + 256 = 317, and the masks below take
    // the same three numbers out again.
    const uint32_t flags = io.bl(uint32_t(odLineWeightIndex(v.celweight) | (v.endcaps & 3) << EndCapsShift |
                                          (v.joinstyle & 3) << JoinStyleShift) |
                                 packed({{WeightsHidden, !v.lwdisplay},
                                         {NoXedit, !v.xedit},
                                         {ExtNames, v.extnames},
                                         {ColorStyles, v.pstylemode},
                                         {OleStartup, v.olestartup}}));
    io.set(v.celweight, odLineWeightFromIndex(flags & 31));
    io.set(v.endcaps, flags >> EndCapsShift & 3);
    io.set(v.joinstyle, flags >> JoinStyleShift & 3);
    // Two of the switches are stored as their opposite, so a clear bit means that weights are
    // shown and that xedit is on.
    io.set(v.lwdisplay, !(flags & WeightsHidden));
    io.set(v.xedit, !(flags & NoXedit));
    io.set(v.extnames, flags & ExtNames);
    io.set(v.pstylemode, flags & ColorStyles);
    io.set(v.olestartup, flags & OleStartup);
}

template <class Io> void headerSince2000(Io& io, Of<Io, HeaderVars>& v) {
    constexpr int kPlotStyleById = 3;
    eachBs(io, v.tstackalign, v.tstacksize);
    eachText(io, v.hyperlinkbase, v.stylesheet);
    // The handles carry no names in the file, so this order is what tells the dictionaries apart;
    // those of later versions follow behind.
    for (const char* name : {"ACAD_LAYOUT", "ACAD_PLOTSETTINGS", "ACAD_PLOTSTYLENAME"})
        namedDictionary(io, name);
    if (io.since(vR2004))
        for (const char* name : {"ACAD_MATERIAL", "ACAD_COLOR"})
            namedDictionary(io, name);
    if (io.since(vR2007))
        namedDictionary(io, "ACAD_VISUALSTYLE");
    if (io.since(vR2013))
        io.handle(HardPointer, 0);
    headerFlags(io, v);
    io.bs(v.insunits);
    // The handle is present for this one type alone. The test uses the value that io gives back,
    // so in reading it is the type from the file that decides.
    if (io.bs(v.cepsntype) == kPlotStyleById)
        io.id(HardPointer, v.cepsnid);
    eachText(io, v.fingerprintguid, v.versionguid);
    // Files of R2000 end this part here; the rest came with R2004.
    if (io.until(vR2000))
        return;
    eachRc(io, v.sortents, v.indexctl, v.hidetext, v.xclipframe, v.dimassoc, v.halogap);
    eachBs(io, v.obscolor, v.intersectioncolor);
    eachRc(io, v.obsltype, v.intersectiondisplay);
    io.text(v.projectname);
}

template <class Io> void headerSince2007(Io& io, Of<Io, HeaderVars>& v) {
    io.b(v.cameradisplay);
    // Three constants without a field stand between the camera and the step values.
    io.bl(0);
    io.bl(10);
    io.bd(1.0);
    eachBd(io, v.stepspersec, v.stepsize, v.dwfprec3d, v.lenslength, v.cameraheight);
    eachRc(io, v.solidhist, v.showhist);
    eachBd(io, v.psolwidth, v.psolheight, v.loftang1, v.loftang2, v.loftmag1, v.loftmag2);
    io.bs(v.loftparam);
    io.rc(v.loftnormals);
    eachBd(io, v.latitude, v.longitude, v.northdirection);
    io.bl(v.timezone);
    eachRc(io, v.lightglyphdisplay, v.tilemodelightsynch, v.dwfframe, v.dgnframe);
    io.b(v.realworldscale);
    io.color(v.interferecolor);
    eachPointer(io, v.interfereobjvs, v.interferevpvs, v.dragvs);
    io.rc(v.cshadow);
    io.bd(v.shadowplanelocation);
}

template <class Io> void headerVariables(Io& io, Of<Io, HeaderData>& d, HeaderHandles& handles) {
    auto& v = d.vars;
    headerStart(io, v, handles);
    headerSwitches(io, d);
    headerNumbers(io, v);
    // Kept in reading, so the caller finds the seed in handles afterwards.
    io.plainHandle(handles.seed);
    eachPointer(io, v.clayer, v.textstyle, v.celtype);
    if (io.since(vR2007))
        io.id(HardPointer, v.cmaterial);
    eachPointer(io, v.dimstyle, v.cmlstyle);
    if (io.since(vR2000))
        io.bd(v.psvpscale);
    // The paper space comes before the model space, here as well as among the roots below.
    spaceVars(io, d.paper);
    spaceVars(io, d.model);
    dimVars(io, d.dim);
    // The tables have no mark of their own in the file, so the order of d.tables must be that of
    // the format.
    for (auto& table : d.tables)
        io.id(HardOwner, table);
    if (io.until(vR2000))
        handles.viewportHeaders = io.handle(HardOwner, handles.viewportHeaders);
    namedDictionary(io, "ACAD_GROUP");
    namedDictionary(io, "ACAD_MLINESTYLE");
    io.id(HardOwner, d.namedObjects);
    // The later groups stand at fixed places, this one before the roots and the one of R2007 after
    // them.
    if (io.since(vR2000))
        headerSince2000(io, v);
    Roots& roots = handles.roots;
    eachPointer(io, roots.paperSpace, roots.modelSpace, roots.byLayer, roots.byBlock, roots.continuous);
    if (io.since(vR2007))
        headerSince2007(io, v);
}

} // namespace dwg
