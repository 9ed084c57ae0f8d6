// An order's file as text to compare.
#include "tests/design/support/TestDocuments.h"

#include "KSComponents/xml/NVXMLDocument.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestOrderFiles.h"

#include <QRegularExpression>

// Saves the order, reads the result back as XML and lists names, texts and attributes in a fixed
// walk, so that two orders can be compared as strings. An element A with text x and attribute b of
// 1 gives the lines "A x" and "b=1".
std::string SavedDocument(TComandaCFU& order) {
    static const QRegularExpression passing(u"DataModif|ReConsum|VerificatIy|swModificat"_s);
    const TNVXMLDocument document = DocumentOf(order.Salveaza(), *order.FNVEng);
    QStringList lines;
    for (const TNVXMLNode* element : AllElements(*document.GetRoot())) {
        // The pattern matches any part of a name. Only the element and its attributes are left
        // out; its children have entries of their own in the list and still appear.
        if (element->Name().contains(passing)) continue;
        lines << element->Name() + u' ' + element->Text();
        for (int i = 0; i < element->AttributesCount(); ++i)
            if (!element->AttributeName(i).contains(passing))
                lines << element->AttributeName(i) + u'=' + element->AttributeValue(i);
    }
    return lines.join(u'\n').toStdString();
}
