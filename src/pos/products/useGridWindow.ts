/*
 * Turns the visible rows of a long list into a range of cards, and gives each card its place in
 * pixels. The row window supplies the area, row height and visible rows, and the layout supplies
 * columns, card width and margin.
 */
import type { RefObject } from "react";
import { useRowWindow } from "../../ui/longList/useRowWindow";
import { type CardWidths, GAP_PX, layOutColumns } from "./gridLayout";

/** Finds the visible cards of a long grid, and the place of each. */
export function useGridWindow(scroller: RefObject<HTMLElement | null>, count: number, widths: CardWidths) {
  const rows = useRowWindow(scroller, { listId: "sale", hasRows: count > 0, itemSelector: "li", gapPx: GAP_PX });
  const { area, rowHeight, firstRow, lastRow, followScroll, scrollToTop } = rows;
  const { columns, cardWidth, margin } = layOutColumns(area.width, widths, {
    isPhone: area.isPhone,
    isSingle: count === 1,
  });
  // `until` is exclusive and stops at the count: with 10 cards in 4 columns, rows 1 to 2 give 4
  // until 10, and the height is 3 rows.
  return {
    columns,
    from: firstRow * columns,
    until: Math.min(count, (lastRow + 1) * columns),
    totalHeight: Math.ceil(count / columns) * rowHeight,
    // Counts from the whole list, not from the visible part: in 4 columns, index 6 stands in row
    // 1, column 2, both counted from 0.
    placeCard: (index: number) => ({
      left: margin + (index % columns) * (cardWidth + GAP_PX),
      top: Math.floor(index / columns) * rowHeight,
      width: cardWidth,
    }),
    followScroll,
    scrollToTop,
  };
}
