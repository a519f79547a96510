/*
 * Checks the rules for placing widgets on a grid of four by four cells. Grids are written as
 * drawings: gridOf() reads one, drawingOf() writes one back and marks contradictions, so a test
 * compares short texts instead of cells. Fixed cases cover drops, clicks and the mapping from a
 * point to a cell. A random run then compares the grid with a simple count of the cells that each
 * widget should cover.
 */
#include "support/PrintTo.h"
#include "ViewModels/Personalize/WidgetDropDelegate.h"

#include <gtest/gtest.h>

#include <QPointF>

#include <random>

namespace {

using enum WidgetSize;

// All widgets share one type, so the name is what tells them apart.
WidgetModel widget(QChar letter, WidgetSize size) { return {.widgetType = "widget", .size = size, .name = letter}; }

// Grids are drawn as "AAb. AA.. .... ....": a letter for each widget, a dot for a free cell.
WidgetGrid gridOf(QString drawing) {
    // A letter must be drawn 1, 2, 4 or 8 times, as its count gives the widget's size. Its first
    // occurrence in reading order is the top left cell and becomes the anchor.
    drawing.remove(u' ');
    WidgetGrid grid;
    for (int cell = 0; cell < drawing.size(); ++cell) {
        const QChar letter = drawing[cell];
        const QHash<int, WidgetSize> sizes{{1, small_1x1}, {2, semiMedium_1x2}, {4, medium_2x2}, {8, large_2x4}};
        if (letter != u'.' && drawing.indexOf(letter) == cell)
            placeWidget(grid, widget(letter, sizes[drawing.count(letter)]), *cellOfNumber(cell + 1));
    }
    return grid;
}

// The drawing of a grid, with a "!" wherever widgets overlap or cells disagree with the widgets.
QString drawingOf(const WidgetGrid &grid) {
    QString drawing = ".... .... .... ....";
    // Each row takes five characters with its space, so the cell {1, 2} is at 5 * 2 + 1 = 11.
    const auto at = [&](GridPosition cell) -> QChar & { return drawing[5 * cell.y + cell.x]; };
    for (const auto &[placed, anchor] : placedWidgets(grid))
        for (const GridPosition cell : footprintCells(anchor, placed.size))
            at(cell) = at(cell) == u'.' ? placed.name[0] : u'!';
    // The two sides are equal just when they disagree: the grid has a value where no widget was
    // drawn, or none where one was.
    for (int number = 1; number <= 16; ++number)
        if (const auto cell = *cellOfNumber(number); grid[cell.y][cell.x].has_value() == (at(cell) == u'.'))
            at(cell) = u'!';
    return drawing;
}

} // namespace

TEST(WidgetGridTest, ADropSwapsPushesAsideOrIsRefused) {
    // `cell` is where the drop happens, and dropAnchor() moves it so that the widget fits: a 2x2
    // dropped at {3, 3} is anchored at {2, 2}. In the last case b is dropped on A, which is too
    // large for the single cell that b leaves, and no other cell is free.
    const struct {
        const char *before;
        char letter;
        WidgetSize size;
        GridPosition cell;
        const char *after;
    } cases[] = {
        {".... .... .... ....", 'n', medium_2x2, {3, 3}, ".... .... ..nn ..nn"},
        {"a... ..b. .... ....", 'a', small_1x1, {2, 1}, "b... ..a. .... ...."},
        {"a... .... .... ....", 'a', small_1x1, {0, 0}, "a... .... .... ...."},
        // Who is in the way takes the place that was left, or else the nearest: up, down, left, right.
        {"AAb. AA.. .... ....", 'A', medium_2x2, {1, 0}, "bAA. .AA. .... ...."},
        {".b.. AA.. AA.. ....", 'A', medium_2x2, {0, 0}, "AAb. AA.. .... ...."},
        {"ax.. ..WW .... ....", 'a', small_1x1, {2, 1}, ".xWW ..a. .... ...."},
        {".... .b.. .... ....", 'n', small_1x1, {1, 1}, ".b.. .n.. .... ...."},
        {"b... .... .... ....", 'n', small_1x1, {0, 0}, "n... b... .... ...."},
        {".c.. .b.. .d.. ....", 'n', small_1x1, {1, 1}, ".c.. bn.. .d.. ...."},
        {"bcde f.gh i.jk l.mo", 'n', small_1x1, {0, 0}, "ncde fbgh i.jk l.mo"},
        // Dropped beside the anchor of B, so this is no swap.
        {"AA.. AA.. BB.. BB..", 'A', medium_2x2, {1, 2}, "BB.. BB.. .AA. .AA."},
        // The one on the grid is cleared as large as it is.
        {"AA.. AA.. .... ....", 'A', semiMedium_1x2, {2, 3}, ".... .... .... ..AA"},
        {"AAbc AAde fghi jklm", 'n', small_1x1, {3, 3}, "refused"},
        {"AAbc AAde fghi jklm", 'b', small_1x1, {0, 0}, "refused"},
    };
    for (const auto &[before, letter, size, cell, after] : cases) {
        const auto grid = afterGridDrop(gridOf(before), widget(letter, size), dropAnchor(cell, size));
        EXPECT_EQ(grid ? drawingOf(*grid) : "refused", after) << before << " " << letter;
    }
}

