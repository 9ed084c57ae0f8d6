// The names of the yearly, monthly and numbered tables, and which of them are the current ones.
#include "KSComponents/text/Conversii.h"
#include "design/localdb/DateLoc.h"
#include "design/localtables/TabeleLocale.h"
#include "platform/base/Formate.h"

namespace {
// Turns dates and numbers into table names, reads the year back out of a name, and keeps the names
// of the current tables in fields. 5 March 2024 gives "Oferte_2024" for a yearly table and
// "Miscari_2024_03" for a monthly one; number 1 gives "StocProfile01". NumesteTabeleleDatate fills
// the fields for one date, and the two Seteaza methods later move the offers or ComenziEx to
// another date. Only these two look into the database, and only SeteazaTabelOferte creates tables.
QString AlAnului(const QString& nume, TDateTime data) { return nume + FormatDateTime(u"_yyyy"_s, data); }
QString AlLunii(const QString& nume, TDateTime data) { return nume + FormatDateTime(u"_yyyy_mm"_s, data); }
QString CuNumar(const QString& nume, int numar) { return nume + FormatFloat(u"00"_s, numar); }

// The year stands behind the base name and "_".
TDateTime InceputulAnului(const QString& tabel, QStringView numeDeBaza) {
    // For "Oferte2_2024" and the base "Oferte2" the text from position 8 is "2024", which gives 1
    // January 2024. The base must be the exact one: with "Oferte" the same name would yield
    // "_202".
    return TDateTime::FromDate(IntregDinText(tabel.mid(numeDeBaza.size() + 1, 4)), 1, 1);
}

const QString Oferte = u"Oferte"_s, Oferte2 = u"Oferte2"_s, ComenziEx = u"ComenziEx"_s, ComenziEx2 = u"ComenziEx2"_s;
} // namespace

QString TDateLoc::NumeTabelOferte(TDateTime Data) { return AlAnului(Oferte, Data); }
QString TDateLoc::NumeTabelOferte2(TDateTime Data) { return AlAnului(Oferte2, Data); }
QString TDateLoc::NumeTabelConsumElement(TDateTime Data) { return AlAnului(u"ConsumElement"_s, Data); }
QString TDateLoc::NumeTabelConsumElementComplet(TDateTime Data) { return AlAnului(u"ConsumElementComplet"_s, Data); }
QString TDateLoc::NumeTabelElemente(TDateTime Data) { return AlAnului(u"Elemente"_s, Data); }
QString TDateLoc::NumeTabelComenziEx(TDateTime Data) { return AlAnului(ComenziEx, Data); }
QString TDateLoc::NumeTabelComenziEx2(TDateTime Data) { return AlAnului(ComenziEx2, Data); }
QString TDateLoc::NumeTabelFerOptiAnterior(TDateTime Data) { return AlAnului(u"FerOptiAnterior"_s, Data); }
QString TDateLoc::NumeTabelMiscari(TDateTime Data) { return AlLunii(u"Miscari"_s, Data); }
QString TDateLoc::NumeTabelOptimizari(TDateTime Data) { return AlLunii(u"Optimizari"_s, Data); }
QString TDateLoc::NumeTabelStocProfile(int numar) { return CuNumar(u"StocProfile"_s, numar); }
QString TDateLoc::NumeTabelSetariOptiProfile(int numar) { return CuNumar(u"SetariOptiProfile"_s, numar); }

QString TDateLoc::NumeTabelActiuni(TDateTime Data) {
    // Notes when the name was determined, not the date it was made for, so calling this changes
    // state.
    FDataStabilireNumeTabelActiuni = TDateTime::Now();
    return AlLunii(u"Actiuni"_s, Data);
}

QString TDateLoc::NumeTabelSursa(TDateTime ADataTabel, TTipListaComanda ATipTabel) {
    switch (ATipTabel) {
    case tlOferte: return NumeTabelOferte(ADataTabel);
    case tlComenzi: return u"Comenzi"_s;
    case tlComenziEx: return NumeTabelComenziEx(ADataTabel);
    // Other kinds of list have no table here, and the caller gets an empty name.
    default: return {};
    }
}

