// The tree reads its folders in the background: the selected one is brought into view again as those above it arrive.
#include "production/clientcore/desktop/SelectDir.h"

#include <QDir>
#include <QFileIconProvider>
#include <QFileSystemModel>
#include <QPushButton>
#include <QShowEvent>
#include <QTreeView>
#include <QVBoxLayout>

// Lets the user pick a folder from a tree fed by a QFileSystemModel and returns it as a native
// path in sSelectedPath. When the dialog shows, a preset path goes to Deschide, which selects the
// nearest existing folder and notes its ancestors in FDeCitit. As the model reports each of those
// as loaded, the handler set up here sorts the tree and scrolls back to the current folder. The OK
// button follows the selection, and accept overwrites the same string that brought the starting
// path in, so cancelling leaves it as it was.
TFormSelectDir::TFormSelectDir(QWidget* parinte)
    : QDialog(parinte), FSemne(std::make_unique<QFileIconProvider>()), FFoldere(std::make_unique<QFileSystemModel>()),
      cxShellTreeView1(new QTreeView) {
    setObjectName(u"FormSelectDir"_s);
    setWindowTitle(u"Selectare cale"_s);
    resize(440, 520);

    FFoldere->setFilter(QDir::AllDirs | QDir::Drives | QDir::Hidden | QDir::NoDotAndDotDot);
    FFoldere->setIconProvider(FSemne.get());
    FFoldere->setOption(QFileSystemModel::DontUseCustomDirectoryIcons); // asking for them is slow on network drives
    FFoldere->setRootPath({});
    cxShellTreeView1->setModel(FFoldere.get());
    cxShellTreeView1->sortByColumn(0, Qt::AscendingOrder);
    cxShellTreeView1->setHeaderHidden(true);
    for (int i = 1; i < FFoldere->columnCount(); ++i) cxShellTreeView1->hideColumn(i);

    auto* Button1 = new QPushButton(u"OK"_s);
    Button1->setObjectName(u"Button1"_s);
    Button1->setDefault(true);
    Button1->setEnabled(false);
    auto* Button2 = new QPushButton(u"Anulează"_s);
    Button2->setObjectName(u"Button2"_s);
    auto* jos = new QHBoxLayout;
    jos->addStretch();
    jos->addWidget(Button1);
    jos->addWidget(Button2);
    auto* tot = new QVBoxLayout(this);
    tot->addWidget(cxShellTreeView1, 1);
    tot->addLayout(jos);

    connect(Button1, &QPushButton::clicked, this, &QDialog::accept);
    connect(Button2, &QPushButton::clicked, this, &QDialog::reject);
    connect(cxShellTreeView1->selectionModel(), &QItemSelectionModel::selectionChanged, Button1,
            [=, this] { Button1->setEnabled(cxShellTreeView1->selectionModel()->hasSelection()); });
    connect(FFoldere.get(), &QFileSystemModel::directoryLoaded, this, [this](const QString& folder) {
        // Folders that are not waiting in FDeCitit are ignored, so one that the user expands later
        // doesn't pull the view back to the current folder.
        if (!FDeCitit.removeOne(FFoldere->index(folder))) return;
        FFoldere->sort(0); // now, or it would move the selected one once more
        cxShellTreeView1->scrollTo(cxShellTreeView1->currentIndex(), QTreeView::PositionAtCenter);
    });
}

TFormSelectDir::~TFormSelectDir() = default;

void TFormSelectDir::showEvent(QShowEvent* e) {
    QDialog::showEvent(e);
    // A spontaneous show event comes from the window system, for example when the window is
    // restored. Acting on it would throw away what the user has selected since.
    if (!e->spontaneous() && !sSelectedPath.isEmpty()) Deschide(sSelectedPath);
}

void TFormSelectDir::Deschide(const QString& cale) {
    QDir folder(QDir::cleanPath(QDir::fromNativeSeparators(cale)));
    folder.makeAbsolute();
    QString gasit = folder.path();
    // Climbs until a folder exists: with only /a present, /a/b/c becomes /a/b and then /a. A root
    // is its own parent path, so a missing drive ends the climb with nothing selected.
    while (!QFileInfo(gasit).isDir()) {
        const QString sus = QFileInfo(gasit).path();
        if (sus == gasit) return;
        gasit = sus;
    }
    const QModelIndex index = FFoldere->index(gasit);
    // For /a/b/c this notes /a/b, /a and the root, but not the folder itself. The indexes are
    // persistent because sorting moves rows while they wait.
    for (QModelIndex sus = index.parent(); sus.isValid(); sus = sus.parent()) FDeCitit << sus;
    cxShellTreeView1->setCurrentIndex(index);
    cxShellTreeView1->scrollTo(index);
}

void TFormSelectDir::accept() {
    if (!cxShellTreeView1->selectionModel()->hasSelection()) return; // the first folder is current without being chosen
    sSelectedPath = QDir::toNativeSeparators(FFoldere->filePath(cxShellTreeView1->currentIndex()));
    if (!sSelectedPath.endsWith(QDir::separator())) sSelectedPath += QDir::separator();
    QDialog::accept();
}
