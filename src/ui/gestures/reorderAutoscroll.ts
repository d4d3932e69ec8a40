import type { PressPoint } from "./longPressInput";
import { selectReorderScroll } from "./reorderMarkup";
import type { ReorderSettings } from "./touchReorderOptions";

const AXES = {
  x: {
    start: "left",
    end: "right",
    offset: "scrollLeft",
    content: "scrollWidth",
    size: "clientWidth",
    css: "overflowX",
  },
  y: {
    start: "top",
    end: "bottom",
    offset: "scrollTop",
    content: "scrollHeight",
    size: "clientHeight",
    css: "overflowY",
  },
} as const;

type Axis = keyof typeof AXES;

/** A rounding of the browser's is no content to scroll to. */
const MIN_OVERFLOW_PX = 2;

interface Scroller {
  element: Element;
  /** The element that scrolls around it, and may hide its edges. */
  frame: Element | undefined;
}

/** What can scroll under the dragged item, along either axis. */
export type Scrollers = Partial<Record<Axis, Scroller>>;

/** Call it once for each drag: looking for the scrollers in every frame costs a cheap phone too much. */
export function findScrollers(item: Element | null, { listId, axis = "auto" }: ReorderSettings): Scrollers {
  const marker = selectReorderScroll(listId);
  const marked = item?.closest(marker) ?? document.querySelector(marker);
  const find = (along: Axis): Scroller | undefined => {
    const element = findScroller(marked, along);
    return element && { element, frame: findScroller(element.parentElement, along) };
  };
  return { x: axis === "y" ? undefined : find("x"), y: axis === "x" ? undefined : find("y") };
}

/** Scrolls by one frame's worth when the finger is near an edge, and tells how far it went. */
export function scrollNearEdge(scrollers: Scrollers, point: PressPoint, settings: ReorderSettings): PressPoint {
  const { autoscrollEdge, autoscrollMaxSpeed } = settings;
  const scrollAlong = (axis: Axis): number => {
    const scroller = scrollers[axis];
    if (!scroller) return 0;
    const speed = getAutoscrollSpeed(
      point[axis],
      readExtentInSight(scroller, axis),
      autoscrollEdge,
      autoscrollMaxSpeed,
    );
    return speed && scrollBy(scroller.element, axis, speed);
  };
  return { x: scrollAlong("x"), y: scrollAlong("y") };
}

interface ScrollExtent {
  /** The container's edges in the window. */
  start: number;
  end: number;
  scrolled: number;
  maxScrolled: number;
}

/** The speed in pixels per frame: slow where the edge zone begins, and fastest at the edge and beyond. */
export function getAutoscrollSpeed(
  position: number,
  { start, end, scrolled, maxScrolled }: ScrollExtent,
  edge: number,
  maxSpeed: number,
): number {
  const zone = Math.max(1, Math.min(edge, (end - start) / 2));
  const speedAt = (depth: number) => Math.max(1, maxSpeed * Math.min(1, depth / zone) ** 2);
  const startDepth = start + zone - position;
  const endDepth = position - (end - zone);
  if (startDepth > 0 && scrolled > 0) return -speedAt(startDepth);
  if (endDepth > 0 && scrolled < maxScrolled) return speedAt(endDepth);
  return 0;
}

/** The marked container itself may be as long as its items, and something around it scroll: a window, or the page. */
function findScroller(marked: Element | null, axis: Axis): Element | undefined {
  const { content, size, css } = AXES[axis];
  const overflows = (element: Element) => element[content] - element[size] > MIN_OVERFLOW_PX;
  for (let element = marked; element && element !== document.body; element = element.parentElement) {
    if (overflows(element) && /auto|scroll/.test(getComputedStyle(element)[css])) return element;
  }
  const page = document.scrollingElement;
  return page && overflows(page) ? page : undefined;
}

function readExtentInSight({ element, frame }: Scroller, axis: Axis): ScrollExtent {
  const extent = readExtent(element, axis);
  if (!frame) return extent;
  const { start, end } = readExtent(frame, axis);
  return { ...extent, start: Math.max(extent.start, start), end: Math.min(extent.end, end) };
}

function readExtent(scroller: Element, axis: Axis): ScrollExtent {
  const { start, end, offset, content, size } = AXES[axis];
  const isPage = scroller === document.scrollingElement;
  const box = scroller.getBoundingClientRect();
  return {
    start: isPage ? 0 : box[start],
    end: isPage ? scroller[size] : box[end],
    scrolled: scroller[offset],
    maxScrolled: scroller[content] - scroller[size],
  };
}

function scrollBy(scroller: Element, axis: Axis, distance: number): number {
  const { start, offset } = AXES[axis];
  const before = scroller[offset];
  scroller.scrollBy({ [start]: distance, behavior: "instant" });
  return scroller[offset] - before;
}
