// Rules that choose the steel reinforcement of a profile, by its length or by its role in the sash, and add it.
#include "design/bom/rules/ReguliOtel.h"

#include "design/definitions/engine/FunctiiSimple.h"
#include "design/localdb/settings/SetariNV.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"

namespace {

int NrVarianteOtel(const QString& specificatie) {
    if (!EsteListaDeOteluri(specificatie)) return 1;
    const TApelFunctie lista = ParseazaApelFunctie(specificatie);
    return int(SameName(lista.Nume, u"OTEL2"_s) ? lista.Param.size() : lista.Param.size() - 1) / 2;
}

bool CanatActivDeUsa(const TOchi& ochi) { return ochi.FFeronerie[1] == u"Usa"_s && ochi.FActiv; }

bool CanatActivCuButuc(const TOchi& ochi) {
    if (!ochi.FActiv || !ochi.FcdsSetFer) return false;
    const TPastreazaVedere randul(*ochi.FcdsSetFer);
    return Cauta(ochi.FcdsSetFer.get(), u"TipArticol"_s, {u"Butuc"_s});
}

class TReguliOtel;

struct TRegulaOtel {
    QString Nume;
    bool (*NrParametriBun)(const TReguliOtel&);
    TOtelDinRegula (TReguliOtel::*Alege)() const;
    bool SiLaBucata; // an article counted in pieces is added as one piece
};

class TReguliOtel : public TRegula {
public:
    using TRegula::TRegula;

    static const std::vector<TRegulaOtel>& Reguli() {
        using T = TReguliOtel;
        static const std::vector<TRegulaOtel> reguli = {
            {u"Otel"_s, [](const T& r) { return r.NrParametri(1); }, &T::Numit, false},
            {u"Otel2"_s, [](const T& r) { return r.ParametriInPerechi(0); }, &T::DupaLungime, false},
            {u"Otel3"_s, [](const T& r) { return r.ParametriInPerechi(1); }, &T::DupaPozitieSiLungime, false},
            {u"OtelCcv"_s, [](const T& r) { return r.MinimParametri(2); }, &T::DupaManer, true},
            {u"OtelCcv2"_s, [](const T& r) { return r.MinimParametri(3); }, &T::DupaDeschidere, true},
            {u"OtelCcvButuc"_s, [](const T& r) { return r.NrParametri(2); }, &T::DupaButuc, true},
            {u"OtelCcvUsa"_s, [](const T& r) { return r.NrParametri(2); }, &T::DupaUsa, true},
        };
        return reguli;
    }

    void Ruleaza(const TRegulaOtel* regula) {
        if (L.ProfilCurbat() || !regula->NrParametriBun(*this)) return;
        if (!L.IProfil.CodOtel.isEmpty() && !L.IswAreArmaturiOptionale)
            return L.Eroare(RS.rsProfilulXAreArmaturaSeIgnoraFunctiile, {L.IApelant});
        const QString cod = (this->*regula->Alege)().Cod;
        if (!cod.isEmpty()) AdaugaOtel(cod, regula->SiLaBucata);
    }

private:
    // At least one pair of code and length, after so many other parameters.
    bool ParametriInPerechi(int inainte) const {
        if (Param.size() > inainte && (Param.size() - inainte) % 2 == 0) return true;
        L.Eroare(inainte == 0 ? RS.rsXFunctiaXNecesitaNrParDeParametrii : RS.rsXFunctiaXNecesitaNrImparDeParametrii,
                 {L.IApelant, Nume});
        return false;
    }

    double LungimeProfilBaza() const { return L.ILungProfilBaza > 0 ? L.ILungProfilBaza : L.ILungime; }

    // Chooses from the pairs (code, minimum length) that begin with parameter "prima". They are read until one asks for
    // more than the length; the one before it counts.
    TOtelDinRegula DinPerechi(int prima, double lungime) const {
        for (int i = prima + 1; i < Param.size(); i += 2)
            if (!Intreg(i)) return {};
        TOtelDinRegula ales;
        for (int i = prima; i + 1 < Param.size() && lungime >= IntregDinText(Param[i + 1]); i += 2)
            ales = {Param[i], (i - prima) / 2};
        return ales;
    }

