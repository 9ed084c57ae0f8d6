// The rows of the three tables. The elements themselves are listed in ScrieConsumElementElemente.cpp.
#include "design/engine/ScrieConsumElement.h"

#include "KSComponents/data/Bife.h"
#include "design/engine/NVEngine.h"
#include "design/engine/offers/RandSQL.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"

namespace {

// One INSERT for all rows of an order, filled column by column.
class TInserare {
public:
    // The table name and the order are kept by reference, so both must outlive this object. The
    // number of rows is fixed here, before the first column is added.
    TInserare(TDateLoc& dateLoc, const QString& tabel, const TComandaCFU& comanda, int randuri)
        : FDateLoc(dateLoc), FTabel(tabel), FComanda(comanda), FRanduri(randuri) {}

    // The name serves both as column and as parameter, so it may be added once only.
    // InsereazaConsum keeps the address of the returned parameter while it adds further columns,
    // so a parameter must stay in place as the list grows.
    TSqlParam& Coloana(const QString& nume, TFieldType tip) {
        FColoane << nume;
        TSqlParam& valori = FParams.Add(nume, tip);
        valori.SetValueCount(FRanduri);
        return valori;
    }

    // Runs once per object, because the parameters are moved into the statement. CodUnicOferta is
    // written as a number into the text, being the same for all rows. With the single column Pret
    // and offer 17 the text becomes "(CodUnicOferta, Pret, IDUnicOferta) VALUES (17, :Pret,
    // :IDUnicOferta)".
    void Executa() {
        if (FRanduri == 0) return;
        // Must come before the text is built, since Coloana also adds the name to FColoane, from
        // which both lists are joined.
        FDateLoc.SetParamIDUnicOfertaInToateRandurile(Coloana(u"IDUnicOferta"_s, ftUnknown), FComanda.FIDUnicOferta);
        const TInstructiuneSQL inserare{
            u"INSERT INTO "_s + NumeSQL(FTabel) + u" (CodUnicOferta, "_s + FColoane.join(u", "_s) + u") VALUES ("_s +
                QString::number(FComanda.DateOferta().CodUnicOferta) + u", :"_s + FColoane.join(u", :"_s) + u")"_s,
            std::move(FParams)};
        inserare.Executa(FDateLoc.ucDL);
    }

private:
    TDateLoc& FDateLoc;
    const QString& FTabel;
    const TComandaCFU& FComanda;
    const int FRanduri;
    QStringList FColoane;
    TSqlParams FParams;
};

// ---- The columns of the two consumption tables ----

enum TFel {
    Intreg,   // 0 for Null
    Real,     // 0 for Null
    Text,     // empty for Null
    Bifa,     // "X" or empty
    PeBucata, // divided by the pieces of the element
    // The value as it stands, in the field's own type, so Null stays Null.
    Neschimbat
};

// One column of the target table and how its value is obtained from the order's table.
struct TColoanaConsum {
    const char16_t* Nume;
    TFel Fel;
    const char16_t* Sursa = nullptr; // the field of the order's table, when it has another name
    // With -1 the text stays whole, because QString::left returns the entire string for a negative
    // length.
    int LungimeMax = -1;
};

// InsereazaConsum pairs these entries with fields and parameters by index. Cod_Mag is filled from
// Cod_Mag_Initial2, which also has a column of its own, so the Cod_Mag by which
// ActualizeazaMinuteNormare searches the catalogue is not the one stored.
constexpr TColoanaConsum ColoaneConsum[] = {{u"PrimulCodUnicElement", Intreg},
                                            {u"NrBucTotalElement", Intreg},
                                            {u"Pozitie", Intreg},
                                            {u"SubPozitie", Text},
                                            {u"SubPozitie2", Text},
                                            {u"OrdineCat", Intreg},
                                            {u"Categorie", Text, nullptr, 30},
                                            {u"Cod_Mag", Text, u"Cod_Mag_Initial2"},
                                            {u"CodSimplu", Text},
                                            {u"CodCuloare", Text},
                                            {u"Denumire", Text},
                                            {u"CantitateInit", PeBucata},
                                            {u"Cantitate", PeBucata},
                                            {u"UM", Text},
                                            {u"NrBuc", PeBucata},
                                            {u"Pret", Neschimbat},
                                            {u"PretCuTaxe", Real},
                                            {u"PretFaraFormarePret", Real},
                                            {u"ProcentPierdere", Real},
                                            {u"Gramaj", Neschimbat},
                                            {u"MinuteNormare", Neschimbat},
                                            {u"MinuteNormareTotal", Neschimbat},
                                            {u"IDUnicProfil", Neschimbat},
                                            {u"NrRama", Neschimbat},
                                            {u"NrTermopan", Neschimbat},
                                            {u"FisaMontaj", Neschimbat},
                                            {u"TermenAprovizionare", Neschimbat},
                                            {u"GrupaCentraliz0", Neschimbat},
                                            {u"GrupaCentraliz1", Neschimbat},
                                            {u"Produs", Text},
                                            {u"DenCategorie", Text},
                                            {u"Culoare", Text},
                                            {u"SufixCod", Text},
                                            {u"Cod_Mag_Initial", Text},
                                            {u"Cod_Mag_Initial2", Text},
                                            {u"Cod_MagVechi", Text},
                                            {u"SeparatorCodCul", Text},
                                            {u"DenumireSimpla", Text},
                                            {u"Marca", Text},
                                            {u"TipArticol", Text},
                                            {u"CantitateStr", Text},
                                            {u"CantitateStrEngleza", Text},
                                            {u"Valuta", Text},
                                            {u"PretCuTaxeInitial", Neschimbat},
                                            {u"ValutaInitial", Text},
                                            {u"Impachetare", Neschimbat},
                                            {u"RotunjesteLaImpachetare", Bifa},
                                            {u"LungBara", Neschimbat},
                                            {u"MaterialeMontaj", Text},
                                            {u"CatCentralizMontaj", Text},
                                            {u"Cat1Centralizator", Text},
                                            {u"Cat2Centralizator", Text},
                                            {u"Cat3Centralizator", Text},
                                            {u"GrupaCentraliz2", Neschimbat},
                                            {u"GrupaCentraliz3", Neschimbat},
                                            {u"NrBucInit", Neschimbat},
                                            {u"SuprafataVopsire", Neschimbat},
                                            {u"PerimetruVopsire", Neschimbat},
                                            {u"LivrarePeFer", Bifa},
                                            {u"ArticolFeronerie", Bifa},
                                            {u"Origine_cdsArticoleMontaj", Bifa},
                                            {u"MinOrderQty", Neschimbat},
                                            {u"Furnizor", Text},
                                            {u"EsteAccesoriu", Bifa},
                                            {u"GrupaAccesoriu", Text},
                                            {u"IndexAccesoriu", Neschimbat},
                                            {u"PozitieFerUsa", Neschimbat},
                                            {u"ID", Neschimbat},
                                            {u"X", Neschimbat},
                                            {u"Y", Neschimbat},
                                            {u"ExportPomex", Bifa},
                                            {u"ExportNVTalvik", Bifa},
                                            {u"CallStack", Text},
                                            {u"CodCuloareSeparator", Text}};

QString Bifat(bool valoare) { return valoare ? u"X"_s : u""_s; }

// The type is set once per column, before any row is read, and must agree with what Valoare
// returns for the same kind.
TFieldType TipParametru(TFel fel, const TField& camp) {
    switch (fel) {
    case Intreg: return ftInteger;
    case Real:
    case PeBucata: return ftFloat;
    case Text:
    case Bifa: return ftWideString;
    case Neschimbat: break;
    }
    // Auto-increment says how a field gets its numbers and is no type for a value being written,
    // so such a field is sent as a plain 64-bit integer.
    return camp.DataType() == ftAutoInc ? ftLargeint : camp.DataType();
}

// The field is read at the row where the table stands now, so the caller must move to the row
// first.
QVariant Valoare(const TColoanaConsum& coloana, const TField& camp, int bucati) {
    switch (coloana.Fel) {
    case Intreg: return camp.AsInteger();
    case Real: return camp.AsFloat();
    case Text: return camp.AsString().left(coloana.LungimeMax);
    case Bifa: return Bifat(EsteBifat(camp));
    // The table of the order holds quantities for all pieces, the target for one: 12 over 4 pieces
    // is stored as 3. An element with 0 pieces gets 0 instead of a division by zero.
    case PeBucata: return bucati == 0 ? 0 : camp.AsFloat() / bucati;
    case Neschimbat: break;
    }
    return camp.Value();
}

} // namespace

