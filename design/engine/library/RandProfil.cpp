// Reads kind and dimension lines of a profile from its row in the catalogue.
#include "design/engine/library/RandProfil.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Texte.h"
#include "design/definitions/parts/Profil.h"

namespace {

// FieldByName throws on a missing column, so each column read through here is mandatory; optional
// ones go through CitesteCampFloat with a default.
double Cota(const TDataSet& rand, const QString& camp) { return rand.FieldByName(camp).AsFloat(); }

// The column for bottom profiles, where it holds something.
double CotaPePozitie(const TDataSet& rand, const QString& camp, TPozitieProfilSDSJ pozitie) {
    // Missing, empty and 0 all count as "no value of its own". With C_Geam 20 and C_GeamJos 25, a
    // bottom profile gets 25 and other positions 20; with C_GeamJos 0 the bottom profile gets 20
    // too.
    const double jos = pozitie == ppJos ? CitesteCampFloat(rand, camp + u"Jos"_s, 0) : 0;
    return jos != 0 ? jos : Cota(rand, camp);
}

} // namespace

void CitesteTipulProfilului(TProfil& profil, const TDataSet& rand) {
    profil.IntExt = PrimulCaracter(ValoareCampText(rand, u"IntExt"_s));
    profil.TipProfil = ValoareCampText(rand, u"Tip_Profil"_s);
    profil.TipProfilConsDeb = ValoareCampText(rand, u"TipProfilConsDeb"_s);
    // Has to follow the reading of TipProfil, which fills in for a row that gives no type here.
    if (profil.TipProfilConsDeb.isEmpty()) profil.TipProfilConsDeb = profil.TipProfil;
    profil.BaghetaPeExterior = CitesteCampBool(rand, u"BaghetaPeExterior"_s, false);
    profil.InversareIntExtBlocata = CitesteCampBool(rand, u"InversareIntExtBlocata"_s, false);
}

void CitesteCoteleSectiunii(TProfil& profil, const TDataSet& rand, TPozitieProfilSDSJ pozitie) {
    profil.C_Latime = Cota(rand, u"C_Latime"_s);
    profil.C_Int = Cota(rand, u"C_Int"_s);
    profil.C_Otel = Cota(rand, u"C_Otel"_s);
    profil.C_Geam = profil.C_GeamBaza = CotaPePozitie(rand, u"C_Geam"_s, pozitie);
}

void CitesteCoteleProfilului(TProfil& profil, const TDataSet& rand, TPozitieProfilSDSJ pozitie) {
    CitesteCoteleSectiunii(profil, rand, pozitie);
    profil.C_Buza = profil.C_BuzaBaza = Cota(rand, u"C_Buza"_s);
    profil.C_GarnBuza = Cota(rand, u"C_GarnBuza"_s);
    profil.C_GarnGeam = Cota(rand, u"C_GarnGeam"_s);
    profil.C_Prag = Cota(rand, u"C_Prag"_s);
    profil.C_Luft = CotaPePozitie(rand, u"C_Luft"_s, pozitie);
    profil.C_LuftSpreToc = CitesteCampFloat(rand, u"C_LuftSpreToc"_s, 0);
}

void CitesteCapeteleBarei(TProfil& profil, const TDataSet& rand) {
    profil.C_Bandou1 = profil.C_Bandou2 = Cota(rand, u"C_Bandou"_s);
    // Unlike in CotaPePozitie, a column that exists wins even with 0; just a missing one falls
    // back to C_Bandou1, which must therefore be set by now.
    const auto spreCanat = [&](const QString& camp) {
        return rand.FindField(camp) ? CitesteCampFloat(rand, camp, 0) : profil.C_Bandou1;
    };
    profil.C_ActivStulp = spreCanat(u"C_ActivStulp"_s);
    profil.C_InactivStulp = spreCanat(u"C_InactivStulp"_s);
    // Taken from the profile, not from the row, so CitesteCoteleSectiunii must have run before.
    profil.C_Otel1 = profil.C_Otel2 = profil.C_Otel;
}
