// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getDiagnosticReportText } from "../../core/diagnostics/diagnosticReport";
import type { GestureTraceFields } from "./gestureTraceEntry";
import { createLongPressController } from "./longPressController";
import type { LongPressContext, LongPressOptions } from "./longPressOptions";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  // The menu is looked up as "dialog", so one left behind could be found by the next case.
  document.body.replaceChildren();
  vi.useRealTimers();
});

/**
 * A PointerEvent is not primary unless told so, and `findRefusal` would then refuse the press. The
 * shared id ties the lift to the same finger.
 */
const FINGER = { bubbles: true, pointerId: 1, isPrimary: true };

/** A press that has just fired, and the function that lifts the finger. */
function pressLong(options: LongPressOptions<LongPressContext>): () => void {
  const element = document.body.appendChild(document.createElement("button"));
  createLongPressController(options).getLongPressProps({ id: "soap" }).ref(element);
  element.dispatchEvent(new PointerEvent("pointerdown", FINGER));
  // Equals the default delay, so the press fires here as long as `options` sets no other.
  vi.advanceTimersByTime(500);
  return () => element.dispatchEvent(new PointerEvent("pointerup", FINGER));
}

/** What the newest press has left in the report that a person copies. */
function readReport(): GestureTraceFields[] {
  const { gestureTraces }: { gestureTraces: GestureTraceFields[] } = JSON.parse(getDiagnosticReportText());
  // The report can still hold the presses of earlier cases, so only entries with the last entry's
  // id are kept.
  return gestureTraces.filter(({ traceId }) => traceId === gestureTraces.at(-1)?.traceId);
}

// Each word is one step: a frame with the menu shown or hidden, the finger lifted, or 2.5 s of
// waiting. The fourth story hides the menu twice but expects one loss, since only the first is
// recorded. In the last, two frames and two waits make 5032 ms, just past the 5 s limit.
test.each([
  { story: "shown shown released shown shown", outcome: "visible-after-release" },
  { story: "shown shown released hidden hidden", outcome: "closed-after-release" },
  { story: "shown released shown shown shown", outcome: "visible-after-release" },
  { story: "shown hidden shown hidden shown shown released shown shown", outcome: "visible-after-release", losses: 1 },
  { story: "shown shown held", outcome: "visible-without-release-event" },
  { story: "shown hidden held held", outcome: "visual-timeout", losses: 1 },
])("a menu that is $story: $outcome", async ({ story, outcome, losses = 0 }) => {
  const menu = document.body.appendChild(document.createElement("dialog"));
  // jsdom does no layout and would report an empty box, so the menu is given a size.
  menu.getBoundingClientRect = () => new DOMRect(0, 0, 200, 100);
  const release = pressLong({ getVisualTarget: () => "dialog" });
  for (const step of story.split(" ")) {
    if (step === "released") release();
    else if (step === "held") await vi.advanceTimersByTimeAsync(2_500);
    else {
      menu.style.display = step === "shown" ? "block" : "none";
      // One frame of the fake clock. The async form also lets promises settle, which the check
      // after the release needs.
      await vi.advanceTimersByTimeAsync(16);
    }
  }
  const entries = readReport();
  expect(entries.at(-1)).toMatchObject({ phase: "trace-summary", outcome });
  expect(entries.filter(({ phase }) => phase === "visual-lost")).toHaveLength(losses);
});

test("the report tells how long a press took, and keeps only short texts and known fields of the caller's", () => {
  // One field for each rule: an unknown name, a name the trace sets itself, a text that is too
  // long, and a text where a number belongs.
  const getDebugPayload = () => ({ customer: "Ana", phase: "sold", reason: "x".repeat(200), ageMs: "old" });
  // With no visual target there is nothing to watch, so the trace is complete without a lifted
  // finger.
  pressLong({ source: "copyable-text", getDebugPayload });
  const entries = readReport();
  expect(entries.at(-1)).toMatchObject({
    source: "copyable-text",
    outcome: "visual-target-unconfigured",
    armedToFiredMs: 500,
    timerDriftMs: 0,
  });
  // The caller's fields are looked for in this entry: the reason is cut from 200 to 64 characters.
  const armed = entries.find(({ phase }) => phase === "timer-armed");
  expect(armed?.reason).toHaveLength(64);
  expect(armed).not.toHaveProperty("ageMs");
  expect(JSON.stringify(entries)).not.toMatch(/Ana|sold/);
});
