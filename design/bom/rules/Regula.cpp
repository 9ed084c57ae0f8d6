// The rule table, and the steps that the rules share.
#include "design/bom/rules/Regula.h"

#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"

// ---- The rule table ----

const TReguli& ToateRegulile() {
    // Built once, on the first call, and handed out only as const. CautaRegula keeps pointers into
    // this vector, so it must never grow or be reordered after that.
    static const TReguli toate = [] {
        TReguli reguli;
        // The families are joined in this order. It decides which rule wins when two share a name,
        // because the index built from this list keeps the later one.
        for (auto familie : {ReguliConditii, ReguliCantitati, ReguliCercevele, ReguliManopera, ReguliMetraj,
                             ReguliLaturi, ReguliOtel, ReguliImbinari, ReguliExport})
            std::ranges::move(familie(), std::back_inserter(reguli));
        return reguli;
    }();
    return toate;
}

// The result points into the static table, so callers may keep it but don't own it.
const TFunctie* CautaRegula(const QString& Nume) {
    // Keys are upper-cased here and again at the lookup, which makes the search independent of
    // letter case. Inserting a name twice replaces the earlier pointer.
    static const QHash<QString, const TFunctie*> dupaNume = [] {
        QHash<QString, const TFunctie*> reguli;
        for (const TFunctie& regula : ToateRegulile()) reguli.insert(regula.Nume.toUpper(), &regula);
        return reguli;
    }();
    return dupaNume.value(Nume.toUpper());
}

// With 2 own parameters, {a, b, BucPerArt, x, 3} yields the name BucPerArt and the parameters {x,
// 3}. A list that is too short gives an empty name and no parameters instead of an access out of
// range.
TApelFunctie ApelInterior(const QStringList& Param, int ParametriProprii) {
    return {Param.value(ParametriProprii), Param.mid(ParametriProprii + 1)};
}

TFunctie RegulaFaraEfect(const QString& Nume) {
    return {Nume, [](TLegaturi&, const QStringList&) { return true; }};
}

// ---- Small questions about tables and the model ----

bool CautaCheia(TDataSet* Tabel, const QVariantList& Valori) {
    // A missing or closed table counts as "not found", so callers may pass an optional table
    // without testing it.
    if (!Tabel || !Tabel->Active()) return false;
    // FindKey takes the values in the order of the table's index fields. Without an index only the
    // first value is used, as the article code, so Valori must hold at least one.
    return Tabel->IndexFieldNames().isEmpty() ? Tabel->Locate(u"Cod_Mag"_s, Valori.first()) : Tabel->FindKey(Valori);
}

bool CautaInCategorie(TDataSet* Tabel, const QString& Cod, const QString& CategorieCuloare) {
    return Cauta(Tabel, u"Cod_Mag;CategorieCuloare"_s, {Cod, CategorieCuloare});
}

bool CautaVarianta(TDataSet* Tabel, const QString& Cod, const QString& Varianta,
                   const std::optional<QString>& CategorieCuloare) {
    // An empty variant drops the field from the search: it then accepts a row of any variant, not
    // just one whose variant is empty. The same goes for a category that isn't given.
    if (Varianta.isEmpty())
        return CategorieCuloare ? CautaInCategorie(Tabel, Cod, *CategorieCuloare) : Cauta(Tabel, u"Cod_Mag"_s, {Cod});
    return CategorieCuloare ? Cauta(Tabel, u"Cod_Mag;CategorieCuloare;Varianta"_s, {Cod, *CategorieCuloare, Varianta})
                            : Cauta(Tabel, u"Cod_Mag;Varianta"_s, {Cod, Varianta});
}

bool AreArmaturi(const TDataSet& Rand) { return !CitesteCampText(Rand, u"Armaturi"_s).trimmed().isEmpty(); }

bool CautaCuloarea(TDataSet* Tabel, const QString& Culoare) { return Cauta(Tabel, u"Culoare"_s, {Culoare}); }

