/*
 * Joins the parts of the personalize page: wallpapers, the home grid and the sections that offer
 * widgets. Every change of the model rebuilds the wallpaper list and the offers, and a change of
 * the rapid tasks rebuilds the offers alone. The offers are also kept by id, and a click or a drag
 * from a section finds its widget there and checks again that it may be added.
 */
#include "Views/Personalize/PersonalizeView.h"

#include "Hub/DefaultRapidTasksManager.h"
#include "Platform/Files/ImageFolder.h"
#include "ViewModels/ScreenServices.h"
#include "Views/Personalize/WidgetEntry.h"

namespace {

constexpr int mostWallpapers = 10; // the built-in ones among them

// A built-in picture comes from the program's resources: the name "dawn" gives
// qrc:/images/dawn.svg. Others are resolved by imageAddress.
QUrl pictureOf(const WallpaperModel &wallpaper) {
    return wallpaper.isDefault ? QUrl("qrc:/images/" + wallpaper.imageName + ".svg")
                               : imageAddress(wallpaper.imageName);
}

} // namespace

PersonalizeView::PersonalizeView(const QString &viewFrom, Needs needs)
    : model(needs.model), uploads(needs.wallpapers), grid(model, needs.services.hub), cropper(uploads),
      rapidTasks(needs.services), appDialog(needs.services, needs.adder), viewFrom(viewFrom), services(needs.services),
      defaultRapidTasks(needs.defaultRapidTasks), availableWidgets(makeWidgetCatalogue()) {
    connect(&model, &PersonalizeViewModel::changed, this, &PersonalizeView::showWallpapers);
    connect(&model, &PersonalizeViewModel::changed, this, &PersonalizeView::showOffers);
    connect(&rapidTasks, &RapidTaskShelf::changed, this, &PersonalizeView::showOffers);
    connect(&appDialog, &AppApplicationDialog::added, this, [this] { expandedSection = "application"; });
    connect(&appDialog, &AppApplicationDialog::closed, this, [this] { model.syncApplicationAvailabilityToPc(false); });
}

void PersonalizeView::load() {
    rapidTasks.fetchCategories();
    model.loadUserPersonalizeDBData();
}

void PersonalizeView::appear() {
    defaultRapidTasks.createDefaultTasks();
    services.settingsPush.changed("ApplicationData", 0);
    // The callback runs when the refresh calls it and uses only the model, which must still exist
    // then.
    services.applications.refresh([&model = model] { model.syncApplicationAvailabilityToPc(false); });
    if (viewFrom == "PersonalizeFromRapid")
        expandedSection = "rapidTasks";
}

// Leaving in the middle of a drag must not leave its session or highlight behind.
void PersonalizeView::disappear() { grid.endDrag(); }

void PersonalizeView::toggleSection(const QString &section) {
    // One section is open at a time: choosing another replaces it, choosing the open one leaves
    // none.
    expandedSection = expandedSection == section ? QString() : section;
}

void PersonalizeView::showWallpapers() {
    background = pictureOf(model.backgroundImage()).toString();
    wallpapers.set(model.availableWallpaper(), [this](const WallpaperModel &wallpaper) {
        return QVariantMap{{"imageName", wallpaper.imageName},
                           {"label", wallpaper.imageLable},
                           {"picture", pictureOf(wallpaper)},
                           {"isDefault", wallpaper.isDefault},
                           {"isBackground", wallpaper.imageName == model.backgroundImage().imageName}};
    });
}

void PersonalizeView::selectWallpaper(const QString &imageName) {
    const auto &all = model.availableWallpaper();
    if (const auto wallpaper = std::ranges::find(all, imageName, &WallpaperModel::imageName); wallpaper != all.end())
        uploads.choose(*wallpaper);
}

void PersonalizeView::addWallpapersFromPC() {
    if (model.availableWallpaper().size() >= mostWallpapers)
        sayThatThereAreEnough();
    else
        Q_EMIT picturesWanted();
}

void PersonalizeView::cropPictures(const QList<QUrl> &files) {
    QStringList paths;
    for (const QUrl &file : files)
        paths += file.toLocalFile();
    // Checked again although addWallpapersFromPC has done so, because several files can be chosen
    // at once. With 8 wallpapers and 5 files the room is 2: the first two are cropped and the
    // notice appears. The maximum keeps the size from going negative if there are already more
    // than ten.
    if (const qsizetype room = mostWallpapers - model.availableWallpaper().size(); paths.size() > room) {
        paths.resize(std::max<qsizetype>(0, room));
        sayThatThereAreEnough();
    }
    cropper.crop(paths);
}

void PersonalizeView::sayThatThereAreEnough() { model.toast.show("Max 10 wallpapers. Replace one to add new.", 2s); }

void PersonalizeView::showOffers() {
    // Emptied first, so that ids that are no longer shown can't be added or dragged; the offer
    // function below fills it again as the three lists are built.
    offers.clear();
    const auto offer = [this](const WidgetModel &widget) {
        offers.insert(widget.id.toString(), widget);
        return widgetEntry(widget, {{"isOffered", isOffered(widget)}});
    };
    applications.set(model.availableAppWidgets(), offer);
    QList<WidgetModel> builtIn = availableWidgets;
    // The drawer is offered only once it has an application to hold.
    if (model.drawerDroppedWidgets().isEmpty())
        builtIn.removeIf(isDrawer);
    catalogue.set(builtIn, offer);
    rapidWidgets.set(rapidTasks.pairs(), [&](const RapidTaskShelf::Pair &pair) {
        return QVariantMap{{"square", offer(pair.square)}, {"wide", offer(pair.wide)}};
    });
}

bool PersonalizeView::isOffered(const WidgetModel &widget) const {
    // A widget already on the grid isn't offered again, and an application must also be installed
    // on this computer.
    return !findWidget(model.gridWidgets(), widget) &&
           (!isApplication(widget) || model.isAppInstalledOnMac(widget.widgetId));
}

void PersonalizeView::addWidgetByClick(const QString &id) {
    if (!offers.contains(id))
        return;
    // A copy, not a reference: adding the widget may signal a change, and showOffers then empties
    // the map it came from.
    const WidgetModel widget = offers.value(id);
    // For an application there are two reasons for a refusal. If it is installed, it must be on
    // the grid already; the notice tells which it is. Other widgets are refused without a word.
    if (!isOffered(widget)) {
        if (isApplication(widget))
            model.toast.show(widget.name +
                             (model.isAppInstalledOnMac(widget.widgetId) ? " already exists." : " is not installed."));
    } else if (!model.addWidget(widget)) {
        model.showNoSpaceToast();
    } else if (isApplication(widget)) {
        model.syncApplicationAvailabilityToPc(true);
    }
}

void PersonalizeView::startWidgetDrag(const QString &id) {
    // An unknown id or a widget that is no longer offered starts no session.
    if (const auto widget = offers.constFind(id); widget != offers.cend() && isOffered(*widget))
        model.startDragSession(*widget);
}

void PersonalizeView::goToRapidTasks() { services.sideMenu.selectMenuItem("Rapid Tasks"); }
