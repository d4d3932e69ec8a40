import { toFields } from "../../core/rules/cloudValues";

/**
 * The page's entries in the browser's history, and its own steps between them. Each entry has a number, one more than the one
 * beneath it.
 *
 * A busy phone tells the page late of a press on "back". The browser doesn't know yet what the page has opened meanwhile, and goes
 * one entry too far:
 *
 *   0 catalog ── 1 product ── 2 photo        opened after the press, which led from 1 to 0
 *
 * The page then returns to 1 before anybody else hears of the press: the photo closes, and the product stays.
 */
const ENTRY = "quorviEntry";
/** A busy phone takes so long from a press on "back", or a step of the page, until the page hears of it. */
const STEP_LIMIT_MS = 5_000;

/** A step of the page itself that the browser hasn't taken yet. */
interface Step {
  target: number;
  waiting: (() => void)[];
  limit: ReturnType<typeof setTimeout>;
}

type ScrollPlace = Pick<Window, "scrollX" | "scrollY">;

let current: Step | undefined;
/** The entry that the page last heard of. Links within a page add entries without a number. */
let entry: number | undefined;
let newestAt = Number.NEGATIVE_INFINITY;
let placeBeforeReturn: ScrollPlace | undefined;

const readEntry = (state: unknown) => toFields(state)[ENTRY] as number | undefined;

/** Adds an entry. Call it before the browser draws what has opened: whoever sees that may press "back" at once. */
export function pushHistoryEntry(state: object, address?: string): void {
  if (readEntry(history.state) === undefined) replaceHistoryEntry(toFields(history.state));
  entry = Number(readEntry(history.state)) + 1;
  newestAt = performance.now();
  history.pushState({ ...state, [ENTRY]: entry }, "", address);
}

export function replaceHistoryEntry(state: object, address?: string): void {
  history.replaceState({ ...state, [ENTRY]: readEntry(history.state) ?? 0 }, "", address);
}

/**
 * Does at once what changes the history, or as soon as the browser is where it was sent. It takes a moment for each step, and would
 * take one that is asked for meanwhile from the wrong entry.
 */
export function takeHistoryStep(step: () => void): void {
  if (current) current.waiting.push(step);
  else step();
}

/** Goes back in the history. Call it only within a step. */
export const stepBackInHistory = (entries: number): void => moveInHistory(-entries);

/** How far the page was scrolled before a step in the history. With each entry, the browser scrolls it too. */
export const readScrollPlace = (): ScrollPlace =>
  placeBeforeReturn ?? { scrollX: window.scrollX, scrollY: window.scrollY };

function moveInHistory(entries: number): void {
  const target = Number(readEntry(history.state)) + entries;
  current = { target, waiting: [], limit: setTimeout(finish, STEP_LIMIT_MS) };
  // This listener comes after the permanent ones: waiting steps begin with what those make of the entry.
  window.addEventListener("popstate", finish);
  history.go(entries);
}

function finish(): void {
  clearTimeout(current?.limit);
  window.removeEventListener("popstate", finish);
  const steps = current?.waiting ?? [];
  current = undefined;
  placeBeforeReturn = undefined;
  for (const step of steps) takeHistoryStep(step);
}

// Added with the module, and so before all others: the window calls its listeners in this order.
globalThis.window?.addEventListener("popstate", followHistory);

function followHistory(event: PopStateEvent): void {
  const left = entry;
  entry = readEntry(event.state);
  if (left === undefined || entry === undefined) return;
  const moved = entry - left;
  if (current) {
    if (entry === current.target) return;
    event.stopImmediatePropagation();
    if (moved !== -1) return;
    // A press. It is undone, and repeated after the page's own step.
    history.go(1);
    current.waiting.push(() => history.back());
  } else if (moved < -1 && performance.now() - newestAt < STEP_LIMIT_MS) {
    event.stopImmediatePropagation();
    placeBeforeReturn = readScrollPlace();
    moveInHistory(-1 - moved);
  }
}
