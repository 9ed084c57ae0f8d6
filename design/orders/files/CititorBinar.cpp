// The values of the old binary order stream, and the lists that several of its blocks hold.
#include "design/orders/files/CititorBinar.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/files/CitireComanda.h"
#include "platform/base/TextRules.h"

#include <QBuffer>
#include <QtEndian>
#include <cmath>

namespace {

constexpr int LungimeAntet = 11;
constexpr QByteArrayView Antete[] = { // by TVersiuneBinara
    "NV   3.0.04", "NV   3.0.11", "NV   3.0.28", "NV   3.1.00", "NV   3.1.03", "NV   3.1.05",
    "NV   3.2.03", "NV   3.3.13", "NV   3.3.21", "NV   3.3.24", "NV   4.0.00", "NV   4.0.06",
    "NV   4.0.08", "NV   4.0.12", "NV   4.0.20", "NV   4.1.02"};

TStringList InRanduri(const QString& text) {
    TStringList randuri;
    randuri.SetText(text);
    return randuri;
}

// The discount of an accessory stood as a line in its remark.
void DesparteObservatia(TAccesoriu& acc, const QString& text) {
    TStringList randuri = InRanduri(text);
    if (const QString rabat = randuri.Values(u"ProcentRabat"_s); !rabat.isEmpty()) {
        acc.ProcentRabat = TextPunctInFloat(rabat);
        randuri.Delete(randuri.IndexOfName(u"ProcentRabat"_s));
    }
    acc.Obs = randuri.Text();
    if (acc.Obs.size() > 2) acc.Obs.chop(2);
}

TAccesoriu CitesteAccesoriu(TCititorBinar& flux) {
    TAccesoriu acc;
    acc.Cantitate = flux.Real();
    acc.Denumire = flux.Text();
    DesparteObservatia(acc, flux.Text());
    acc.X = flux.Real();
    acc.Y = flux.Real();
    acc.Montaj = flux.Logic();
    acc.Cod = acc.CodInitial = flux.Text();
    acc.CodMontaj = flux.Text();
    acc.CodOrig = flux.DeLa(v3_3_21) ? flux.Text() : acc.Cod;
    if (flux.DeLa(v4_0_00)) acc.Grupa = flux.Text();
    if (flux.DeLa(v4_0_20)) acc.CodUnicElement = CodElementValid(flux.Intreg());
    return acc;
}

} // namespace

bool TCititorBinar::CitesteAntetul() {
    if (FContinut.size() <= LungimeAntet) return false;
    const auto* antet = std::ranges::find(Antete, QByteArrayView(Ia(LungimeAntet), LungimeAntet));
    if (antet == std::end(Antete)) return false;
    FVersiune = TVersiuneBinara(antet - Antete);
    return true;
}

// ---- Values ----

const char* TCititorBinar::Ia(qint64 octeti) {
    const char* inceput = FContinut.constData() + FPozitie;
    FPozitie += NumarPosibil(octeti);
    return inceput;
}

// Every item takes a byte at least.
int TCititorBinar::NumarPosibil(qint64 numar) const {
    if (numar < 0 || numar > FContinut.size() - FPozitie)
        FisierDeteriorat(u"se termină înainte de vreme, după octetul %1"_s.arg(FPozitie));
    return int(numar);
}

int TCititorBinar::Intreg() { return qFromLittleEndian<qint32>(Ia(4)); }
int TCititorBinar::Numar() { return NumarPosibil(Intreg()); }
int TCititorBinar::NumarDinUltimulIndex() { return NumarPosibil(qint64(Intreg()) + 1); }

double TCititorBinar::Real() {
    const double valoare = qFromLittleEndian<double>(Ia(8));
    return std::isfinite(valoare) ? valoare : 0;
}

std::vector<double> TCititorBinar::Numere() {
    std::vector<double> numere(NumarDinUltimulIndex());
    for (double& numar : numere) numar = Real();
    return numere;
}

QByteArray TCititorBinar::Bloc() {
    const int lungime = Numar();
    return QByteArray(Ia(lungime), lungime);
}

QString TCititorBinar::Text() { return QString::fromLatin1(Bloc()); }

QString TCititorBinar::SirDeCaractere() {
    const int lungime = std::max(0, Intreg());
    return QString::fromLatin1(Ia(lungime), lungime);
}

QStringList TCititorBinar::Randuri() { return InRanduri(Text()).ToQStringList(); }
QStringList TCititorBinar::RanduriCurate() { return InRanduri(TrimText(Text()).toString()).ToQStringList(); }

void TCititorBinar::SariTexte(int numar) {
    for (int i = 0; i < numar; ++i) Ia(Numar());
}

// ---- Shared blocks ----

void TCititorBinar::Serie(QString& serie, QString& subSerie) {
    const QStringList randuri = RanduriCurate();
    serie = FContext.Serie(randuri.value(0));
    subSerie = randuri.value(1, u"Standard"_s);
}

void TCititorBinar::FeronerieImplicita(QString& grupa, QString& culoare) {
    const QStringList randuri = DeLa(v3_1_00) ? RanduriCurate() : QStringList{u"Standard"_s};
    grupa = randuri.value(0);
    culoare = randuri.value(1);
}

void TCititorBinar::GrosimeTermopan(TTermopan& termopan) {
    if (!DeLa(v4_0_08)) return;
    termopan.Grosime = Intreg();
    termopan.EsteTermLaMP = Logic();
}

QString TCititorBinar::Adausuri() {
    const QString text = Text();
    return DeLa(v4_0_00) ? text : FContext.FComanda.FFunctiiNV->ExtrageDoarTextDinRTF(text);
}

TArrayOfTVariabila TCititorBinar::VariabileAdausuri() {
    TArrayOfTVariabila variabile;
    for (int ramase = Numar(); ramase > 0; --ramase) {
        TVariabila& variabila = variabile.emplace_back();
        variabila.EsteVariabila = Logic();
        variabila.Den = Text();
        variabila.DenLung = Text();
        variabila.Exp = Text();
        variabila.Val = Real();
        variabila.Modificata = Logic();
    }
    return variabile;
}

void TCititorBinar::Accesorii(TAccesorii& lista) {
    const int numar = Numar();
    if (DeLa(v3_1_00)) {
        lista.FswReConsum = Logic();
        lista.FswModificat = Logic();
        lista.FVariabileAdausuri = VariabileAdausuri();
    }
    for (int i = 0; i < numar; ++i) lista.AddSimple(CitesteAccesoriu(*this), false);
    if (DeLa(v3_1_03)) return;
    if (lista.FParinteObj)
        lista.FParinteObj->SetswReConsum(true);
    else
        lista.FswReConsum = true;
}

void TCititorBinar::AdaugaRandurile(TKSClientDataSet& tabel) {
    QBuffer bloc;
    bloc.setData(Bloc());
    if (bloc.size() == 0) return;
    bloc.open(QIODevice::ReadOnly);
    TKSClientDataSet stocat;
    stocat.LoadFromStream(bloc);
    for (stocat.First(); !stocat.Eof(); stocat.Next()) AdaugaInregistrareaCurenta(tabel, stocat);
    tabel.MergeChangeLog();
}