bool UnitateLaBucata(const QString& UM, Qt::CaseSensitivity Litere) {
    static const QStringList unitati = {u"buc"_s, u"per"_s, u"set"_s};
    return unitati.contains(UM, Litere);
}

bool NumesteLatura(const QString& Text, TPozitieProfilSDSJ Pozitie) {
    // The position's enumeration value is the index, so the words must keep the order of
    // TPozitieProfilSDSJ. ppNu is ruled out before the array is read.
    static const QString cuvinte[] = {{}, u"Sus"_s, u"Jos"_s, u"St"_s, u"Dr"_s};
    return Pozitie != ppNu && Text.contains(cuvinte[Pozitie], Qt::CaseInsensitive);
}

TOchi* OchiulCercevelei(const TOchi* Ochi) {
    return Ochi && Ochi->FParinteRama ? Ochi->FParinteRama->FParinteOchi : nullptr;
}

bool Boltita(const TLatura* Latura) { return Latura && Latura->AreBolta(); }

bool SeDeschideInAfara(TFereastraUsa& Fereastra) {
    return Fereastra.AreDeschidereExtInToc() || Fereastra.CreataCaFiindCuDeschidereExteriorSiNuAreCcv();
}

void StergeCulorile(TProfil& Profil) {
    Profil.CulBaza.Clear();
    Profil.CulAplInt.Clear();
    Profil.CulAplExt.Clear();
    Profil.CulAplFlt.Clear();
}

TCategoriiPret CategoriiPret(const TProfil& Profil) {
    return {Profil.CulBaza.CategoriePret, Profil.CulAplInt.CategoriePret, Profil.CulAplExt.CategoriePret,
            Profil.CulAplFlt.CategoriePret};
}

// The flag matters only for a shape with its own sides; the rectangular branch ignores it.
double PerimetruGeam(TOchi& Ochi, bool LaturiRotunjite) {
    if (!Ochi.FFormaNereg) {
        // The glass is narrower by the left and right measures and lower by the top and bottom
        // ones, so one sum serves both directions. An opening of 1000 x 1200 with 50 on each side
        // gives 2 * (2200 - 200) = 4000.
        const double cote =
            Ochi.PProfilDr()->C_Geam + Ochi.PProfilSus()->C_Geam + Ochi.PProfilSt()->C_Geam + Ochi.PProfilJos()->C_Geam;
        return 2 * (Ochi.FWidth + Ochi.FHeight - cote);
    }
    double perimetru = 0;
    for (const TLatura* latura : *Ochi.FFormaNereg) {
        const double lungime = latura->LengthC(cpGeam);
        // Rounding each side first can change the total: three sides of 300.4 give 900, while
        // their plain sum is 901.2.
        perimetru += LaturiRotunjite ? RotunjesteLaIntreg(lungime) : lungime;
    }
    return perimetru;
}

// The line's marker wins over the catalogue. If the table is closed or has no row for this profile
// and article, the empty marker is returned, so an empty result means that neither defines a
// drawing.
QString FunctieDXF(const TLegaturi& L, const QString& Linie, int Index, const QString& Cod) {
    const QString marcaj = MarcajDXF(Linie, Index);
    TDataSet& functii = L.FTabConsDeb->cdsFunctiiDXF;
    if (!marcaj.isEmpty() || !functii.Active() || !functii.FindKey({L.IProfil.Cod, Cod})) return marcaj;
    return ValoareCampText(functii, u"FunctieDXF"_s);
}

// The perimeter is read only when the row names a painting article. PePiesa is perimeter times
// quantity, where a missing quantity counts as 1: 0.3 and 0.2 give 0.06 per unit. It stays 0
// without a code or a positive perimeter, and AdaugaVopsirea then adds nothing.
TVopsire::TVopsire(const TDataSet& Rand) : Cod(CitesteCampText(Rand, u"CodVopsire"_s)), PePiesa(0) {
    const double perimetru = Cod.isEmpty() ? 0 : CitesteCampFloat(Rand, u"PerimetruVopsire"_s, 0);
    if (perimetru > 0) PePiesa = perimetru * CitesteCampFloat(Rand, u"CantitateVopsire"_s, 1);
}

