import { isRecord, toFields } from "../../core/rules/cloudValues";
import type { BackPressDetail } from "./backNavigationController";
import { isBackLayerPublicRoute } from "./isBackLayerPublicRoute";

/** The steps back that closed overlays are about to take, by their marks. */
const leaving = new Map<string, ReturnType<typeof setTimeout>>();

/**
 * For what covers a buyers' page and has no address of its own, such as an enlarged photo: "back" closes it, and not the page.
 * In the signed-in application the open layers write the history. Gives the function to call once it is closed.
 */
export function addOverlayEntry(mark: string, signal: AbortSignal, leave: () => void): () => void {
  if (!isBackLayerPublicRoute()) return () => {};
  const isOwnEntry = (state: unknown) => isRecord(state) && state[mark] === true;
  // One that opens again in the same moment keeps its entry: the browser would take the step back from the new one.
  clearTimeout(leaving.get(mark));
  if (!leaving.delete(mark)) pushOverlayEntry(mark);
  window.addEventListener("popstate", ({ state }) => isOwnEntry(state) || leave(), { signal });
  return () => {
    if (!isOwnEntry(history.state)) return;
    // Closed in another way, it leaves no entry behind that the next press would have to go through.
    const stepBack = () => leaving.delete(mark) && history.back();
    leaving.set(mark, setTimeout(stepBack));
  };
}

const OVERLAY = "quorviOverlay";

const pushOverlayEntry = (mark: string) =>
  history.pushState({ ...history.state, [OVERLAY]: true, [mark]: true, [`${mark}At`]: Date.now() }, "");

/**
 * Phones let go of pages that nobody looks at, as while a buyer writes to the store. When the page comes back, what covered it is
 * gone, and "back" would seem to do nothing.
 */
export function leaveForgottenOverlay(): void {
  if (toFields(history.state)[OVERLAY] !== true) return;
  history.replaceState({ ...history.state, [OVERLAY]: false }, "");
  history.back();
}

/** The phone's own button, which is offered to the innermost screen first. */
export function takeBackPresses(taker: Partial<BackPressDetail>, signal: AbortSignal, leave: () => void): void {
  const take = (event: Event) => {
    Object.assign((event as CustomEvent<BackPressDetail>).detail, { handled: true, ...taker });
    event.stopImmediatePropagation();
    leave();
  };
  window.addEventListener("velmork:back", take, { capture: true, signal });
}
