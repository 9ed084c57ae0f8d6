// An order on the sample plant, and rectangular windows made from its profiles.
//
// Sigma 60, as total, inner, glass line, air gap and lip: frame 64, 44, 48, 12, 0; sash 76, 56, 60, 12, 20; mullion 38,
// 18, 22, 12; false mullion 30, 10, 14, 12.
#pragma once

#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>

// Gives each test a fresh order on the shared engine and builds rectangular windows in it through
// the direct constructor, with profiles and hardware borrowed from a model window. Dreptunghiulara
// puts such a window into the order, then Imparte divides an opening and PuneCercevea fills one
// with a sash, both by opening number. What a test changes on the engine outlives it, so it has to
// be put back there.
class TCuComanda : public testing::Test {
protected:
    TNVEngine& Motor = SharedEngine();
    const std::unique_ptr<TComandaCFU> Comanda = NewOrder(Motor);

    // The window from which profiles and hardware are taken: a transom over a tilt-and-turn sash.
    TFereastraUsa& Model() {
        // Made at the first call, since it takes a position in the order: a test that needs no
        // model finds its own first window at position 1.
        if (!FModel) FModel = &AddTransomOverSash(*Comanda);
        return *FModel;
    }

    std::unique_ptr<TFereastraUsa> DreptunghiularaNoua(double latime, double inaltime) {
        TDateFerUsa date = Model().DateFerUsa();
        date.dimX = latime;
        date.dimY = inaltime;
        const TProfil toc = Model().ProfilToc();
        return std::make_unique<TFereastraUsa>(date, toc, toc, toc, toc, &Motor);
    }

    TFereastraUsa& Dreptunghiulara(double latime, double inaltime) {
        return *Comanda->FereastraUsaDupaPozitie(Comanda->AdaugaFereastraUsa(DreptunghiularaNoua(latime, inaltime)));
    }

    void Imparte(TFereastraUsa& fereastra, int nrOchi, TImpartire cum, const std::vector<double>& marimi) {
        // There is one bar fewer than sizes, so marimi must not be empty: {300, 500, 700} takes
        // two bars.
        fereastra.ImparteOchiDupaNr(nrOchi, cum, int(marimi.size()), marimi,
                                    TProfilTeuri(marimi.size() - 1, Model().ProfilBandou()));
    }

    int PuneCercevea(TFereastraUsa& fereastra, int nrOchi) {
        const TOchi& model = *Model().GetRame(1)->FParinteOchi;
        TCerceveaNoua ccv;
        ccv.TipDeschidere = model.FModDeschidere;
        ccv.GrupaFeronerie = model.FGrupaFeronerie;
        ccv.Feronerie = model.FFeronerie;
        const TProfil profil = Model().ProfilCcv();
        // IntroduceRama is given no opening number and works on the selection, so selecting comes
        // first.
        fereastra.SelecteazaOchi(nrOchi);
        return fereastra.IntroduceRama(ccv, profil, profil, profil, profil);
    }

    static std::vector<int> Numere(const std::vector<TOchi*>& ochiuri) {
        std::vector<int> numere;
        for (const TOchi* ochi : ochiuri) numere.push_back(ochi->FNrOchi);
        return numere;
    }

private:
    TFereastraUsa* FModel = nullptr;
};