// Functii and RS are references taken from pointers in the context, so both must be set before any
// rule is created.
TRegula::TRegula(TLegaturi& Legaturi, QString Nume, QStringList Param)
    : L(Legaturi), Nume(std::move(Nume)), Param(std::move(Param)), Functii(*Legaturi.FFunctiiNV), RS(*Legaturi.FRS) {}

// ---- Parameters ----

void TRegula::NrParametriGresit(const QString& Cerut) const {
    L.Eroare(RS.rsXFunctiaXNecesitaXParametrii, {L.IApelant, Nume, Cerut});
}

bool TRegula::NrParametri(int Exact) const {
    if (Param.size() != Exact) NrParametriGresit(IntInText(Exact));
    return Param.size() == Exact;
}

bool TRegula::MinimParametri(int Minim) const {
    if (Param.size() < Minim) L.Eroare(RS.rsXFunctiaXNecesitaMinimXParametrii, {L.IApelant, Nume, IntInText(Minim)});
    return Param.size() >= Minim;
}

// The message gets the permitted counts in two pieces, the last one apart: for 2 to 4 it receives
// "2, 3" and "4".
bool TRegula::ParametriIntre(int Minim, int Maxim) const {
    if (Param.size() >= Minim && Param.size() <= Maxim) return true;
    QStringList permise;
    for (int nr = Minim; nr < Maxim; ++nr) permise += IntInText(nr);
    L.Eroare(RS.rsXFunctiaXNecesitaXSauXParametrii, {L.IApelant, Nume, permise.join(u", "_s), IntInText(Maxim)});
    return false;
}

// The index is not checked here, so a rule must first have verified its parameter count. The same
// holds for Real and ParametruNedefinit.
std::optional<int> TRegula::Intreg(int Index) const {
    if (EsteIntreg(Param[Index])) return IntregDinText(Param[Index]);
    L.Eroare(RS.rsXParametrulXDinXTrebuieSaFieNumarIntreg, {L.IApelant, IntInText(Index + 1), Nume});
    return {};
}

std::optional<double> TRegula::Real(int Index) const {
    if (EsteNumar(Param[Index])) return TextPunctInFloat(Param[Index]);
    L.Eroare(RS.rsXParametrulXDinXTrebuieSaFieNumarRealCuPunct, {L.IApelant, IntInText(Index + 1), Nume});
    return {};
}

// The default stands in only for a parameter that is absent. One that is present but not a number
// is reported and gives nothing, so a typing error doesn't silently turn into the default.
std::optional<double> TRegula::RealSau(int Index, double Implicit) const {
    return Index < Param.size() ? Real(Index) : Implicit;
}

void TRegula::ParametruNedefinit(int Index) const {
    L.Eroare(RS.rsXParametrulXNuEsteDefinitPtX, {L.IApelant, Param[Index], Nume});
}

// ---- Finding rows ----

QString TRegula::ApelantCuRegula() const { return L.IApelant + u" ("_s + L.INumeFunctie + u')'; }

QString TRegula::ApelantCuLinie() const { return L.IApelant + u" ("_s + L.IFunctie + u')'; }

void TRegula::LipsesteArticolul(const QString& Cod) const {
    L.Eroare(RS.rsXNuExistaArticolulCuCodulX, {ApelantCuRegula(), Cod});
}

void TRegula::LipsesteInCategorie(const QString& Cod, const QString& CategorieCuloare) const {
    L.Eroare(RS.rsXNuExistaArticolulCuCodulXCatCulX, {ApelantCuRegula(), Cod, CategorieCuloare});
}

void TRegula::LipsesteCuloarea(const QString& Apelant, const QString& Culoare, const QString& Serie) const {
    L.Eroare(RS.rsXNuExistaCuloareaXLaSeriaX, {Apelant, Culoare, Serie});
}

