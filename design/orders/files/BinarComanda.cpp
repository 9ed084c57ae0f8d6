// The order's own block of the old binary stream, field by field in the stream's order. From version 4.0.20 on, newer
// values stand by name in a table at its start, FcdsDiverse.
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "design/model/panel/Panou.h"
#include "design/orders/files/CitireComanda.h"
#include "design/orders/files/CititorBinar.h"

#include <QBuffer>

namespace {

// Copies Cantitate into CantitateInit in the rows where that field is null, so a row with a
// quantity of 12 and no initial one gets 12. A value that is already there stays, even a zero, and
// a second run over the table therefore changes nothing more.
void CompleteazaCantitateInit(TKSClientDataSet& consum) {
    TField& initiala = consum.FieldByName(u"CantitateInit"_s);
    const TField& cantitate = consum.FieldByName(u"Cantitate"_s);
    for (consum.First(); !consum.Eof(); consum.Next()) {
        if (!initiala.IsNull()) continue;
        consum.Edit();
        initiala.SetValue(cantitate.Value());
        consum.Post();
    }
}

// The stream carries no field names or offsets: each read starts where the last one stopped. A
// skip, a version test or the order of two calls can therefore not be changed alone, since every
// later field would be read from the wrong place.
class TBinarComanda {
public:
    // Members are initialised in the order of their declaration, and each of these references is
    // taken from an earlier one: the context from the stream, the order from the context, the rest
    // from the order. Moving a declaration would bind from a reference that is not yet set.
    explicit TBinarComanda(TCititorBinar& flux)
        : FFlux(flux), FContext(flux.FContext), FComanda(FContext.FComanda), FValori(FComanda.StocatComanda()),
          FOferta(FComanda.Stocat().FDateOferta), FClient(FComanda.Stocat().FDateClient) {}

    // Returns false as soon as a window, a panel or the order's series cannot be read. The order
    // then keeps what was read up to that point.
    bool Citeste() {
        CitesteInceputul();
        // A flag says whether the offer and client blocks follow. Without them nothing is consumed
        // here, and the creation date is left alone because it comes from the offer block.
        if (FFlux.Logic()) {
            CitesteOferta();
            CitesteClientul();
            FComanda.FDateCreare.Data = FOferta.DataCreare;
        }
        // Takes nothing from the stream, but needs FcdsDiverse, which CitesteInceputul loads. The
        // offer and client blocks look up values in the same table, so that load must stay the
        // first step.
        PreiaValorileDiverse();
        if (!CitesteLista(FComanda.FRS->toFereastra, [this] { return CitesteFereastraBinar(FFlux, nullptr); }))
            return false;
        CitesteIdentitatea();
        if (!CitesteImplicitele()) return false;
        if (!CitesteLista(FComanda.FRS->toPanou, [this] { return CitestePanouBinar(FFlux); })) return false;
        FFlux.Accesorii(*FComanda.FAccesorii);
        FContext.IncheiePozitiile(FFlux.Intreg());
        CitesteRestul();

        // The closing steps wait until CitesteRestul has delivered the last fields of the order,
        // such as the table's date and the base currency.
        FContext.PreiaFisierulSiDataTabelului();
        FContext.CompleteazaScurgerea();
        FContext.CalculeazaCodulLiber();
        return true;
    }

private:
    QString Diverse(const QString& nume) const { return FComanda.ExtrageDinCdsDiverse_String(nume); }

    // A preview does without it.
    void CitesteTabelDeLucru(TKSClientDataSet& tabel) {
        // The block is taken from the stream even for a preview, because the next field starts
        // behind it. Only the unpacking into the table is left out.
        QBuffer bloc;
        bloc.setData(FFlux.Bloc());
        bloc.open(QIODevice::ReadOnly);
        if (FContext.FParametri.TipDeschidereCFU != tdcfuPtPreview) IncarcaCDSDinStreamAdaptat(tabel, bloc);
    }

    // Reads a counted list and hands each item to the context, stopping at the first one that
    // comes back null. A count of zero still announces the list to the context and returns true.
    bool CitesteLista(const QString& fel, const auto& citeste) {
        FFlux.SariIntregi();
        const int numar = FFlux.NumarDinUltimulIndex();
        FContext.IncepeLista(fel, numar);
        for (int i = 0; i < numar; ++i) {
            auto pozitie = citeste();
            if (!pozitie) return false;
            FContext.Adauga(std::move(pozitie));
        }
        return true;
    }

