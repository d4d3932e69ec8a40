/*
 * Follows the target of a fired press frame by frame and closes the trace with what became of it.
 * The loop ends when the target was visible on two frames in a row, or when the time limit has
 * passed. The confirmation and the lifted finger can come in either order, and whichever is second
 * starts the last check, two frames later. The findings go into the trace's shared `facts`, which
 * also tell `noteRelease` whether the confirmation has happened.
 */
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import type { LongPressPhase, LongPressTrace } from "./longPressEngine";
import { describeVisual, findVisualTarget, isVisible, readVisualRole, type VisualTarget } from "./visualTarget";

/**
 * Watches whether what a long press should open is really seen, and stays:
 *
 *   fired ──> present ──> visible on two frames in a row: confirmed ──> released ──> still there two frames later?
 *
 * A menu that the lifted finger closes again is the complaint behind this.
 */
const VISUAL_LIMIT_MS = 5_000;
/**
 * Counted from the confirmation, not from the firing.
 */
const RELEASE_LIMIT_MS = 2_500;

export interface OutcomeWatch {
  /** The finger has left the screen, as this event told. */
  noteRelease(eventType: string): void;
}

export function watchLongPressOutcome(
  trace: LongPressTrace,
  getTarget: () => VisualTarget,
  onVisualOpen: () => void,
): OutcomeWatch {
  const { facts } = trace;
  const firedAt = performance.now();
  let visibleFrames = 0;
  let wasLost = false;
  let releaseEvent = "";
  requestAnimationFrame(look);

  function look(): void {
    // The trace can be completed from elsewhere, for example by `dispose`, and the loop must then
    // stop.
    if (trace.isComplete) return;
    const now = performance.now();
    const target = findVisualTarget(getTarget);
    if (target && !facts.visualTargetFound) {
      Object.assign(facts, { visualTargetFound: true, domPresentAt: now });
      trace.record("dom-present", { visualTargetFound: true, visualTargetRole: readVisualRole(target) });
    }
    if (target && isVisible(target)) {
      // Stays true after a loss, so the first sighting is recorded once and its time is kept.
      if (!facts.visible) noteVisible(target, now);
      visibleFrames++;
    } else {
      // Shown, hidden, shown, shown counts 1, 0, 1, 2: the loss is recorded at the second frame
      // and the confirmation comes at the fourth. The count must be read before it is reset below.
      if (visibleFrames && !wasLost) trace.record("visual-lost");
      wasLost ||= visibleFrames > 0;
      visibleFrames = 0;
    }
    // Tested before the time limit, so a second visible frame still confirms when it comes late.
    if (target && visibleFrames === 2) confirm(target, now);
    else if (now - firedAt < VISUAL_LIMIT_MS) requestAnimationFrame(look);
    else {
      trace.record("visual-timeout", { visualTargetFound: facts.visualTargetFound, visible: facts.visible });
      trace.complete("visual-timeout");
    }
  }

  function noteVisible(target: Element, now: number): void {
    Object.assign(facts, { visible: true, domVisibleAt: now });
    const visual = describeVisual(target);
    trace.record(choosePhase(visual.visualTargetRole), { ...visual, domVisibleDelayMs: now - firedAt });
    trace.record("visual-occlusion-check", visual);
  }

  function confirm(target: Element, now: number): void {
    Object.assign(facts, { remainedVisible: true, rafConfirmedAt: now });
    trace.record("raf-confirmed", { ...describeVisual(target), rafDelayMs: now - firedAt });
    onVisualOpen();
    if (releaseEvent) void checkAfterRelease();
    else setTimeout(giveUpOnRelease, RELEASE_LIMIT_MS);
  }

  function giveUpOnRelease(): void {
    // After a release, `checkAfterRelease` decides the outcome instead.
    if (!releaseEvent) trace.complete("visible-without-release-event");
  }

  async function checkAfterRelease(): Promise<void> {
    // Gives a menu that closes on the lifted finger the time to disappear.
    await waitTwoFrames();
    if (trace.isComplete) return;
    const target = findVisualTarget(getTarget);
    const visible = target !== undefined && isVisible(target);
    // Replaces the earlier findings, so the summary tells the state after the release.
    Object.assign(facts, { visible, remainedVisible: visible });
    trace.record(visible ? "post-release-visible" : "post-release-hidden", { event: releaseEvent });
    trace.complete(visible ? "visible-after-release" : "closed-after-release");
  }

  return {
    noteRelease(eventType) {
      releaseEvent = eventType;
      // Before the confirmation the release is only remembered, and `confirm` starts the check.
      if (facts.rafConfirmedAt !== undefined) void checkAfterRelease();
    },
  };
}

function choosePhase(role = ""): LongPressPhase {
  // Tested first, so a role that names both counts as a modal; without a role the phase is
  // "dom-visible".
  if (role.includes("modal")) return "modal-visible";
  return role.includes("cue") ? "cue-visible" : "dom-visible";
}
