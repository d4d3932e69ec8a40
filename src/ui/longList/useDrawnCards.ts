import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { countSameEnds } from "../../core/rules/sameEnds";
import { getWindowOf } from "../shownWindow";
import { type CardCells, getFirstPlace, getRow, holdCard } from "./cardCells";
import { RowPlaces } from "./rowPlaces";

/** How far beyond the visible part cards are drawn, for a finger that scrolls. */
const AHEAD_PX = 500;
/**
 * The delay before those are drawn. It is longer than the pause between two letters of a search, which would have to
 * wait for them.
 */
const AHEAD_AFTER_MS = 400;

/** Below the head of a page or dialog, a phone has room for two rows. */
const LIKELY_LAST_ROW = 1;

interface DrawnCards<Item> extends CardCells {
  items: readonly Item[];
  /** True if somebody has scrolled into the list, and reads there. */
  isEntered: boolean;
  firstRow: number;
  lastRow: number;
  /** The last one that isn't drawn ahead. */
  lastRowInSight: number;
  /** The height of the rows above that aren't drawn. */
  spaceAbove: number;
  /** The height of those below. */
  spaceBelow: number;
}

interface DrawnCardsOptions<Item> {
  items: readonly Item[];
  readKey: (item: Item) => string;
  /** The gap between two rows. */
  gapPx: number;
  countColumns: (width: number) => number;
  /** Something stands below the list, and has to stay where it is while somebody scrolls there. */
  hasMoreBelow?: boolean;
}

/**
 * Draws only the visible cards among thousands, however high each is. `list` holds these, one element for each, between
 * empty spaces that stand for the others.
 */
export function useDrawnCards<Item, List extends HTMLElement>(options: DrawnCardsOptions<Item>) {
  const { items, readKey, gapPx, countColumns, hasMoreBelow = false } = options;
  const list = useRef<List>(null);
  const scroller = useRef<Element>(null);
  /** The position of the drawn cards in the window. */
  const listTop = useRef(0);
  const listWidth = useRef(0);
  const aheadPx = useRef(0);
  const [places] = useState(() => new RowPlaces());
  const [drawn, setDrawn] = useState<DrawnCards<Item>>(() => {
    // On a phone the list is nearly as wide as the window, so this guess saves a second drawing.
    const cells = { columns: countColumns(globalThis.innerWidth), cardsAbove: 0 };
    const lastRow = Math.max(0, Math.min(LIKELY_LAST_ROW, getRow(cells, items.length - 1)));
    const rows = { firstRow: 0, lastRow, lastRowInSight: lastRow };
    return { ...cells, ...rows, items, isEntered: false, spaceAbove: 0, spaceBelow: 0 };
  });
  if (drawn.items !== items) setDrawn(addSpace(changeItems(drawn, items, readKey), places));

  const follow = useEffectEvent((isMeasuredAnew = false) => {
    if (!list.current) return;
    const { top: topOfDrawn, width } = list.current.getBoundingClientRect();
    listTop.current = topOfDrawn;
    listWidth.current = width;
    const top = topOfDrawn - drawn.spaceAbove;
    const upperEdge = Math.max(0, scroller.current?.getBoundingClientRect().top ?? 0);
    const columns = countColumns(width);
    const cells = { columns, cardsAbove: columns === drawn.columns ? drawn.cardsAbove : 0 };
    const [start, end] = [getRow(cells, 0), getRow(cells, items.length - 1)];
    const firstRow = places.findRow(-top - aheadPx.current, start, end);
    const { innerHeight } = getWindowOf(list.current);
    const lastRowInSight = places.findRow(innerHeight - top, start, end);
    const lastRow = places.findRow(innerHeight - top + aheadPx.current, start, end);
    const rows = { firstRow, lastRow, lastRowInSight };
    const next = addSpace({ ...drawn, ...cells, ...rows, isEntered: top < upperEdge }, places);
    if (isMeasuredAnew || !isEnough(drawn, next)) setDrawn(next);
  });
  const measure = useEffectEvent((isMeasuredAnew = false) => {
    measureRows(list.current, drawn, places, gapPx);
    follow(isMeasuredAnew);
  });

  const drawingAhead = useRef(0);
  const drawAheadLater = useEffectEvent(() => {
    aheadPx.current = 0;
    clearTimeout(drawingAhead.current);
    drawingAhead.current = window.setTimeout(() => {
      aheadPx.current = AHEAD_PX;
      // A single surplus row is removed too: far down in a list, each search would draw it anew.
      follow(true);
    }, AHEAD_AFTER_MS);
  });

  const lastDrawn = useRef<DrawnCards<Item>>(undefined);
  useLayoutEffect(() => {
    const isFirst = lastDrawn.current === undefined;
    const before = lastDrawn.current ?? drawn;
    const areSameCards = !isFirst && hasSameCards(before, drawn);
    lastDrawn.current = drawn;
    if (areSameCards && countColumns(listWidth.current) === drawn.columns) {
      if (before.items !== drawn.items) places.forget(getRow(drawn, countSameEnds(before.items, drawn.items)[0]));
      // A change above the list can have moved it. The observer only notices cards whose height changed.
      runAfterLayout(follow);
      return;
    }
    const hasOtherColumns = before.columns !== drawn.columns;
    if (before.items !== drawn.items && drawn.isEntered) {
      // Most browsers have done so by now.
      const moved = (list.current?.getBoundingClientRect().top ?? 0) - listTop.current;
      scroller.current?.scrollBy({ top: moved, behavior: "instant" });
    } else if (hasOtherColumns || before.cardsAbove !== drawn.cardsAbove) {
      places.forget();
    } else if (before.items !== drawn.items) {
      places.forget(getRow(drawn, countSameEnds(before.items, drawn.items)[0]));
    }
    if (before.items !== drawn.items && isOtherList(before, drawn.items)) drawAheadLater();
    // At first the undrawn rows have no height, and cards side by side are lower than the one that was drawn alone.
    const isHeightUnknown = hasOtherColumns || (isFirst && drawn.lastRow < getRow(drawn, items.length - 1));
    measure(hasMoreBelow && isHeightUnknown);
  });
  useEffect(() => {
    const listening = new AbortController();
    const followScroll = ({ target }: Event) => {
      // A document of another window isn't one of our own kind.
      const scrolled =
        "scrollingElement" in (target as Node) ? (target as Document).scrollingElement : (target as Element);
      if (scrolled?.contains(list.current)) scroller.current = scrolled;
      aheadPx.current = AHEAD_PX;
      follow();
    };
    const shown = getWindowOf(list.current);
    shown.addEventListener("scroll", followScroll, { capture: true, passive: true, signal: listening.signal });
    // A higher window has room for more of them, though the list is as wide as before.
    shown.addEventListener("resize", () => follow(), { signal: listening.signal });
    const observer = new ResizeObserver(() => measure());
    if (list.current) observer.observe(list.current);
    drawAheadLater();
    return () => {
      clearTimeout(drawingAhead.current);
      listening.abort();
      observer.disconnect();
    };
  }, []);

  const start = getFirstPlace(drawn, drawn.firstRow);
  return {
    list,
    drawn,
    start,
    cards: items.slice(start, getFirstPlace(drawn, drawn.lastRow + 1)),
    /** The distance from the list's upper edge, as far as the cards' heights are known. */
    getTop: (place: number) => places.getTop(getRow(drawn, place), getRow(drawn, 0)),
  };
}