    void CitesteInceputul() {
        // Streams before 3.2.03 have neither value here: CitesteIdentitateaVeche builds their
        // offer ID, and CitesteRestul reads a table date for all versions, which replaces this
        // one.
        if (FFlux.DeLa(v3_2_03)) {
            FComanda.FDataTabelOferta = FFlux.Data();
            FComanda.FIDUnicOferta = FFlux.Text();
        }
        if (FFlux.DeLa(v4_0_06)) FComanda.FDateCreare.BazaDeDate = FFlux.Text();
        // Older streams have no such block. The extractions below run all the same, on the table
        // as it stands.
        if (FFlux.DeLa(v4_0_20)) CitesteTabelDeLucru(*FComanda.FcdsDiverse);
        FComanda.ExtrageDinCdsDiverse_CDS(u"FcdsSetariSeriiLoc"_s, *FComanda.FcdsSetariSeriiLoc);
        FComanda.ExtrageDinCdsDiverse_CDS(u"FConsumElement"_s, *FComanda.FConsumElement);
        FComanda.ExtrageDinCdsDiverse_CDS(u"FTabelValute"_s, *FComanda.FTabelValute);
        // Must follow the extraction of FConsumElement, whose rows it completes.
        CompleteazaCantitateInit(*FComanda.FConsumElement);
    }

    void CitesteOferta() {
        // The order of the addresses in these lists is the order of the fields in the stream.
        for (QString* text : {&FOferta.Obs, &FOferta.StradaLivrare, &FOferta.CodPostalLivrare, &FOferta.OrasLivrare,
                              &FOferta.TaraLivrare})
            *text = FFlux.Text();
        for (TDateTime* data : {&FOferta.DataCreare, &FOferta.DataModificare, &FOferta.DataLivrare})
            *data = FFlux.Data();
        FOferta.DataMontaj = FComanda.ExtrageDinCdsDiverse_DateTime(u"DataMontaj"_s);
        // The mounting date is not a stream field of its own. When the table gives none, the
        // delivery date stands in, so the loop above has to run first.
        if (FOferta.DataMontaj.IsZero()) FOferta.DataMontaj = FOferta.DataLivrare;
        FOferta.ComandaFerma = Diverse(u"ComandaFerma"_s);
    }

    void CitesteClientul() {
        FClient.Titlu = FFlux.Text();
        FClient.Nume1 = FFlux.Text();
        // One text holds two values on separate lines. With a single line, value(1) gives an empty
        // string and the client code stays empty.
        const QStringList numeSiCod = FFlux.Randuri();
        FClient.Nume2 = numeSiCod.value(0);
        FClient.CodClient = numeSiCod.value(1);
        for (QString* text : {&FClient.Tel, &FClient.Mobil, &FClient.Fax, &FClient.eMail, &FClient.Strada,
                              &FClient.CodPostal, &FClient.Oras, &FClient.Tara})
            *text = FFlux.Text();
        if (FFlux.DeLa(v3_2_03)) FClient.DataCreare = FFlux.Data();
        FClient.CIF = Diverse(u"Client_CIF"_s);
        FClient.NrRegCom = Diverse(u"Client_NrRegCom"_s);
    }

    void PreiaValorileDiverse() {
        // May come out empty, in which case CitesteRestul looks for a currency once the
        // consumption is loaded.
        FComanda.Stocat().FValutaBaza = Diverse(u"ValutaBaza"_s);
        FValori.FValoareTotala = FComanda.ExtrageDinCdsDiverse_Float(u"FValoareTotala"_s);
        FValori.FCodIntern2Comanda = Diverse(u"FCodIntern2Comanda"_s);
        FComanda.FDateCreare.VersiuneNV = Diverse(u"FVersiuneNVLaCreare"_s);
        FComanda.FCodTipScurgere = Diverse(u"FCodTipScurgere"_s);
        FComanda.FTipScurgere = Diverse(u"FTipScurgere"_s);
        FOferta.DZ_Cod = Diverse(u"DZ_Cod"_s);
    }

    void CitesteIdentitatea() {
        FValori.FFisierComanda = FFlux.Text();
        if (FFlux.DeLa(v3_0_11)) FComanda.FDateCreare.NumeUtilizator = FFlux.Text();
        if (FFlux.DeLa(v4_0_00)) FFlux.SariIntregi();
        // The client's first name comes a second time here, outside the optional client block, and
        // this value wins. Nume2 is likewise read again below for streams from 3.2.03 on.
        FClient.Nume1 = FFlux.Text();
        if (!FFlux.DeLa(v3_2_03)) return CitesteIdentitateaVeche();
        FValori.FIDUnicClient = FFlux.Text();
        FOferta.NrOfertaClient = FFlux.Intreg();
        for (QString* text : {&FClient.Nume2, &FValori.FCodInternComanda, &FComanda.FVanzator_Cod,
                              &FComanda.FVanzator_Nume, &FComanda.FVanzator_Tel})
            *text = FFlux.Text();
    }