    // (code)
    TOtelDinRegula Numit() const { return {Param.value(0)}; }

    // (pairs ...). Frames and sashes get the same steel all around: that of the opening's longest side.
    TOtelDinRegula DupaLungime() const {
        double lungime = LungimeProfilBaza();
        if (Param.size() < 2 || !Intreg(1)) return {};
        const bool preaScurt = lungime < IntregDinText(Param[1]);
        const QString& tip = L.IProfil.TipProfilConsDeb;
        if (!preaScurt && L.IOchi && (Functii.RO_ProfilToc(tip) || Functii.RO_ProfilCcv(tip))) {
            if (!L.IOchi->FFormaNereg)
                lungime = std::max({lungime, L.IOchi->FWidth, L.IOchi->FHeight});
            else
                for (const TLatura* latura : *L.IOchi->FFormaNereg) lungime = std::max(lungime, latura->Length());
        }
        return DinPerechi(0, lungime);
    }

    // (sides, pairs ...)
    TOtelDinRegula DupaPozitieSiLungime() const {
        return NumesteLatura(Param.value(0), L.IPozitie) ? DinPerechi(1, LungimeProfilBaza()) : TOtelDinRegula();
    }

    // (sides, opening codes between blanks, pairs ...)
    TOtelDinRegula DupaDeschidere() const {
        const TOchi* ochi = OchiulCercevelei(L.IOchi);
        if (!ochi) {
            if (!L.swSeVerificaLegaturi || !L.ITable ||
                !Functii.RO_ProfilCcv(CitesteCampText(*L.ITable, u"Tip_Profil"_s)))
                L.Eroare(RS.rsXFunctiaXSePoateFolosiDoarLaCcv, {L.IApelant, Nume});
            return {};
        }
        const QStringList deschideri = Param.value(1).split(u' ', Qt::SkipEmptyParts);
        if (!NumesteLatura(Param.value(0), L.IPozitie) ||
            !deschideri.contains(ochi->FFeronerie[0], Qt::CaseInsensitive))
            return {};
        return DinPerechi(2, LungimeProfilBaza());
    }

    // (usual steel, on the handle side, optional: on a right handle side, optional: in a fixed sash)
    TOtelDinRegula DupaManer() const {
        if (const TOchi* ochi = OchiulCercevelei(L.IOchi)) {
            if (L.IPozitie == L.IOchi->FParinteRama->FPozLaturaManer)
                return CodulDin(L.IPozitie == ppDr && !Param.value(2).isEmpty() ? 2 : 1);
            if (!Param.value(3).isEmpty() && (ochi->FModDeschidere == mdFIX || ochi->FModDeschidere == mdCF))
                return CodulDin(3);
        }
        return SpecificatiaDin(0);
    }

    // (usual steel, on the lock side of a door's active leaf)
    TOtelDinRegula DupaUsa() const {
        const TOchi* usa = CanatulLaturii(CanatActivDeUsa);
        if (!usa || !CanatActivDeUsa(*usa)) return SpecificatiaDin(0);
        const QString& deschidere = usa->FFeronerie[0];
        const bool stanga = deschidere == u"OS"_s;
        const TPozitieProfilSDSJ laturaBroastei = stanga == usa->DeschidereInterior() ? ppDr : ppSt;
        return SpecificatiaDin((stanga || deschidere == u"OD"_s) && L.IPozitie == laturaBroastei ? 1 : 0);
    }

    // (usual steel, on the handle side of a leaf with a cylinder)
    TOtelDinRegula DupaButuc() const {
        const TOchi* canat = CanatulLaturii(CanatActivCuButuc);
        const bool laManer = canat && canat->FRama && CanatActivCuButuc(*canat) &&
                             canat->FRama->PozLaturaManerChiarSiFaraManer().Latura == L.IPozitie;
        return SpecificatiaDin(laManer ? 1 : 0);
    }

