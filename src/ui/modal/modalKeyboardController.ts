/*
 * Joins two inputs, focus events inside the panel and the keyboard states passed to
 * updateViewport, into two effects: calls of onCompactChange and scrolling of the focused field
 * into view. Focus handlers and updateViewport share the field, the latest state and a set of
 * named timers, so a later event replaces a wait that an earlier one began. The scrolling itself
 * is done by revealEditableInsideModal, one animation frame later. Listeners, timers and the CSS
 * variable last until stop is called.
 */
import type { KeyboardViewportState } from "./keyboardViewportState";
import {
  getModalEditableTarget,
  isMobileModalViewport,
  isModalKeyboardCompactActive,
  isModalKeyboardCompactConfirmed,
  revealEditableInsideModal,
} from "./modalKeyboardGeometry";

/**
 * Follows the focus inside one open modal on a phone, and turns its compact layout on while somebody types:
 *
 *   focus ──> pending, until the keyboard has settled ──> compact ──> focus leaves for 180 ms ──> off
 */
export interface ModalKeyboardController {
  /** Called for each new state of the keyboard. */
  updateViewport(state: KeyboardViewportState, closedLayoutHeight: number): void;
  stop(): void;
}

const CONFIRM_MS = 720;
const FOCUS_OUT_MS = 180;
const REVEAL_AFTER_FOCUS_MS = 420;
const REVEAL_AFTER_SETTLING_MS = 35;

export function createModalKeyboardController(
  panel: HTMLElement,
  initialState: KeyboardViewportState,
  onCompactChange: (isCompact: boolean) => void,
): ModalKeyboardController {
  let state = initialState;
  let layoutHeight = 0;
  let reserve = 0;
  let field: HTMLElement | null = null;
  // While this is set, a keyboard that is still moving already counts as open; otherwise only a
  // stable one does.
  let isPending = false;
  let lastReveal = "";
  let frame = 0;
  const timers: Partial<Record<"confirm" | "focusOut" | "reveal", ReturnType<typeof setTimeout>>> = {};
  const restart = (name: keyof typeof timers, delayMs: number, run: () => void) => {
    clearTimeout(timers[name]);
    timers[name] = setTimeout(run, delayMs);
  };

  const findFocusedField = () => {
    const focused = getModalEditableTarget(document.activeElement);
    return focused && panel.contains(focused) ? focused : null;
  };

  // The key holds the field's name and the rounded band, such as "email:0:420:320:true", so a
  // repeated state does not scroll again and undo what the person scrolled since. A forced call
  // skips the comparison but still records its key.
  const reveal = (isForced: boolean) => {
    const { visibleViewportTop, visibleViewportBottom, keyboardHeight, isStable } = state;
    const name = field?.getAttribute("name") || field?.id || field?.getAttribute("aria-label");
    const band = [visibleViewportTop, visibleViewportBottom, keyboardHeight].map(Math.round);
    const key = [name, ...band, isStable].join(":");
    if (!isForced && key === lastReveal) return;
    lastReveal = key;
    const [target, stateThen] = [field, state];
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      // The focus may have moved on before the frame runs, and the old field must not scroll the
      // panel then.
      if (target && target === field) revealEditableInsideModal(target, panel, stateThen, layoutHeight);
    });
  };

  const follow = (focused: HTMLElement | null) => {
    if (!focused) return;
    // Moving from one field to the next fires focusout and then focusin; stopping this timer keeps
    // the compact layout from going off in between.
    clearTimeout(timers.focusOut);
    clearTimeout(timers.confirm);
    const isPhone = isMobileModalViewport();
    isPending = isPhone;
    field = focused;
    // Fields without a name, id or label share the same key, so it is emptied for each newly
    // focused field.
    lastReveal = "";
    onCompactChange(isModalKeyboardCompactConfirmed(state));
    if (isPhone) restart("confirm", CONFIRM_MS, confirm);
    // With the keyboard open and stable the field can be revealed at once; otherwise the band is
    // still about to change.
    const isSettling = isPhone && (!state.isStable || !state.isKeyboardOpen);
    if (isSettling) restart("reveal", REVEAL_AFTER_FOCUS_MS, () => reveal(true));
    else reveal(true);
  };

  /** A phone with a keyboard of its own never shows one on the screen. */
  const confirm = () => {
    if (!findFocusedField()) return;
    if (isModalKeyboardCompactActive(state)) return reveal(true);
    isPending = false;
    onCompactChange(false);
  };

  const handleFocusOut = () => {
    restart("focusOut", FOCUS_OUT_MS, () => {
      if (findFocusedField()) return;
      field = null;
      isPending = false;
      clearTimeout(timers.confirm);
      clearTimeout(timers.reveal);
      onCompactChange(false);
    });
  };

  /**
   * Somebody who presses something else meanwhile has to find it in its place: a drag would otherwise begin beside its
   * handle.
   */
  const keepStill = ({ target }: Event) => {
    // A press within the field itself leaves the planned scrolling alone.
    if (!field || field.contains(target as Node)) return;
    clearTimeout(timers.reveal);
    cancelAnimationFrame(frame);
  };

  const handleFocusIn = ({ target }: FocusEvent) => follow(getModalEditableTarget(target));
  panel.addEventListener("focusin", handleFocusIn);
  panel.addEventListener("focusout", handleFocusOut);
  panel.addEventListener("pointerdown", keepStill);
  // A field can have taken the focus as the modal opened.
  follow(findFocusedField());

  return {
    updateViewport(nextState, closedLayoutHeight) {
      state = nextState;
      layoutHeight = closedLayoutHeight;
      // A negative reserve counts as 0, and the style is written only when the value differs from
      // the last one.
      const nextReserve = Math.max(0, state.keyboardLayoutReserve);
      if (nextReserve !== reserve) panel.style.setProperty("--quorvi-modal-keyboard-reserve", `${nextReserve}px`);
      reserve = nextReserve;
      // Without a focused field the layout is left as it is here, since the focusout timer decides
      // when it goes off.
      if (findFocusedField()) {
        const isActive = isModalKeyboardCompactActive(state);
        if (state.isStable && !isActive) isPending = false;
        onCompactChange(isModalKeyboardCompactConfirmed(state) || (isPending && isActive));
      }
      if (field && panel.contains(field) && state.isStable) {
        // This shares its timer with the wait after focus: a stable state 100 ms after focus
        // replaces the reveal due at 420 ms by one at 135 ms. Further stable states within 35 ms
        // push it back again.
        restart("reveal", REVEAL_AFTER_SETTLING_MS, () => reveal(false));
      }
    },
    stop() {
      panel.removeEventListener("focusin", handleFocusIn);
      panel.removeEventListener("focusout", handleFocusOut);
      panel.removeEventListener("pointerdown", keepStill);
      for (const timer of Object.values(timers)) clearTimeout(timer);
      cancelAnimationFrame(frame);
      panel.style.removeProperty("--quorvi-modal-keyboard-reserve");
      onCompactChange(false);
    },
  };
}