/** Takes over a changed list. At the top nobody is reading, and the newest cards are shown. */
function changeItems<Item>(
  drawn: DrawnCards<Item>,
  items: readonly Item[],
  readKey: (item: Item) => string,
): DrawnCards<Item> {
  if (!drawn.isEntered) {
    const lastRow = isOtherList(drawn, items) ? drawn.lastRowInSight : drawn.lastRow;
    return { ...drawn, items, lastRow, cardsAbove: 0 };
  }
  const inSight = getFirstPlace(drawn, Math.floor((drawn.firstRow + drawn.lastRow) / 2));
  return { ...drawn, items, cardsAbove: holdCard(drawn, inSight, drawn.items, items, readKey) };
}

/**
 * Whether the list is that of another search or filter, and not just one card longer: then nothing that was drawn ahead
 * can stay.
 */
function isOtherList<Item>(drawn: DrawnCards<Item>, items: readonly Item[]): boolean {
  const [start, end] = [getFirstPlace(drawn, drawn.firstRow), getFirstPlace(drawn, drawn.lastRow + 1)];
  return !items.slice(start, end).includes(drawn.items[start] as Item);
}

function addSpace<Item>(drawn: DrawnCards<Item>, places: RowPlaces): DrawnCards<Item> {
  const [start, end] = [getRow(drawn, 0), getRow(drawn, drawn.items.length - 1)];
  const spaceBelow = places.getTop(end + 1, start) - places.getTop(drawn.lastRow + 1, start);
  return { ...drawn, spaceAbove: places.getTop(drawn.firstRow, start), spaceBelow: Math.max(0, spaceBelow) };
}

/**
 * Whether the drawn cards are enough. One surplus row can stay, and the height of the undrawn rows below is a guess
 * that the next drawing corrects.
 */
function isEnough<Item>(drawn: DrawnCards<Item>, needed: DrawnCards<Item>): boolean {
  const { spaceBelow, lastRow, lastRowInSight, ...rest } = drawn;
  const names = Object.keys(rest) as (keyof typeof rest)[];
  const rowsTooMany = lastRow - needed.lastRow;
  return (rowsTooMany === 0 || rowsTooMany === 1) && names.every((name) => drawn[name] === needed[name]);
}

/** Whether the page holds the same cards at the same places, whatever became of the others. */
function hasSameCards<Item>(before: DrawnCards<Item>, now: DrawnCards<Item>): boolean {
  if (before === now) return true;
  const { items, lastRow, lastRowInSight, spaceBelow, ...place } = now;
  const names = Object.keys(place) as (keyof typeof place)[];
  if (lastRow !== before.lastRow || names.some((name) => before[name] !== now[name])) return false;
  const [start, end] = [getFirstPlace(now, now.firstRow), getFirstPlace(now, lastRow + 1)];
  for (let at = start; at < end; at++) if (items[at] !== before.items[at]) return false;
  return true;
}

/** Waits for the browser's own layout: measuring earlier would cause another one. */
function runAfterLayout(run: () => void): void {
  requestAnimationFrame(() => setTimeout(run));
}

/** A row is as high as its highest card. */
function measureRows<Item>(list: HTMLElement | null, drawn: DrawnCards<Item>, places: RowPlaces, gapPx: number): void {
  const heights = new Map<number, number>();
  const start = getFirstPlace(drawn, drawn.firstRow);
  for (const [index, card] of [...(list?.children ?? [])].entries()) {
    const row = getRow(drawn, start + index);
    heights.set(row, Math.max(heights.get(row) ?? 0, card.getBoundingClientRect().height));
  }
  for (const [row, height] of heights) if (height > 0) places.measure(row, height + gapPx);
}