    // The opening of the current sash. For a frame profile: the first opening, from the current one on through the
    // window's, that has a sash, fails the test or lies on another profile; none when the search uses up the window's.
    const TOchi* CanatulLaturii(bool (*continua)(const TOchi&)) const {
        if (const TOchi* parinte = OchiulCercevelei(L.IOchi)) return parinte;
        const TFereastraUsa* fereastra = L.IOchi ? L.IOchi->FParinteFereastraUsa : nullptr;
        if (!fereastra) return nullptr;
        const int id = L.IOchi->PrLat_IDUnicProfil(L.IPozitie);
        TOchi* ochi = L.IOchi;
        int urmatorul = 0;
        while (urmatorul < fereastra->NrTotalOchiuri() && !ochi->FRama && continua(*ochi) &&
               ochi->PrLat_IDUnicProfil(L.IPozitie) == id)
            ochi = fereastra->GetOchiuri(urmatorul++);
        return urmatorul < fereastra->NrTotalOchiuri() ? ochi : nullptr;
    }

    // A parameter as a plain code.
    TOtelDinRegula CodulDin(int index) const {
        TOtelDinRegula ales{Param.value(index)};
        for (int i = 0; i < index; ++i) ales.Index += NrVarianteOtel(Param.value(i));
        return ales;
    }

    // A parameter as a code or as a list to choose from.
    TOtelDinRegula SpecificatiaDin(int index) const {
        const TOtelDinRegula cod = CodulDin(index);
        if (!EsteListaDeOteluri(cod.Cod)) return cod;
        const TApelFunctie lista = Functii.ExtrageNumeSiParamFunc(cod.Cod, L.INod, L.IApelant);
        const TOtelDinRegula ales = AlegeOtel(L, lista).value_or(TOtelDinRegula());
        return {ales.Cod, cod.Index + ales.Index};
    }

    void AdaugaOtel(const QString& cod, bool siLaBucata) const {
        if (!Gaseste(cod)) return;
        TArticolConsum otel = Articol(cod);
        if (siLaBucata && otel.UM == u"buc"_s) {
            otel.Pierdere = 0;
            Adauga(otel, L.ICant, L.ICant);
            L.PrelucreazaLegaturiProfile(TextArticol(otel), ProfilCurent(1, L.ICant));
        } else if (const auto lungime = LungimeOtel(L, cod, 0)) {
            AdaugaProfilCuLegaturi(otel, *lungime, L.ICant);
        }
    }
};

} // namespace

bool EsteListaDeOteluri(const QString& Specificatie) {
    return Specificatie.startsWith(u"OTEL2("_s, Qt::CaseInsensitive) ||
           Specificatie.startsWith(u"OTEL3("_s, Qt::CaseInsensitive);
}

std::optional<TOtelDinRegula> AlegeOtel(TLegaturi& L, const TApelFunctie& Apel) {
    for (const TRegulaOtel& regula : TReguliOtel::Reguli())
        if (SameName(regula.Nume, Apel.Nume)) return (TReguliOtel(L, regula.Nume, Apel.Param).*regula.Alege)();
    return {};
}

std::optional<double> LungimeOtel(TLegaturi& L, const QString& Cod, double AjustareSuplimentara) {
    if (L.swSeVerificaLegaturi) return L.ILungimeO;
    const TNVTrsStringsV2& rs = *L.FRS;
    const TMarcajLEN marcaj = CitesteMarcajLEN(L.ILinieFunctie);
    if (marcaj.Stare != 0)
        L.Eroare(marcaj.Stare == 1 ? rs.rsXSufixLENDinXNuEsteValid : rs.rsXSufixLENDeMaiMulteOriInX,
                 {L.IApelant, L.ILinieFunctie});
    if (L.ILungimeO <= 0) return L.ILungimeO;

    const double lungime = L.ILungimeO + RotunjesteLa2ZecimaleSauIntreg(L.FSetariNV->SetariDiverse_RotunjireDimDebitare,
                                                                        marcaj.Valoare + AjustareSuplimentara);
    if (lungime > 0) return lungime;
    L.Eroare(rs.rsXArmaturaXNuSePuneLungimeX, {L.IApelant, Cod, FormatFloat(u"0.##"_s, lungime)});
    return {};
}

TReguli ReguliOtel() {
    TReguli reguli = {RegulaFaraEfect(u"OtelAles"_s)}; // marks the chosen steel's place in the list of steel codes
    for (const TRegulaOtel& regula : TReguliOtel::Reguli())
        reguli.push_back(Regula(regula.Nume, &TReguliOtel::Ruleaza, &regula));
    return reguli;
}
