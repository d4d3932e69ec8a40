import { type RefObject, useLayoutEffect, useRef, useState } from "react";

/** Rows beyond the edge that are drawn already, for the finger that scrolls. */
const ROWS_AHEAD = 2;
/** The assumed height until the first row is measured. */
const LIKELY_ROW_HEIGHT_PX = 200;
const UNKNOWN = { area: { width: 0, height: 0, isPhone: false }, itemHeight: LIKELY_ROW_HEIGHT_PX };

/**
 * What each list measured last. Most often it still holds when the list is opened again: its rows are then there at the
 * first drawing, instead of after the second and third.
 */
const lastMeasures = new Map<string, { area: Area; itemHeight: number }>();

interface Area {
  /** The width without padding. */
  width: number;
  height: number;
  isPhone: boolean;
}

interface RowWindowOptions {
  /** A name under which the list's measures are remembered, for one that is opened again and again. */
  listId?: string;
  hasRows: boolean;
  /** Leads to the things that stand in the rows. */
  itemSelector: string;
  /** The gap between two rows. */
  gapPx: number;
}

/**
 * Finds the visible rows of a long list. All have the same height, so one tells the place of every other. `until` may
 * lie beyond the list's end.
 */
export function useRowWindow(
  scroller: RefObject<HTMLElement | null>,
  { listId = "", hasRows, itemSelector, gapPx }: RowWindowOptions,
) {
  const [area, setArea] = useState(() => (lastMeasures.get(listId) ?? UNKNOWN).area);
  const [itemHeight, setItemHeight] = useState(() => (lastMeasures.get(listId) ?? UNKNOWN).itemHeight);
  const [topRow, setTopRow] = useState(0);
  const scrollTop = useRef(0);
  const rowHeight = itemHeight + gapPx;

  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const measure = () => {
      const { paddingLeft, paddingRight } = getComputedStyle(element);
      const width = element.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
      const height = element.clientHeight;
      const isPhone = matchMedia("(max-width: 639px)").matches;
      setArea((before) =>
        before.width === width && before.height === height && before.isPhone === isPhone
          ? before
          : { width, height, isPhone },
      );
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [scroller]);

  const isDrawn = hasRows && area.width > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: rows change their height with the area's width
  useLayoutEffect(() => {
    const item = isDrawn && scroller.current?.querySelector<HTMLElement>(itemSelector);
    if (item) setItemHeight(item.offsetHeight);
  }, [scroller, itemSelector, isDrawn, area]);
  useLayoutEffect(() => {
    if (listId) lastMeasures.set(listId, { area, itemHeight });
  }, [listId, area, itemHeight]);

  return {
    area,
    rowHeight,
    firstRow: Math.max(0, topRow - ROWS_AHEAD),
    lastRow: isDrawn ? topRow + Math.ceil(area.height / rowHeight) + ROWS_AHEAD : -1,
    followScroll() {
      scrollTop.current = scroller.current?.scrollTop ?? 0;
      setTopRow(Math.floor(scrollTop.current / rowHeight));
    },
    /** Asks nothing of the page where it is at the top already: the answer would cost a layout at each letter. */
    scrollToTop() {
      if (!scrollTop.current) return;
      scroller.current?.scrollTo(0, 0);
      setTopRow(0);
    },
  };
}

/**
 * The rows to draw, in their order: the visible ones, and the one with the focus. That would be lost if its row went,
 * or changed its place in the page.
 */
export function listDrawnPlaces({ from, until, focused }: { from: number; until: number; focused: number }): number[] {
  const places = Array.from({ length: Math.max(0, until - from) }, (_, index) => from + index);
  if (focused >= until) places.push(focused);
  else if (focused >= 0 && focused < from) places.unshift(focused);
  return places;
}