QString TDateLoc::NumeTabelOferte2DinOferte(const QString& nume) {
    // Cuts by length without looking at the prefix: "Oferte_2024" becomes "Oferte2_2024".
    return nume.left(Oferte.size()) + u'2' + nume.mid(Oferte.size());
}
QString TDateLoc::NumeTabelOferteDinOferte2(const QString& nume) {
    // Expects a name with the "2": "Oferte2_2024" becomes "Oferte_2024", but "Oferte_2024" would
    // lose its underscore.
    return nume.left(Oferte.size()) + nume.mid(Oferte2.size());
}
QString TDateLoc::NumeTabelComenziEx2DinComenziEx(const QString& nume) {
    return nume.left(ComenziEx.size()) + u'2' + nume.mid(ComenziEx.size());
}

TDateTime TDateLoc::DataTabelOferteDinNume(const QString& nume) { return InceputulAnului(nume, Oferte); }
TDateTime TDateLoc::DataTabelOferte2DinNume(const QString& nume) { return InceputulAnului(nume, Oferte2); }
TDateTime TDateLoc::DataTabelComenziEx2DinNume(const QString& nume) { return InceputulAnului(nume, ComenziEx2); }
// Offers have one table a year, so two dates of the same year mean the same table.
bool TDateLoc::DataTabelOferteEcelasi(TDateTime Data1, TDateTime Data2) { return Data1.Year() == Data2.Year(); }

void TDateLoc::NumesteTabeleleOfertelor(TDateTime Data) {
    // The offers' date is brought to 1 January, as their tables are yearly; the dates set in
    // NumesteTabeleleDatate stay as given.
    FDataTabelOferta = TDateTime::FromDate(Data.Year(), 1, 1);
    FsNumeTabelOferte = NumeTabelOferte(Data);
    FsNumeTabelOferte2 = NumeTabelOferte2(Data);
    FsNumeTabelConsumElement = NumeTabelConsumElement(Data);
    FsNumeTabelConsumElementComplet = NumeTabelConsumElementComplet(Data);
    FsNumeTabelElemente = NumeTabelElemente(Data);
}

void TDateLoc::NumesteTabeleleDatate(TDateTime Data) {
    NumesteTabeleleOfertelor(Data);
    FDataTabelComenziEx = FDataTabelMiscari = FDataTabelOptimizari = Data;
    FsNumeTabelComenziEx = NumeTabelComenziEx(Data);
    FsNumeTabelComenziEx2 = NumeTabelComenziEx2(Data);
    FsNumeTabelFerOptiAnterior = NumeTabelFerOptiAnterior(Data);
    FsNumeTabelMiscari = NumeTabelMiscari(Data);
    FsNumeTabelOptimizari = NumeTabelOptimizari(Data);
    FsNumeTabelActiuni = NumeTabelActiuni(Data);
}

bool TDateLoc::SeteazaTabelOferte(TDateTime Data, bool swCreazaDacaNuExista) {
    // The fields already point to the new year when the method returns false, so a caller that
    // gives up must set them back itself.
    NumesteTabeleleOfertelor(Data);
    if (!TableExists(FsNumeTabelOferte, true)) {
        if (!swCreazaDacaNuExista) return false;
        CreateTableOferte(FsNumeTabelOferte, FsNumeTabelOferte2, ucDL);
    }
    // A year counts as usable only with its documents table, which CreateTableOferte leaves out
    // while swSeExportaPeAltServer is set.
    if (!TableExists(FsNumeTabelOferte2)) return false;
    // These three are created even when swCreazaDacaNuExista is false; the flag concerns only the
    // offers themselves.
    CreeazaDacaLipseste(TabelLocal::ConsumElement(), FsNumeTabelConsumElement);
    CreeazaDacaLipseste(TabelLocal::ConsumElement(), FsNumeTabelConsumElementComplet);
    CreeazaDacaLipseste(TabelLocal::Elemente(), FsNumeTabelElemente);
    return true;
}

bool TDateLoc::SeteazaTabelComenziEx(TDateTime Data) {
    FDataTabelComenziEx = Data;
    FsNumeTabelComenziEx = NumeTabelComenziEx(Data);
    FsNumeTabelComenziEx2 = NumeTabelComenziEx2(Data);
    // Nothing is created here, and as with the offers the fields keep the new names when the table
    // is missing.
    return TableExists(FsNumeTabelComenziEx);
}
