import { isRecord } from "../../core/rules/cloudValues";
import type { BackPressDetail } from "./backNavigationController";
import { isBackLayerPublicRoute } from "./isBackLayerPublicRoute";

/**
 * For what covers a buyers' page and has no address of its own, such as an enlarged photo: "back" closes it, and not the page.
 * In the signed-in application the open layers write the history. Gives the function to call once it is closed.
 */
export function addOverlayEntry(mark: string, signal: AbortSignal, leave: () => void): () => void {
  if (!isBackLayerPublicRoute()) return () => {};
  const isOwnEntry = (state: unknown) => isRecord(state) && state[mark] === true;
  history.pushState({ ...history.state, [mark]: true, [`${mark}At`]: Date.now() }, "");
  window.addEventListener("popstate", ({ state }) => isOwnEntry(state) || leave(), { signal });
  // Closed in another way, it leaves no entry behind that the next press would have to go through.
  return () => isOwnEntry(history.state) && history.back();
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
