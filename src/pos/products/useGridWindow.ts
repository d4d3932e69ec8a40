import { type RefObject, useLayoutEffect, useState } from "react";
import { type CardWidths, GAP_PX, layOutColumns } from "./gridLayout";

/** Rows beyond the edge that are drawn already, for the finger that scrolls. */
const ROWS_AHEAD = 2;
/** Until the first card was measured. */
const LIKELY_CARD_HEIGHT_PX = 200;

interface Area {
  width: number;
  height: number;
  isPhone: boolean;
}

/**
 * Which cards of a long grid are in sight, and where each one stands. All are equally high, so that it takes one card to
 * know the place of every other.
 */
export function useGridWindow(scroller: RefObject<HTMLElement | null>, count: number, widths: CardWidths) {
  const [area, setArea] = useState<Area>({ width: 0, height: 0, isPhone: false });
  const [cardHeight, setCardHeight] = useState(LIKELY_CARD_HEIGHT_PX);
  const [firstRow, setFirstRow] = useState(0);
  const rowHeight = cardHeight + GAP_PX;

  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const measure = () => {
      const { paddingLeft, paddingRight } = getComputedStyle(element);
      setArea({
        width: element.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight),
        height: element.clientHeight,
        isPhone: matchMedia("(max-width: 639px)").matches,
      });
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [scroller]);

  useLayoutEffect(() => {
    const card = scroller.current?.querySelector("li");
    if (card?.offsetHeight) setCardHeight(card.offsetHeight);
  });

  const { columns, cardWidth, margin } = layOutColumns(area.width, widths, {
    isPhone: area.isPhone,
    isSingle: count === 1,
  });
  const lastRow = area.width ? firstRow + Math.ceil(area.height / rowHeight) + ROWS_AHEAD : -1;

  return {
    columns,
    from: Math.max(0, firstRow - ROWS_AHEAD) * columns,
    until: Math.min(count, (lastRow + 1) * columns),
    totalHeight: Math.ceil(count / columns) * rowHeight,
    placeCard: (index: number) => ({
      left: margin + (index % columns) * (cardWidth + GAP_PX),
      top: Math.floor(index / columns) * rowHeight,
      width: cardWidth,
    }),
    followScroll: () => setFirstRow(Math.floor((scroller.current?.scrollTop ?? 0) / rowHeight)),
  };
}
