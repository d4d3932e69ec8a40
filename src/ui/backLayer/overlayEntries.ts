import { toFields } from "../../core/rules/cloudValues";
import { pushHistoryEntry, readScrollPlace, stepBackInHistory, takeHistoryStep } from "./historySteps";
import { isBackLayerPublicRoute } from "./isBackLayerPublicRoute";

/**
 * What covers a buyers' page and has no address of its own, such as a menu or an enlarged photo, has an entry in the history:
 *
 *   page ── window ── list over the window        "back" closes what lies on top, and not the page
 *
 * Each entry says how many of them are open. One that was closed in another way is stepped back from; where a later page lies over
 * it, that is done as soon as the buyer comes back to it.
 */
interface Overlay {
  mark: string;
  leave: () => void;
}

/** The lowest first. */
const open: Overlay[] = [];
let isSteppingBack = false;

const COUNT = "quorviOverlay";

/** How many entries lie between this one and that of its page. */
export const countOverlayEntries = (state: unknown): number => Number(toFields(state)[COUNT]) || 0;

/**
 * Adds an entry for something that opens, and returns the function to call once it is closed. In the signed-in
 * application the open layers write the history instead.
 */
export function addOverlayEntry(mark: string, leave: () => void): () => void {
  if (!isBackLayerPublicRoute()) return () => {};
  const overlay = { mark, leave };
  open.push(overlay);
  window.addEventListener("popstate", followHistory);
  planMatch();
  return () => {
    open.splice(open.indexOf(overlay), 1);
    planMatch();
  };
}

/**
 * The history changes before the browser draws what opened or closed: whoever sees that may press "back" at once. Something that
 * opens while another closes takes over its entry.
 */
const planMatch = () => queueMicrotask(() => takeHistoryStep(matchEntries));

/**
 * Phones let go of pages that nobody looks at, as while a buyer writes to the store. When the page comes back, what covered it is
 * gone, and "back" would seem to do nothing.
 */
export function keepOverlayEntries(): void {
  window.addEventListener("popstate", followHistory);
  setTimeout(() => takeHistoryStep(matchEntries));
}

function followHistory({ state }: PopStateEvent): void {
  const left = open.slice(countOverlayEntries(state)).reverse();
  if (isSteppingBack || left.length > 0) keepPlace();
  isSteppingBack = false;
  for (const { leave } of left) leave();
  // If it refuses to close, it gets its entry back.
  keepOverlayEntries();
}

/** The browser is about to move the page to where it was when this opened. */
function keepPlace(): void {
  const { scrollX: left, scrollY: top } = readScrollPlace();
  requestAnimationFrame(() => window.scrollTo({ left, top, behavior: "instant" }));
}

function matchEntries(): void {
  const count = countOverlayEntries(history.state);
  isSteppingBack = count > open.length;
  if (isSteppingBack) stepBackInHistory(count - open.length);
  for (const [place, { mark }] of open.entries()) {
    if (place < count) continue;
    pushHistoryEntry({ ...history.state, [COUNT]: place + 1, [mark]: true, [`${mark}At`]: Date.now() });
  }
}
