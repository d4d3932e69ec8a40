// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { copyDiagnosticReport } from "./diagnosticReport";
import { appendGestureTrace, getGestureTraces } from "./gestureTrace";
import { getDiagnosticEvents } from "./quorviLogger";
import { getSlowOperations, measureSlowOperation, recordSlowOperation } from "./slowOperations";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The list of slow operations is compared whole, so no test that records one may run before this.
test("a slow step leaves a record, also when it fails; a quick one leaves none", async () => {
  vi.useFakeTimers();
  // The step moves the fake clock itself, which gives exact durations without waiting.
  const take = (durationMs: number, failure?: Error) => async () => {
    vi.advanceTimersByTime(durationMs);
    if (failure) throw failure;
    return "done";
  };
  // One millisecond under the usual limit leaves nothing, and 4,000 leaves nothing under a limit
  // of 5,000.
  expect(await measureSlowOperation("quick", take(1_199))).toBe("done");
  await measureSlowOperation("tolerated", take(4_000), { thresholdMs: 5_000 });
  await measureSlowOperation("default", take(1_200), { thresholdMs: 0 });
  // The failure must still reach the caller: measuring records it but doesn't swallow it.
  await expect(measureSlowOperation("failed", take(2_000, new Error("no")))).rejects.toThrow("no");
  expect(getSlowOperations().map(({ name, durationMs }) => [name, durationMs])).toEqual([
    ["default", 1_200],
    ["failed", 2_000],
  ]);
  expect(getDiagnosticEvents().at(-1)?.message).toBe("Operacion lenta: failed");
});

test("the copied report tells where it comes from, and nothing about people", async () => {
  const writeText = vi.fn().mockResolvedValue(undefined);
  vi.stubGlobal("navigator", { onLine: false, userAgent: "x".repeat(300), clipboard: { writeText } });
  recordSlowOperation("save-sale", 2_000, { step: "commit", phone: "3001234567" });
  // One more than the 180 traces that are kept, of which the report takes the last 80.
  appendGestureTrace(Array.from({ length: 181 }, (_, index) => ({ index })));
  history.replaceState(null, "", "/login?open=orders");
  const text = await copyDiagnosticReport({ source: "error-boundary", message: "Ana no puede vender" });

  expect(writeText).toHaveBeenCalledWith(text);
  const report = JSON.parse(text);
  expect(report).toMatchObject({ app: "Quorvi", buildId: "local", online: false, serviceWorker: { supported: false } });
  // The open tab comes from the address set above. The free text of the message is hidden, while
  // the short technical source stays readable.
  expect(report.context).toEqual({ activeTab: "orders", source: "error-boundary", message: "[redacted]" });
  expect(report.slowOperations.at(-1).context).toEqual({ step: "commit", phone: "[redacted]" });
  expect(report.userAgent).toHaveLength(240);
  expect(report.gestureTraces).toHaveLength(80);
  expect(getGestureTraces()).toHaveLength(180);
  expect(localStorage.getItem("quorvi-diagnostic-last-export-v1")).toBe(text);
});

test("nobody reads that a report was copied when the clipboard, or the old command without one, refused it", async () => {
  // jsdom has no execCommand, so it is put on the document directly.
  const command = vi.fn().mockReturnValue(true);
  document.execCommand = command;
  const writeText = vi.fn().mockRejectedValue(new Error("denied"));
  vi.stubGlobal("navigator", { clipboard: { writeText } });
  await expect(copyDiagnosticReport()).rejects.toThrow("denied");
  // A clipboard that exists but refuses ends the attempt, with no fall back to the old command.
  expect(document.execCommand).not.toHaveBeenCalled();

  vi.stubGlobal("navigator", {});
  expect(await copyDiagnosticReport()).toContain('"app": "Quorvi"');
  expect(command).toHaveBeenCalledWith("copy");
  command.mockReturnValue(false);
  await expect(copyDiagnosticReport()).rejects.toThrow("clipboard-refused");
  // The helper field must be gone after the refusal too, not just after a copy that worked.
  expect(document.querySelector("textarea")).toBeNull();
});