// The engine is dereferenced at once, so it must not be null. It and the labour table are kept by
// reference and must outlive this object.
TScrieConsumElementComanda::TScrieConsumElementComanda(TNVEngine* engine, TDataSet& cdsManopera)
    : FNVEng(*engine), FcdsManopera(cdsManopera) {}

void TScrieConsumElementComanda::Scrie(TComandaCFU& comanda, const QString& tabelConsumElement,
                                       const QString& tabelElemente, const QString& tabelConsumElementComplet) {
    FCom = &comanda;
    // The rows are walked with First and Next, which pass over filtered rows; those would be
    // missing from the tables. The filter remains off afterwards.
    comanda.FConsumElement->SetFiltered(false);
    // Has to precede the inserts: the totals it sets are stored and also decide which rows count
    // as labour. It changes the order's own table, outside the transaction, so a failed write does
    // not take the new totals back.
    ActualizeazaMinuteNormare();
    // Deletions and inserts form one unit, so a failure in between cannot leave the order with its
    // old rows gone and the new ones absent.
    FNVEng.DateLoc()->ucDL.AllOrNothing([&] {
        StergeRandurile(tabelConsumElement);
        InsereazaConsum(tabelConsumElement, true);
        // Leaves only the function given to AllOrNothing, so the labour rows written above are
        // kept.
        if (tabelElemente.isEmpty()) return;
        // Decides two things: whether the third table is written and whether InsereazaElemente
        // adds its last five columns.
        const bool complet = !tabelConsumElementComplet.isEmpty();
        if (complet) {
            StergeRandurile(tabelConsumElementComplet);
            InsereazaConsum(tabelConsumElementComplet, false);
        }
        StergeRandurile(tabelElemente);
        InsereazaElemente(tabelElemente, complet);
    });
}