// Success leaves the article table on the row found, and Articol, CodCuloare and CuloareaCurenta
// read that row. Call this, or another search, before them.
bool TRegula::Gaseste(const QString& Cod) const {
    const bool gasit = Cauta(L.ITable, u"Cod_Mag"_s, {Cod});
    if (!gasit) LipsesteArticolul(Cod);
    return gasit;
}

bool TRegula::GasesteInCategorie(const QString& Cod, const QString& CategorieCuloare) const {
    const bool gasit = CautaInCategorie(L.ITable, Cod, CategorieCuloare);
    if (!gasit) LipsesteInCategorie(Cod, CategorieCuloare);
    return gasit;
}

bool TRegula::GasesteCuloarea(const QString& Culoare) const {
    if (CautaCuloarea(L.TabLeg.cdsCulori, Culoare)) return true;
    // The series only serves the message: that of the window or panel if there is one, else that
    // of the current profile.
    const TObjComanda* pozitie = L.FereastraSauPanou();
    LipsesteCuloarea(ApelantCuRegula(), Culoare, pozitie ? pozitie->FSerieProfile : L.IProfil.Serie);
    return false;
}

// Two searches in the same table: the base colour's row names the colour of each face, and that
// name is then looked up in turn. On success the table stands on the face's row, no longer on the
// base colour's, ready for CuloareaCurenta.
bool TRegula::GasesteFataCulorii(bool Interior) const {
    TDataSet* culori = L.TabLeg.cdsCulori;
    QString nume = L.IProfil.CulBaza.Culoare;
    if (CautaCuloarea(culori, nume)) {
        nume = CitesteCampText(*culori, Interior ? u"CuloareInt"_s : u"CuloareExt"_s);
        if (CautaCuloarea(culori, nume)) return true;
    }
    // At this point the name is whichever search failed, the base colour or its face, so the
    // message points at the missing row.
    LipsesteCuloarea(ApelantCuLinie(), nume, L.IProfil.Serie);
    return false;
}

// Combines two current rows, so both the article and the colour must have been found beforehand.
// The variant of the colour code depends on the article's row.
TCuloareArticol TRegula::CuloareaCurenta() const {
    const TDataSet& rand = *L.TabLeg.cdsCulori;
    return {ValoareCampText(rand, u"Culoare"_s), Functii.VariantaCodCuloare(*L.ITable, rand, L.INod, L.IApelant),
            CitesteCampText(rand, u"CategorieCuloare"_s), CitesteCampText(rand, u"CategoriePretBaza"_s)};
}

// ---- Adding ----

TArticolConsum TRegula::Articol(const QString& Cod, const TCategoriiPret& Categorii, bool CulAplDiferite) const {
    return ArticolDin(*L.ITable, L.TabLeg.cdsPreturi, Cod, Categorii, CulAplDiferite);
}

// Needs the given table on the article's row, since name, unit and loss are taken from there.
TArticolConsum TRegula::ArticolDin(TKSClientDataSet& Tabel, TKSClientDataSet* Preturi, const QString& Cod,
                                   const TCategoriiPret& Categorii, bool CulAplDiferite) const {
    return ArticolCuPret(
        Tabel, Preturi, Cod,
        Functii.PretCuTaxeFind(&Tabel, Preturi, L.IFunctie, L.IApelant, L.INod, Cod, Categorii, CulAplDiferite));
}

