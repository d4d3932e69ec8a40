import type { LongPressTrace } from "./longPressEngine";

/** What a click handler is given, by the browser or by React. */
export type ClickEvent = Pick<Event, "target" | "preventDefault" | "stopPropagation">;

const GUARD_MS = 900;

/** Swallows the click that a browser sends after a press that has already done its work. */
export function createLongPressClickGuard() {
  let guarded: { element: HTMLElement; trace: LongPressTrace; listening: AbortController } | undefined;

  function arm(element: HTMLElement, trace: LongPressTrace): void {
    disarm();
    const listening = new AbortController();
    guarded = { element, trace, listening };
    window.addEventListener("click", consumeClick, { capture: true, signal: listening.signal });
    setTimeout(() => {
      if (guarded?.listening === listening) disarm();
    }, GUARD_MS);
  }

  function disarm(): void {
    guarded?.listening.abort();
    guarded = undefined;
  }

  /**
   * Returns true if the click came from the long press: then the caller does nothing. Clicks on other elements pass.
   */
  function consumeClick(event: ClickEvent): boolean {
    if (!guarded || !(event.target instanceof Node) || !guarded.element.contains(event.target)) return false;
    event.preventDefault();
    event.stopPropagation();
    guarded.trace.record("compat-click-consumed", { event: "click" });
    disarm();
    return true;
  }

  return {
    arm,
    disarm,
    consumeClick,
    isArmed: () => guarded !== undefined,
    /** The trace of the press whose click is awaited on this element. */
    findTrace: (element: HTMLElement) => (guarded?.element === element ? guarded.trace : undefined),
  };
}