// Works the total minutes of each row out again from the catalogue's present norm. A total that was not norm times
// pieces stays.
void TScrieConsumElementComanda::ActualizeazaMinuteNormare() {
    TDataSet& consum = *FCom->FConsumElement;
    if (consum.IsEmpty()) return;
    // FindKey below searches by the fields of this index, so it must be Cod_Mag alone.
    FcdsManopera.SetIndexFieldNames(u"Cod_Mag"_s);
    const TField& dinCatalog = FcdsManopera.FieldByName(u"MinuteNormare"_s);
    const TField &cod = consum.FieldByName(u"Cod_Mag"_s), &bucati = consum.FieldByName(u"NrBuc"_s);
    const TField& minute = consum.FieldByName(u"MinuteNormare"_s);
    TField& total = consum.FieldByName(u"MinuteNormareTotal"_s);

    for (consum.First(); !consum.Eof(); consum.Next()) {
        // With a norm of 10 and 3 pieces a total of 30 goes on, while 45 is left as it is. A total
        // of 0 goes on as well, so that a missing one can be filled. The 0.1 allows for rounding.
        if (total.AsFloat() != 0 && std::abs(total.AsFloat() - minute.AsFloat() * bucati.AsFloat()) > 0.1) continue;
        if (!FcdsManopera.FindKey({cod.AsString()})) continue;
        const double norma = dinCatalog.AsFloat();
        // Skips rows where neither side has any minutes and rows whose norm has not changed. If
        // the catalogue now says 12 instead of 10, 3 pieces go from 30 to 36. MinuteNormare keeps
        // its 10, so a second run finds 36 against 30 and passes over the row. A catalogue norm of
        // 0 brings a positive total down to 0.
        if ((norma <= 0 && total.AsFloat() <= 0) || std::abs(norma - minute.AsFloat()) <= 0.001) continue;
        consum.Edit();
        total.SetAsFloat(norma * bucati.AsFloat());
        consum.Post();
    }
}

