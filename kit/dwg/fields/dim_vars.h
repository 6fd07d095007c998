/*
 * Stores one set of dimension variables in file order, with the same templates for reading and
 * writing. The entry is dimVars: for files up to R14 it hands over to oldDimVars, which has its
 * own order, field widths and way of naming arrows. For later files it goes on by itself and slips
 * in newer variables by version. Arrow names from old files are resolved late, through io.later,
 * with the database at hand.
 */
#pragma once

// The dimension variables, which stand in each style and once more among the header variables, in nearly one order.

#include "kit/db/dim_vars.h"
#include "kit/dwg/fields/common.h"

namespace dwg {

/// A variable that was split after R14.
inline void setOldVar(DimVars& vars, int code, int64_t value) {
    setDimVar(vars, {code, value});
}
// In writing, the variables are const and this overload is chosen, which leaves them alone. It
// lets oldDimVars use one line for both directions.
inline void setOldVar(const DimVars&, int, int64_t) {}

/// Up to R14 the name of an arrow's block, without the "_" that those of the program begin with.
inline void arrowByName(FieldReader& io, OdDbObjectId& arrow) {
    // The name is read at once, to keep the place in the file, but looked up later, when the
    // database is given. The arrow is held by reference, so the variables must not move or go away
    // until then.
    io.later.push_back([&arrow, name = io.text(OdString())](const OdDbDatabase& database) {
        if (name.isEmpty())
            return;
        // The name as it stands goes first, so a block "DOT" of the drawing wins over "_DOT". If
        // neither exists, the arrow takes the result of the second search.
        arrow = database.findSymbol(OdDbTableType::Block, name);
        if (arrow.isNull())
            arrow = database.findSymbol(OdDbTableType::Block, '_' + name);
    });
}
inline void arrowByName(FieldWriter& io, OdDbObjectId arrow) {
    const OdString name = io.plan.nameOf(arrow);
    // The test yields 1 or 0, which is the place to start from: "_DOT" gives "DOT", and "ARROW"
    // stays whole.
    io.text(name.mid(name.startsWith('_')));
}

/// R13 and R14.
template <class Io> void oldDimVars(Io& io, Of<Io, DimVars>& d) {
    eachB(io, d.dimtol, d.dimlim, d.dimtih, d.dimtoh, d.dimse1, d.dimse2, d.dimalt, d.dimtofl, d.dimsah, d.dimtix,
          d.dimsoxd);
    eachRc(io, d.dimaltd, d.dimzin);
    eachB(io, d.dimsd1, d.dimsd2);
    eachRc(io, d.dimtolj, d.dimjust);
    // The old single value is put together by dimVar for writing and handed to setDimVar after
    // reading. The same is done for the units below.
    setOldVar(d, kDimFitCode, io.rc(dimVar(d, kDimFitCode).getInt64()));
    io.b(d.dimupt);
    // These are bytes here, but shorts in dimVars, so the two layouts cannot share their calls.
    eachRc(io, d.dimtzin, d.dimaltz, d.dimalttz, d.dimtad);
    setOldVar(d, kDimUnitCode, io.bs(dimVar(d, kDimUnitCode).getInt64()));
    eachBs(io, d.dimaunit, d.dimdec, d.dimtdec, d.dimaltu, d.dimalttd);
    io.id(HardPointer, d.dimtxsty);
    eachBd(io, d.dimscale, d.dimasz, d.dimexo, d.dimdli, d.dimexe, d.dimrnd, d.dimdle, d.dimtp, d.dimtm, d.dimtxt,
           d.dimcen, d.dimtsz, d.dimaltf, d.dimlfac, d.dimtvp, d.dimtfac, d.dimgap);
    eachText(io, d.dimpost, d.dimapost);
    for (auto* arrow : {&d.dimblk, &d.dimblk1, &d.dimblk2})
        arrowByName(io, *arrow);
    for (auto* color : {&d.dimclrd, &d.dimclre, &d.dimclrt})
        io.color(*color);
}

template <class Io> void dimVars(Io& io, Of<Io, DimVars>& d) {
    if (io.until(vR14))
        return oldDimVars(io, d);
    eachText(io, d.dimpost, d.dimapost);
    eachBd(io, d.dimscale, d.dimasz, d.dimexo, d.dimdli, d.dimexe, d.dimrnd, d.dimdle, d.dimtp, d.dimtm);
    // Newer variables stand between older ones rather than at the end, so a version test has to
    // stay exactly where it is. In older files they are absent and keep the values they have.
    if (io.since(vR2007)) {
        eachBd(io, d.dimfxl, d.dimjogang);
        io.bs(d.dimtfill);
        io.color(d.dimtfillclr);
    }
    eachB(io, d.dimtol, d.dimlim, d.dimtih, d.dimtoh, d.dimse1, d.dimse2);
    eachBs(io, d.dimtad, d.dimzin, d.dimazin);
    if (io.since(vR2007))
        io.bs(d.dimarcsym);
    eachBd(io, d.dimtxt, d.dimcen, d.dimtsz, d.dimaltf, d.dimlfac, d.dimtvp, d.dimtfac, d.dimgap, d.dimaltrnd);
    io.b(d.dimalt);
    io.bs(d.dimaltd);
    eachB(io, d.dimtofl, d.dimsah, d.dimtix, d.dimsoxd);
    io.color(d.dimclrd);
    io.color(d.dimclre);
    io.color(d.dimclrt);
    eachBs(io, d.dimadec, d.dimdec, d.dimtdec, d.dimaltu, d.dimalttd, d.dimaunit, d.dimfrac, d.dimlunit, d.dimdsep,
           d.dimtmove, d.dimjust);
    eachB(io, d.dimsd1, d.dimsd2);
    eachBs(io, d.dimtolj, d.dimtzin, d.dimaltz, d.dimalttz);
    io.b(d.dimupt);
    io.bs(d.dimatfit);
    if (io.since(vR2007))
        io.b(d.dimfxlon);
    if (io.since(vR2010)) {
        io.b(d.dimtxtdirection);
        eachBd(io, d.dimaltmzf, d.dimmzf);
        eachText(io, d.dimaltmzs, d.dimmzs);
    }
    eachPointer(io, d.dimtxsty, d.dimldrblk, d.dimblk, d.dimblk1, d.dimblk2);
    if (io.since(vR2007))
        eachPointer(io, d.dimltype, d.dimltex1, d.dimltex2);
    eachBs(io, d.dimlwd, d.dimlwe);
}

} // namespace dwg
