import "./longPressCue.css";

/**
 * The card that appears just when a press fires. Arm it when the press starts: the style sheet shows it 0.5 s later.
 *
 *   idle ── press starts ──> arming ── press fires ──> confirmed
 *     └───────── cancelled or closed ─────────┘
 */
const CUE_CLASS = "quorvi-long-press-compositor-cue";
const ARMED_CLASS = `${CUE_CLASS}--armed`;

/** Give them to the element when you make it, with its name and its content. */
export const LONG_PRESS_CUE_PROPS = {
  className: CUE_CLASS,
  role: "dialog",
  "aria-live": "polite",
  "aria-hidden": true,
  inert: true,
  "data-quorvi-long-press-cue-state": "idle",
  "data-quorvi-long-press-visual-role": "cue-visible",
} as const;

export function armLongPressCue(cue: HTMLElement): void {
  setState(cue, "arming");
  if (cue.classList.contains(ARMED_CLASS)) {
    cue.classList.remove(ARMED_CLASS);
    // The delay begins again only if the browser lays out the page between the two changes.
    cue.getBoundingClientRect();
  }
  cue.classList.add(ARMED_CLASS);
}

export function confirmLongPressCue(cue: HTMLElement): void {
  setState(cue, "confirmed");
  cue.classList.add(ARMED_CLASS);
}

export function resetLongPressCue(cue: HTMLElement): void {
  cue.classList.remove(ARMED_CLASS);
  setState(cue, "idle");
}

/** A hidden card's buttons can't be reached, not even by keyboard. */
function setState(cue: HTMLElement, state: "idle" | "arming" | "confirmed"): void {
  const isIdle = state === "idle";
  cue.inert = isIdle;
  cue.setAttribute("aria-hidden", String(isIdle));
  cue.setAttribute("data-quorvi-long-press-cue-state", state);
}