TArticolConsum TRegula::ArticolCuPret(TKSClientDataSet& Tabel, TKSClientDataSet* Preturi, const QString& Cod,
                                      const TPretCuValuta& Pret) const {
    // For an article with a price of its own the price table stands on some other article's row.
    if (Tabel.FindField(u"Pret"_s)) Preturi = &Tabel;
    // The loss and the recorded price origin both use the price table as chosen above, so they
    // agree with each other. The quantity is left to Adauga.
    return {.Pozitie = L.IPoz,
            .Produs = L.IProdus,
            .Cod = Cod,
            .Denumire = ValoareCampText(Tabel, u"Denumire"_s),
            .UM = ValoareCampText(Tabel, u"UM"_s),
            .Pierdere = TLegaturi::ProcentPierdereArticol(Tabel, Preturi),
            .PretCuTaxe = Pret.Pret,
            .Valuta = Pret.Valuta,
            .TabelOrigine = &Tabel,
            .TabelPretOrigine = Preturi};
}

// The loss is a percentage on top: 5 turns 2000 into 2100.
double TRegula::CuPierdere(const TArticolConsum& Articol, double Cantitate) {
    return (1 + Articol.Pierdere / 100) * Cantitate;
}

// The article is taken by value, so the caller's copy keeps no quantity and can be used again, for
// example for its link text. The result is what AdaugaArticol reports, which callers should use
// instead of the quantity they passed.
double TRegula::Adauga(TArticolConsum Articol, double Cantitate, double NrBuc) const {
    Articol.Cantitate = Cantitate;
    Articol.NrBuc = NrBuc;
    return L.AdaugaArticol(Articol).CantitateFinala;
}

// A length of 2500 mm with a loss of 4 and an ICant of 2 enters as 1.04 * 2500 / 1000 * 2 = 5.2 m.
// NrBuc is passed along but not multiplied in, so a caller with several pieces must account for
// them.
double TRegula::AdaugaMetri(const TArticolConsum& Articol, double Lungime, double NrBuc) const {
    return Adauga(Articol, CuPierdere(Articol, Lungime) / 1000 * L.ICant, NrBuc);
}

QString TRegula::CodCuloare(TProfil& Profil) const {
    return L.FunctieCodCuloare(Profil, L.IFereastra, *L.ITable, true, L.TabLeg.cdsCulori, L.TabLeg.cdsCuloriApl, L.INod,
                               L.INodWarn);
}

// Reads the link text from the current row of the article's own table, so that table must still
// stand on the article. Without a caller's name the code serves as one.
TTextLegaturi TRegula::TextArticol(const TArticolConsum& Articol, const QString& Apelant) const {
    return {L.TextLegaturiRand(*Articol.TabelOrigine), L.IPoz, L.IProdus, Articol.Cod,
            Apelant.isEmpty() ? Articol.Cod : Apelant, L.INod, nullptr};
}

// The element refers to the context's profile, opening and tables by pointer, so it describes the
// context as it stands and is meant for immediate use.
TProfilDeLegat TRegula::ProfilCurent(double Lungime, double NrBuc) const {
    return {.Table = L.ITable,
            .TablePreturi = L.TabLeg.cdsPreturi,
            .TableCulori = L.TabLeg.cdsCulori,
            .Ochi = L.IOchi,
            .Panou = L.IPanou,
            .NrTeu = L.IIndexBnd,
            .Pozitie = L.IPozitie,
            .Profil = &L.IProfil,
            .Latura = L.ILatura,
            .ImpartLat = L.IImpartLat,
            .PrLegatura = L.IPrLeg,
            .PrSupLat = L.IPrSupLat,
            .LungProfilBaza = L.ILungProfilBaza,
            .Lungime = Lungime,
            .LungimeO = L.ILungimeO,
            .NrBuc = NrBuc,
            .Acc = {L.IAccesorii, L.IIndexAcc}};
}

void TRegula::AdaugaCuLegaturi(const TArticolConsum& Articol, double Cantitate, double NrBuc,
                               const QString& Apelant) const {
    // Taken before the article is added, while the table is sure to stand on its row.
    const TTextLegaturi text = TextArticol(Articol, Apelant);
    Adauga(Articol, Cantitate, NrBuc);
    // The walk takes the piece count before the quantity, the reverse of Adauga.
    L.PrelucreazaLegaturiArticol(text.Legaturi, text.CodApelant, text.Apelant, NrBuc, Cantitate);
}

