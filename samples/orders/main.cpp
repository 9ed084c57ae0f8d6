// nvtalvik_orders ROOT: does what the design product would have done in the sample plant whose data root that is
// (PlantOrders.h, PlantDocuments.h). The plant's files and databases are there already: nvtalvik_samples makes them.
#include "design/definitions/engine/CaiNilvo.h"
#include "production/exporter/service/MotorContainer.h"
#include "samples/orders/PlantDocuments.h"
#include "samples/orders/PlantOrders.h"

#include <QFile>
#include <QGuiApplication>
#include <cstdio>

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication app(argc, argv);
    if (argc != 2) {
        std::fputs("nvtalvik_orders ROOT\n", stderr);
        return 2;
    }
    try {
        SetCaleRadacinaNV(app.arguments()[1]);
        TMotorContainer container(u"Proba"_s);
        container.Conecteaza();
        MakeOrderFiles(container.Engine());
        const bool newPlant = RegisterPlantOrders(container.Engine());
        if (newPlant)
            for (const int order : {201, 203}) DrawProductionDocuments(container.Engine(), order);
        const QString offer = app.arguments()[1] + u"/Oferta 102.pdf"_s;
        if (newPlant || !QFile::exists(offer)) SaveOffer(container.Engine(), 102, offer);
        std::printf("The sample offer: %s\n", qUtf8Printable(offer));
    } catch (const std::exception& e) {
        std::fprintf(stderr, "%s\n", e.what());
        return 1;
    }
    return 0;
}
