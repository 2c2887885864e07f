#include "Core/Windows/Dialogs/FileRequest.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"

#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QScreen>
#include <QTreeView>

namespace Core::Windows::Dialogs {

namespace {

/// Completes the name itself, since Qt takes whatever follows a dot for an ending.
class SaveDialog final : public QFileDialog {
  public:
    SaveDialog(QWidget* parent, const QString& title, const FileRequest::FileFormats& formats)
        : QFileDialog(parent, title)
        , formats_(formats) {
        connect(this, &QFileDialog::filterSelected, this, &SaveDialog::ChangeEnding);
    }

  protected:
    void accept() override;

  private:
    void ChangeEnding();
    void Complete(const QString& name);

    const FileRequest::FileFormats& formats_;
};

} // namespace

/// Where the user was last, for requests that say nothing of a folder.
static QString lastFolder;

static QString GetTitle(const FileRequest::FileFormat& format) {
    String title = format.description;
    if (format.showPattern) title = title + u" (" + format.pattern + u")";
    return Native::ToQt(title);
}

static QStringList GetPatterns(const FileRequest::FileFormat& format) {
    return Native::ToQt(format.pattern).split(';', Qt::SkipEmptyParts);
}

/// The ending chooses the format, whatever the list of formats says.
static bool HasEnding(const QString& name, const FileRequest::FileFormats& formats) {
    for (const FileRequest::FileFormat* format : formats) {
        if (QDir::match(GetPatterns(*format), QFileInfo(name).fileName())) return true;
    }
    return false;
}

/// With the chosen format's first ending, ".png" for "*.png;*.jpg".
void SaveDialog::Complete(const QString& name) {
    const QStringList patterns = GetPatterns(*formats_[findChild<QComboBox*>("fileTypeCombo")->currentIndex()]);
    const bool hasEnding = !patterns.isEmpty() && patterns[0].startsWith("*.");
    findChild<QLineEdit*>("fileNameEdit")->setText(hasEnding ? name + patterns[0].mid(1) : name);
}

void SaveDialog::ChangeEnding() {
    const QString name = findChild<QLineEdit*>("fileNameEdit")->text();
    if (!HasEnding(name, formats_)) return;
    findChild<QTreeView*>("treeView")->clearSelection(); // a file selected there would be taken instead
    Complete(name.left(name.lastIndexOf('.')));
}

// The question about an existing file is then about the complete name.
void SaveDialog::accept() {
    auto* edit = findChild<QLineEdit*>("fileNameEdit");
    // Of a name with quotes Qt would take only what stands between them.
    const QString name = edit->text().replace('"', '\'');
    edit->setText(name);
    if (!name.isEmpty() && !QFileInfo(directory(), name).isDir() && !HasEnding(name, formats_)) Complete(name);
    QFileDialog::accept();
}

static void Prepare(QFileDialog& dialog, const FileRequest::FileFormats& formats, const String& path) {
    QStringList filters;
    // The dialog hides the last parentheses, which are for itself. From the first pattern in them it would take an
    // ending, and put it in place of the "1" in "Tour 2.1".
    for (const FileRequest::FileFormat* format : formats) {
        filters += GetTitle(*format) + " (/ " + Native::ToQt(format->pattern).replace(';', ' ') + ")";
    }
    dialog.setOptions(QFileDialog::DontUseNativeDialog | QFileDialog::HideNameFilterDetails);
    dialog.setNameFilters(filters);
    if (!lastFolder.isEmpty()) dialog.setDirectory(lastFolder);
    // The name of a folder that has gone would stay with the file's in every other one.
    const QFileInfo file(Native::ToQt(path));
    if (file.isAbsolute() && file.dir().exists()) dialog.setDirectory(file.dir());
    dialog.selectFile(file.fileName());
    // Left to itself it is small on fine screens, and cuts off sizes and dates.
    const QSize size = QSize(800, 500) * dialog.logicalDpiX() / 96;
    dialog.resize(size.boundedTo(dialog.screen()->availableSize() * 9 / 10));
    auto* files = dialog.findChild<QTreeView*>("treeView");
    int column = 0;
    for (const char* longest :
         {"A project with a rather long name", "1023.99 KiB", "text document", "30 Nov 2000 00:00:00"}) {
        files->setColumnWidth(column++, files->fontMetrics().horizontalAdvance(longest) * 9 / 8);
    }
}

static bool Run(QFileDialog& dialog, WindowHandle owner, String& path) {
    ModalScope scope(owner);
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty()) return false;
    lastFolder = dialog.directory().path();
    path = Native::FromQt(dialog.selectedFiles()[0]);
    return true;
}

bool FileRequest::Open(WindowHandle owner, const String& title, const FileFormats& formats, String& path) {
    QFileDialog dialog(Native::GetWidget(owner), Native::ToQt(title));
    dialog.setFileMode(QFileDialog::ExistingFile);
    Prepare(dialog, formats, path);
    return Run(dialog, owner, path);
}

bool FileRequest::Save(WindowHandle owner, const String& title, const FileFormats& formats, String& path) {
    SaveDialog dialog(Native::GetWidget(owner), Native::ToQt(title), formats);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    Prepare(dialog, formats, path);
    return Run(dialog, owner, path);
}

} // namespace Core::Windows::Dialogs