void TRegula::AdaugaProfilCuLegaturi(const TArticolConsum& Articol, double Lungime, double NrBuc,
                                     const QString& Apelant) const {
    // The consumption gets metres with loss and ICant, while the walk below gets the plain length
    // in mm. Adding must leave the table on the article's row, because the link text is read
    // afterwards.
    AdaugaMetri(Articol, Lungime, NrBuc);
    L.PrelucreazaLegaturiProfile(TextArticol(Articol, Apelant), ProfilCurent(Lungime, NrBuc));
}

// The painting is searched in the profile's own table, which moves that table off the profile's
// row. Anything still needed from the row, such as TVopsire, must be read before this call.
void TRegula::AdaugaVopsirea(const TVopsire& Vopsire, const TArticolConsum& Profil, double CantitateFinala,
                             double NrBuc, const QString& NumeCuloare, bool CuTraducere) const {
    if (Vopsire.PePiesa == 0 || CantitateFinala <= 0) return;
    if (!Cauta(Profil.TabelOrigine, u"Cod_Mag"_s, {Vopsire.Cod}))
        return L.Eroare(RS.rsNuExistaInBazaDeDate, {Profil.Cod + u": "_s, Vopsire.Cod, {}});

    TArticolConsum vopsea = ArticolDin(*Profil.TabelOrigine, L.TabLeg.cdsPreturi, Vopsire.Cod);
    vopsea.Denumire = CuTraducere ? L.TraduceTextConsum(vopsea.Denumire) + u", "_s + L.TraduceTextConsum(NumeCuloare)
                                  : vopsea.Denumire + u", "_s + NumeCuloare;
    vopsea.Culoare = Profil.Culoare;
    vopsea.CodCuloare = Profil.CodCuloare;
    // No loss and no ICant are applied to the painting: it follows the quantity with which the
    // profile entered, and AdaugaMetri has already put both into that. A profile of 5.2 m with
    // 0.06 per metre takes 0.312.
    vopsea.Pierdere = 0;
    Adauga(vopsea, Vopsire.PePiesa * CantitateFinala, NrBuc);
}

void TRegula::AdaugaOtelProfilDerivat(TKSClientDataSet& Table, bool AreArmatura, const QString& CodOtel,
                                      const QString& Apelant) const {
    // Having no steel is a normal case and ends silently; only a steel that is named but not in
    // the table is reported.
    if (!AreArmatura || CodOtel.isEmpty() || L.ILungimeO <= 0) return;
    if (!CautaCheia(&Table, {CodOtel})) return L.Eroare(RS.rsNuExistaInBazaDeDate, {Apelant + u": "_s, CodOtel, {}});

    TKSClientDataSet* preturi = &L.FTabConsDeb->cdsProfilePreturi;
    // Steel is priced from the catalogue's profile prices without colour categories, not from the
    // price table of the current walk.
    const TPretCuValuta pret = Functii.PretCuTaxeProfile(preturi, CodOtel, {}, L.IFunctie, L.IApelant, L.INod);
    const TArticolConsum otel = ArticolCuPret(Table, preturi, CodOtel, pret);
    TTextLegaturi text = TextArticol(otel);
    text.Legaturi = ValoareCampText(Table, u"Functii"_s); // whatever column the switches choose
    AdaugaMetri(otel, L.ILungimeO, L.ICant);

    // Starts from the current context, then swaps in the tables the steel was found and priced in.
    // The profile and the accessory are cleared, so the steel's own links are not run as if they
    // belonged to the profile that called for it.
    TProfilDeLegat element = ProfilCurent(L.ILungimeO, L.INrBuc);
    element.Table = &Table;
    element.TablePreturi = preturi;
    element.TableCulori = &L.FTabConsDeb->cdsCulori;
    element.Profil = nullptr;
    element.Acc = {};
    L.PrelucreazaLegaturiProfile(text, element);
}