TEST(WidgetGridTest, AClickTakesTheFirstPlaceThatFits) {
    // Places are tried row by row from the top left. The 2x4 needs a whole row's width, so the a
    // pushes it down to row 1.
    EXPECT_EQ(firstFitPosition(gridOf("a... .... .... ...."), medium_2x2), (GridPosition{1, 0}));
    EXPECT_EQ(firstFitPosition(gridOf("a... .... .... ...."), large_2x4), (GridPosition{0, 1}));
    // Four cells are free, but no four of them form a square.
    EXPECT_EQ(firstFitPosition(gridOf("...a LLLL LLLL bcd."), medium_2x2), std::nullopt);
}

TEST(WidgetGridTest, APlaceOfThePictureHasItsCell) {
    // The limit between the first two cells lies above 114.9 and not above 115. The outer edge at
    // 447.5 still belongs to the last cell.
    const std::pair<QPointF, std::optional<GridPosition>> cases[] = {
        {{0, 0}, {{0, 0}}},          {{114.9, 115}, {{0, 1}}},   {{447.5, 447.5}, {{3, 3}}},
        {{447.6, 10}, std::nullopt}, {{10, -0.1}, std::nullopt}, {{qQNaN(), 10}, std::nullopt}};
    for (const auto &[place, cell] : cases)
        EXPECT_EQ(WidgetDropDelegate::gridPosition(place), cell) << place.x() << "," << place.y();
}

TEST(WidgetGridTest, StaysWholeWhateverIsDoneToIt) {
    for (unsigned seed = 0; seed < 40; ++seed) {
        std::mt19937 random(seed);
        WidgetGrid grid;
        QMap<QChar, int> cellsOf; // of the widgets that should be there
        for (int step = 0; step < 150; ++step) {
            // Made anew each time, as after a reload: only its name tells that it is the one on the grid.
            const int kind = random() % 14;
            // Kinds 0 to 7 take the first entry of widgetSizes, 8 to 10 the second, 11 and 12 the
            // third, and 13 the fourth. A kind keeps its size throughout.
            const WidgetModel moved = widget(QChar('a' + kind), widgetSizes[kind < 8 ? 0 : 1 + (kind - 8) * 2 / 5]);
            const auto placed = findWidget(grid, moved);
            const int action = random() % 5, cells = rowsOf(moved.size) * columnsOf(moved.size);
            const GridPosition anchor = dropAnchor(*cellOfNumber(random() % 16 + 1), moved.size);

            if (action == 0 && placed) {
                removeWidget(grid, *placed);
                cellsOf.remove(moved.name[0]);
            } else if (const auto free = firstFitPosition(grid, moved.size); action == 1 && !placed && free) {
                placeWidget(grid, moved, *free);
                cellsOf[moved.name[0]] = cells;
            } else if (const auto dropped = afterGridDrop(grid, moved, anchor)) {
                grid = *dropped;
                cellsOf[moved.name[0]] = cells;
                ASSERT_EQ(findWidget(grid, moved)->anchor, anchor);
            }

            QMap<QChar, int> seen;
            // A "!" is counted like a letter and is never in cellsOf, so an overlap or a stray
            // cell fails the comparison too.
            for (const QChar letter : drawingOf(grid))
                if (letter != u' ' && letter != u'.')
                    ++seen[letter];
            ASSERT_TRUE(seen == cellsOf) << "seed " << seed << ", step " << step << ": " << qPrintable(drawingOf(grid));
        }
    }
}
