import type { BackPressDetail } from "./backNavigationController";

/** The phone's own button, which is offered to the innermost screen first. */
export function takeBackPresses(taker: Partial<BackPressDetail>, signal: AbortSignal, leave: () => void): void {
  const take = (event: Event) => {
    Object.assign((event as CustomEvent<BackPressDetail>).detail, { handled: true, ...taker });
    event.stopImmediatePropagation();
    leave();
  };
  window.addEventListener("velmork:back", take, { capture: true, signal });
}
