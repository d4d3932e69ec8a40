import { type RefObject, useLayoutEffect, useRef, useState } from "react";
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
  const scrollTop = useRef(0);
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

  const hasCards = count > 0 && area.width > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: cards change their height with the area's width
  useLayoutEffect(() => {
    const card = hasCards && scroller.current?.querySelector("li");
    if (card) setCardHeight(card.offsetHeight);
  }, [scroller, hasCards, area]);

  const { columns, cardWidth, margin } = layOutColumns(area.width, widths, {
    isPhone: area.isPhone,
    isSingle: count === 1,
  });
  const lastRow = hasCards ? firstRow + Math.ceil(area.height / rowHeight) + ROWS_AHEAD : -1;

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
    followScroll() {
      scrollTop.current = scroller.current?.scrollTop ?? 0;
      setFirstRow(Math.floor(scrollTop.current / rowHeight));
    },
    /** Asks nothing of the page where it is at the top already: the answer would cost a layout at each letter. */
    scrollToTop() {
      if (!scrollTop.current) return;
      scroller.current?.scrollTo(0, 0);
      setFirstRow(0);
    },
  };
}