void TScrieConsumElementComanda::StergeRandurile(const QString& tabel) {
    TDateLoc& dateLoc = *FNVEng.DateLoc();
    // Shared by the count and the deletion, so both concern exactly the same rows.
    const QString aleOfertei = u" FROM "_s + NumeSQL(tabel) + u" WHERE IDUnicOferta=:pIDUnicOferta"_s;
    const QVariantList id{u"pIDUnicOferta"_s, dateLoc.ValoareParamIDUnicOferta(FCom->FIDUnicOferta)};
    // On MySQL a deletion that finds nothing locks the place of all new offers, and two users would stop each other.
    TSqlQuery vechi(&dateLoc.ucDL);
    vechi.Open(u"SELECT COUNT(*)"_s + aleOfertei, id);
    if (vechi.Fields(0).AsInteger() > 0) dateLoc.ucDL.Execute(u"DELETE"_s + aleOfertei, id);
}

// Goes through the rows twice: first to mark those to be written, because TInserare needs their
// number before its first column, then to fill in the values.
void TScrieConsumElementComanda::InsereazaConsum(const QString& tabel, bool doarManopera) {
    TDataSet& consum = *FCom->FConsumElement;
    const TField &minute = consum.FieldByName(u"MinuteNormare"_s), &total = consum.FieldByName(u"MinuteNormareTotal"_s);
    // The divisor for the PeBucata columns is the number of pieces of the element, not the row's
    // own NrBuc.
    const TField& bucati = consum.FieldByName(u"NrBucTotalElement"_s);
    std::vector<TBookmark> randuri;
    // Either value is enough for labour: a row with norm 0 and a total of 15 minutes is kept.
    for (consum.First(); !consum.Eof(); consum.Next())
        if (!doarManopera || minute.AsFloat() > 0 || total.AsFloat() > 0) randuri.push_back(consum.GetBookmark());

    TInserare inserare(*FNVEng.DateLoc(), tabel, *FCom, int(randuri.size()));
    std::vector<std::pair<const TField*, TSqlParam*>> legaturi; // by column
    for (const TColoanaConsum& coloana : ColoaneConsum) {
        // Looked up once per column rather than for each row; the field then gives the value of
        // whichever row is current.
        const TField& camp = consum.FieldByName(QString::fromUtf16(coloana.Sursa ? coloana.Sursa : coloana.Nume));
        legaturi.emplace_back(&camp,
                              &inserare.Coloana(QString::fromUtf16(coloana.Nume), TipParametru(coloana.Fel, camp)));
    }
    for (size_t rand = 0; rand < randuri.size(); rand++) {
        // The bookmarks come from the first pass, so the table must not be reloaded or lose rows
        // between the two passes.
        consum.GotoBookmark(randuri[rand]);
        const int nrBucati = bucati.AsInteger();
        for (size_t i = 0; i < legaturi.size(); i++)
            legaturi[i].second->SetValueAt(int(rand), Valoare(ColoaneConsum[i], *legaturi[i].first, nrBucati));
    }
    inserare.Executa();
}

