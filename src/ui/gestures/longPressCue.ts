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
    // Only a layout between the two changes makes the delay begin again.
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

/** Nobody reaches the buttons of a card that isn't shown, also not by keyboard. */
function setState(cue: HTMLElement, state: "idle" | "arming" | "confirmed"): void {
  const isIdle = state === "idle";
  cue.inert = isIdle;
  cue.setAttribute("aria-hidden", String(isIdle));
  cue.setAttribute("data-quorvi-long-press-cue-state", state);
}
