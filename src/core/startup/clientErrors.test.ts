/*
 * Pins down what becomes of a failure, from whatever was thrown to the recorded event. The first
 * tests call `reportClientError` directly, for its description, its hiding of disk paths and its
 * memory of repeats. The rest install the capture around a muted console and compare the recorded
 * events before and after an act. That memory and the list of events last from test to test, so
 * messages differ where a repeat would be swallowed.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { getDiagnosticEvents, quorviLogger } from "../diagnostics/quorviLogger";
import { installClientErrorCapture, reportClientError } from "./clientErrors";

/**
 * Reading its message throws, so the report has to fall back on the text of the object itself.
 */
const unreadable = {
  get message(): string {
    throw new Error("unreadable");
  },
};

// A code goes before a status: "busy" wins over 503, while 403 stands alone and stays a number.
// Without a message the object's own text is used, and a value with neither name nor constructor
// is called "Error".
test.each([
  { thrown: new TypeError("no stock"), message: "no stock", errorName: "TypeError", errorCode: "" },
  { thrown: { message: "denied", status: 403 }, message: "denied", errorName: "Object", errorCode: 403 },
  { thrown: { code: "busy", status: 503 }, message: "[object Object]", errorName: "Object", errorCode: "busy" },
  { thrown: "offline", message: "offline", errorName: "String", errorCode: "" },
  { thrown: undefined, message: "Unknown error", errorName: "Error", errorCode: "" },
  { thrown: unreadable, message: "[object Object]", errorName: "Object", errorCode: "" },
  { thrown: Object.create(null), message: "", errorName: "Error", errorCode: "" },
])("what is thrown can be anything: $errorName, $message", ({ thrown, message, ...described }) => {
  const event = reportClientError(thrown, { source: "table" });
  expect(event).toMatchObject({ level: "error", message, context: { ...described, source: "table" } });
});

// A path is cut up to the closing bracket or the end of its line, so the shape of the stack
// remains. Web addresses stay whole.
test("a reported stack tells nothing about the disk that it comes from", () => {
  const error = new Error("x");
  error.stack =
    "Error: x\n at sell (C:\\Users\\ana\\sale.ts:1)\n at file:///home/ana/main.ts:2\n at https://quorvi.co/a.js";
  expect(reportClientError(error)).toMatchObject({
    context: { errorStack: "Error: x\n at sell ([local-path])\n at [local-path]\n at https://quorvi.co/a.js" },
  });
});

// The source is part of what makes two failures the same, so "stock" is accepted at once. A
// refused repeat doesn't renew the wait: the one at 9,999 ms is dropped, and 1 ms later the full
// 10,000 since the accepted report have passed.
test("the same failure from the same place counts once in ten seconds", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const report = (source: string) => reportClientError(new Error("repeated"), { source }) !== null;
  expect([report("sale"), report("sale"), report("stock")]).toEqual([true, false, true]);
  vi.advanceTimersByTime(9_999);
  expect(report("sale")).toBe(false);
  vi.advanceTimersByTime(1);
  expect(report("sale")).toBe(true);
});

describe("while failures are captured", () => {
  const shown = vi.fn();
  let release = () => {};
  beforeEach(() => {
    shown.mockClear();
    // The spies have to be there before the capture is installed, since it keeps the functions it
    // finds and shows its lines through them.
    vi.spyOn(console, "error").mockImplementation(shown);
    vi.spyOn(console, "warn").mockImplementation(shown);
    release = installClientErrorCapture();
  });
  afterEach(() => {
    // Releasing comes first: it puts the spies back on the console, and restoring then removes
    // them. The other way round, the spies would be left in place.
    release();
    vi.restoreAllMocks();
  });

  // Events are told apart by identity, so those of earlier tests don't count, even with the same
  // message.
  const newEvents = (act: () => void) => {
    const known = new Set(getDiagnosticEvents());
    act();
    return getDiagnosticEvents().filter((event) => !known.has(event));
  };

  // The fifth value is dropped before anything is shown. The address inside a text and the value
  // under `phone` are both replaced, while plain numbers pass.
  test("the console shows four values at most, and nothing about people", () => {
    const events = newEvents(() => console.warn("Correo a ana@tienda.co", { phone: "300" }, 3, 4, 5));
    expect(shown.mock.calls).toEqual([["Correo a [redacted-email]", { phone: "[redacted]" }, 3, 4]]);
    expect(events).toMatchObject([{ level: "warn", context: { source: "console.warn", module: "console" } }]);
  });

  // An Error wins wherever it stands, even after a value that has a code.
  test("of several values the error is the one that is recorded", () => {
    const events = newEvents(() => console.error("While selling", { code: "busy" }, new Error("no line")));
    expect(events).toMatchObject([{ message: "no line" }]);
  });

  // The capture passes over lines that start with "[Quorvi]", so a warning gives one event. A
  // critical one gives two, the second with the console as its source.
  test("what the logger shows isn't recorded again, except critical events, as errors", () => {
    expect(newEvents(() => quorviLogger.warn("slow"))).toMatchObject([{ level: "warn", message: "slow" }]);
    expect(newEvents(() => quorviLogger.critical("broken"))).toMatchObject([
      { level: "critical", message: "broken" },
      { level: "error", context: { source: "console.error" } },
    ]);
  });

  // Reading `total` logs the same object again, and that inner call is dropped. The line "next"
  // shows that the guard is lowered afterwards.
  test("a value that logs when it is read ends there", () => {
    const chatty = {
      get total() {
        console.error(chatty);
        return 1;
      },
    };
    console.error(chatty);
    console.error("next");
    expect(shown.mock.calls).toEqual([[{ total: 1 }], ["next"]]);
  });

  // An event without an error falls back on its message, and a rejection without a reason on a
  // fixed text. The file and line sit in a context within the context, as the event carries the
  // whole report and the report carries its options.
  test.each([
    {
      source: "window.error",
      event: Object.assign(new Event("error"), { error: new Error("uncaught"), filename: "a.js", lineno: 3 }),
      recorded: { message: "uncaught", context: { context: { filename: "a.js", line: 3 } } },
    },
    {
      source: "window.error",
      event: Object.assign(new Event("error"), { error: null, message: "Script error." }),
      recorded: { message: "Script error." },
    },
    {
      source: "window.unhandledrejection",
      event: Object.assign(new Event("unhandledrejection"), { reason: undefined }),
      recorded: { message: "Unhandled promise rejection" },
    },
  ])("$source is recorded once, however often the capture is installed: $recorded.message", (failure) => {
    // The capture is already installed before each test, so this call must add no second pair of
    // listeners. Two events here would fail the match, which compares lengths too.
    installClientErrorCapture();
    const { source, event, recorded } = failure;
    const events = newEvents(() => window.dispatchEvent(event));
    expect(events).toMatchObject([recorded]);
    expect(events).toMatchObject([{ level: "error", context: { source } }]);
  });

  test("releasing it leaves the page as it was", () => {
    // The release after each test runs once more on top of this one, which only puts the same
    // functions back.
    release();
    const events = newEvents(() => {
      console.error("ana@tienda.co");
      window.dispatchEvent(new Event("unhandledrejection"));
    });
    expect(events).toEqual([]);
    // The address arrives unredacted, which proves that the console's own function is back in
    // place.
    expect(shown).toHaveBeenCalledWith("ana@tienda.co");
  });
});