// The reduced list has no catalogue prices, accessory parameters, discounts, remarks and locations.
void TScrieConsumElementComanda::InsereazaElemente(const QString& tabel, bool complet) {
    // Built before the insert because its size gives the number of rows; every column below must
    // then be filled for all of them.
    const std::vector<TElement> elemente = CompleteazaElemente(*FCom);
    TInserare inserare(*FNVEng.DateLoc(), tabel, *FCom, int(elemente.size()));
    // Fills a whole column at once. Through std::invoke, valoare may be a member pointer such as
    // &TElement::X or a function taking the element, as for Tip.
    const auto coloana = [&](const QString& nume, TFieldType tip, auto valoare) {
        TSqlParam& valori = inserare.Coloana(nume, tip);
        for (size_t i = 0; i < elemente.size(); i++) valori.SetValueAt(int(i), std::invoke(valoare, elemente[i]));
    };
    // Takes QString members as well as variants. A QString always gives a valid variant, so an
    // empty one is written as empty text; only a variant without value passes through unchanged
    // and becomes NULL.
    const auto text = [&](const QString& nume, auto TElement::*camp, int lungimeMax = -1) {
        coloana(nume, ftWideString, [&](const TElement& element) {
            const QVariant valoare = element.*camp;
            return valoare.isValid() ? QVariant(valoare.toString().left(lungimeMax)) : valoare;
        });
    };

    coloana(u"PrimulCodUnicElement"_s, ftInteger, &TElement::PrimulCodUnicElement);
    coloana(u"NrBucTotalElement"_s, ftInteger, &TElement::NrBucTotalElement);
    coloana(u"PozitieParinteBaza"_s, ftInteger, &TElement::PozitieParinteBaza);
    coloana(u"PozitieParinte"_s, ftInteger, &TElement::PozitieParinte);
    coloana(u"PozitieElement"_s, ftInteger, &TElement::PozitieElement);
    text(u"SubPozitie"_s, &TElement::SubPozitie);
    text(u"SubPozitie2"_s, &TElement::SubPozitie2);
    coloana(u"Tip"_s, ftInteger, [](const TElement& element) { return int(element.Tip); });
    text(u"Cod_Mag"_s, &TElement::Cod_Mag);
    // Longer texts are cut without a message. The consumption table, by contrast, receives its
    // Denumire at full length.
    text(u"Denumire"_s, &TElement::Denumire, 100);
    text(u"SerieProfile"_s, &TElement::SerieProfile, 50);
    text(u"Culoare"_s, &TElement::Culoare, 100);
    coloana(u"PretFinal"_s, ftFloat, &TElement::PretFinal);
    coloana(u"PretFinalMontaj"_s, ftFloat, &TElement::PretFinalMontaj);
    coloana(u"PretOfertare"_s, ftFloat, &TElement::PretOfertare);
    coloana(u"PretOfertareMontaj"_s, ftFloat, &TElement::PretOfertareMontaj);
    coloana(u"PretDesfasurat"_s, ftFloat, &TElement::PretDesfasurat);
    coloana(u"PretDesfasuratMontaj"_s, ftFloat, &TElement::PretDesfasuratMontaj);
    coloana(u"X"_s, ftFloat, &TElement::X);
    coloana(u"Y"_s, ftFloat, &TElement::Y);
    coloana(u"Z"_s, ftFloat, &TElement::Z);
    text(u"Grupa"_s, &TElement::Grupa, 50);
    coloana(u"LivrarePeFer"_s, ftWideString, [](const TElement& element) { return Bifat(element.LivrarePeFer); });
    coloana(u"TipGeam"_s, ftInteger, &TElement::TipGeam);
    coloana(u"TipImbColt"_s, ftInteger, &TElement::TipImbColt);
    text(u"OptiuniSelFerUsa"_s, &TElement::OptiuniSelFerUsa, 2000);
    // For the reduced list these columns are not named in the statement at all, so the database
    // gives them their defaults.
    if (complet) {
        coloana(u"Pret"_s, ftFloat, &TElement::Pret);
        text(u"ParamAcc"_s, &TElement::ParamAcc);
        coloana(u"ProcentRabatAcc"_s, ftFloat, &TElement::ProcentRabatAcc);
        text(u"Obs"_s, &TElement::Obs, 2000);
        text(u"Amplasare"_s, &TElement::Amplasare, 50);
    }
    inserare.Executa();
}