    // The IDs were a prefix with a counter, later filled up from the end of a suffix.
    void CitesteIdentitateaVeche() {
        constexpr qsizetype LungimeID = 20;
        const QString prefix = FFlux.Text();
        // A prefix "AB" and a counter of 57 give the ID "AB57", which at first serves both the
        // offer and the client.
        const QString id = prefix + QString::number(FFlux.Intreg());
        FComanda.FIDUnicOferta = FValori.FIDUnicClient = id;
        FOferta.NrOfertaClient = FFlux.Intreg();
        if (!FFlux.DeLa(v3_1_03)) return;
        // For "AB57" the last 16 characters of the suffix are taken, which brings the client's ID
        // to 20. The lower limit of zero matters for an ID longer than 20, because QString::right
        // returns the whole text for a negative length.
        const QString completare = FFlux.Text().right(std::max<qsizetype>(0, LungimeID - id.size()));
        // The offer's ID also gets the offer number before the suffix, so it can exceed 20
        // characters: "AB57" with offer 3 and 16 more makes 21.
        FComanda.FIDUnicOferta += QString::number(FOferta.NrOfertaClient) + completare;
        FValori.FIDUnicClient += completare;
    }

    // Returns false when the catalogue lacks the order's series.
    bool CitesteImplicitele() {
        FFlux.SariTexte(5);
        FComanda.FTermopanImplicit.Denumire = FFlux.Text();
        FComanda.FTermopanImplicit.Culoare = FFlux.Intreg();
        FValori.FCuloare = TCuloareSimplu(FFlux.Text());
        FComanda.Stocat().FTipMontaj = FFlux.Text();
        FFlux.Serie(FComanda.FSerieProfile, FComanda.FSubSerieProfile);
        // The series decides whether reading goes on. When it is missing, the message is set here
        // and the discount and all later fields stay unread.
        if (!FContext.SeriaEsteInCatalog(FComanda.FSerieProfile)) {
            FContext.FMesajEroare = FContext.MesajSerieLipsa(FComanda.FSerieProfile);
            return false;
        }
        FValori.FDiscount = FFlux.Real();
        FValori.FAdausSuplimentar = FFlux.Real();
        if (FFlux.DeLa(v3_2_03)) FValori.FAdausSuplimentarSiLaAcc = FFlux.Logic();
        return true;
    }

    void CitesteRestul() {
        FValori.FTipSGTocImplicita = FFlux.Text();
        FValori.FTipSGCcvImplicita = FFlux.Text();
        CitesteTabelDeLucru(*FComanda.FConsum);
        CompleteazaCantitateInit(*FComanda.FConsum);
        // Comes after the consumption is loaded, since the guess looks through its rows. A
        // currency named in FcdsDiverse has precedence.
        if (FComanda.ValutaBaza().isEmpty()) FComanda.Stocat().FValutaBaza = ValutaPresupusa();
        FFlux.AdaugaRandurile(*FComanda.FImgTermopan);
        FValori.FAdausuri = FFlux.Adausuri();
        FComanda.FDenSetAdausuri = FFlux.Text();
        FComanda.FDataTabelOferta = FFlux.Data();
        if (FFlux.DeLa(v4_0_00)) FValori.FAdausuriMontaj = FFlux.Text();
        FFlux.FeronerieImplicita(FValori.FGrupaFeronerieImplicita, FValori.FCuloareFeronerieImplicita);
        if (FFlux.DeLa(v3_2_03)) FFlux.Membru(FValori.FInaltimeMontaj);
        if (FFlux.DeLa(v3_3_13)) FComanda.Stocat().FswSeFolosesteCodifElemente = FFlux.Logic();
        FFlux.GrosimeTermopan(FComanda.FTermopanImplicit);
        FValori.FIntroducere = FFlux.SirDeCaractere();
        FValori.FIncheiere = FFlux.SirDeCaractere();
    }

    // Returns the currency of an order that does not name it: that of the first consumption row with a price, or
    // without a consumption the first of the catalogue.
    QString ValutaPresupusa() const {
        TDataSet& consum = *FComanda.FConsum;
        if (!consum.IsEmpty()) {
            const TField& valuta = consum.FieldByName(u"Valuta"_s);
            // A currency of "0" marks a row without a price. Rows with "0", "0" and "EUR" give
            // "EUR".
            for (consum.First(); !consum.Eof() && valuta.AsString() == u"0";) consum.Next();
            return valuta.AsString();
        }
        TBazaDateCDS* catalog = FComanda.FNVEng->TabConsDeb();
        if (!catalog) return {};
        // The currency table is reopened before it is asked whether it is active. Without a
        // catalogue or an active table the result is an empty text.
        catalog->RedeschideTabele(false, {tabValuta});
        if (!catalog->cdsValutaEx.Active()) return {};
        catalog->cdsValutaEx.First();
        return ValoareCampText(catalog->cdsValutaEx, u"Denumire"_s);
    }

    TCititorBinar& FFlux;
    FileReadContext& FContext;
    TComandaCFU& FComanda;
    TValoriComandaCFU& FValori;
    TDateOferta& FOferta;
    TDateClient& FClient;
};

} // namespace

// The context is started before the header is read. A header that is not accepted ends with the
// message for an incompatible file, and nothing of the order's block is read.
bool DeschideBinar(const QByteArray& continut, FileReadContext& context) {
    context.Incepe();
    TCititorBinar flux(continut, context);
    if (flux.CitesteAntetul()) return TBinarComanda(flux).Citeste();
    context.FMesajEroare = context.FComanda.FRS->rsFisierIncompatibil;
    return false;
}
