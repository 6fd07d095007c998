#pragma once

// The dimension variables, which stand in each style and once more among the header variables, in nearly one order.

#include "kit/db/dim_vars.h"
#include "kit/dwg/fields/common.h"

namespace dwg {

/// R13 and R14, which are only read.
inline void oldDimVars(FieldReader& io, DimVars& d) {
    constexpr int dimunit = 270, dimfit = 287;
    eachB(io, d.dimtol, d.dimlim, d.dimtih, d.dimtoh, d.dimse1, d.dimse2, d.dimalt, d.dimtofl, d.dimsah, d.dimtix,
          d.dimsoxd);
    eachRc(io, d.dimaltd, d.dimzin);
    eachB(io, d.dimsd1, d.dimsd2);
    eachRc(io, d.dimtolj, d.dimjust);
    setDimVar(d, {dimfit, io.rc(int64_t())});
    io.b(d.dimupt);
    eachRc(io, d.dimtzin, d.dimaltz, d.dimalttz, d.dimtad);
    setDimVar(d, {dimunit, io.bs(int64_t())});
    eachBs(io, d.dimaunit, d.dimdec, d.dimtdec, d.dimaltu, d.dimalttd);
    io.id(HardPointer, d.dimtxsty);
    eachBd(io, d.dimscale, d.dimasz, d.dimexo, d.dimdli, d.dimexe, d.dimrnd, d.dimdle, d.dimtp, d.dimtm, d.dimtxt,
           d.dimcen, d.dimtsz, d.dimaltf, d.dimlfac, d.dimtvp, d.dimtfac, d.dimgap);
    eachText(io, d.dimpost, d.dimapost);
    for (OdDbObjectId* arrow : {&d.dimblk, &d.dimblk1, &d.dimblk2}) {
        io.later.push_back([arrow, name = io.text(OdString())](const OdDbDatabase& database) {
            if (name.isEmpty())
                return;
            *arrow = database.findSymbol(OdDbTableType::Block, name);
            if (arrow->isNull())
                *arrow = database.findSymbol(OdDbTableType::Block, '_' + name);
        });
    }
    for (OdCmColor* color : {&d.dimclrd, &d.dimclre, &d.dimclrt})
        io.color(*color);
}

template <class Io> void dimVars(Io& io, Of<Io, DimVars>& d) {
    if constexpr (Io::kReading)
        if (io.until(vR14))
            return oldDimVars(io, d);
    eachText(io, d.dimpost, d.dimapost);
    eachBd(io, d.dimscale, d.dimasz, d.dimexo, d.dimdli, d.dimexe, d.dimrnd, d.dimdle, d.dimtp, d.dimtm);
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
