/*
 * Checks what the logger stores, prints and announces, with real storage and spied console
 * methods. Each test imports the logger afresh through `openLogger`, because the module fills its
 * ring of events from storage when it is evaluated and keeps that ring for as long as it is
 * loaded. The events then pass through redaction on their way to the ring, both storages and the
 * console.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";

beforeEach(() => {
  // Without this, the next import would return the module already loaded, with the events of the
  // test before. Both storages are cleared because the ring is written to each.
  vi.resetModules();
  localStorage.clear();
  sessionStorage.clear();
});
afterEach(() => vi.restoreAllMocks());

const openLogger = () => import("./quorviLogger");

test("a warning is stored and shown without anything that names a person", async () => {
  const { quorviLogger } = await openLogger();
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  // The number has eight digits, and from seven on only the last four stay. `password` is hidden
  // for its key, `note` for its content. Counting the context as depth 0, `d` lies at depth 4 and
  // is still opened, while `e` at depth 5 is not.
  const event = quorviLogger.warn("Falló el pago 12345678 de ana@tienda.co", {
    password: "1234",
    note: "ana@tienda.co",
    lines: Array.from({ length: 20 }, (_, index) => index),
    a: { b: { c: { d: { e: "deep" } } } },
  });
  expect(event.message).toBe("Falló el pago [redacted-number:5678] de [redacted-email]");
  expect(event.context).toMatchObject({
    password: "[redacted]",
    note: "[redacted-email]",
    lines: Array.from({ length: 12 }, (_, index) => index),
    a: { b: { c: { d: { e: "[redacted-depth]" } } } },
  });
  expect(warn).toHaveBeenCalledWith("[Quorvi]", event.message, event.context);
});

test("no value makes the logger throw, or keeps later events from being stored", async () => {
  const { getDiagnosticEvents, quorviLogger } = await openLogger();
  vi.spyOn(console, "error").mockImplementation(() => {});
  const circular: Record<string, unknown> = {};
  circular.itself = circular;
  const { proxy, revoke } = Proxy.revocable({}, {});
  revoke();
  const nasty = [
    Object.create(null),
    circular,
    proxy,
    Symbol("sale"),
    10n,
    {
      get total() {
        throw new Error("no");
      },
    },
    Object.assign(new Error("x"), { code: Object.create(null), name: 10n }),
    { source: { toString: () => "console.error", valueOf: 1 } },
  ];
  // Each value serves as message and as context, so both the text redaction and the copying of the
  // context have to survive it. A bigint or a circle left in the ring would make `JSON.stringify`
  // fail for later events too, as the whole ring is written each time.
  for (const value of nasty) expect(quorviLogger.error(value, value).level).toBe("error");
  expect(localStorage.getItem("quorvi-diagnostic-buffer-v1")).toBe(JSON.stringify(getDiagnosticEvents()));
});

test("the last 60 events survive a reload, and a cleared local storage", async () => {
  const { recordDiagnosticEvent } = await openLogger();
  for (let count = 1; count <= 61; count++) recordDiagnosticEvent("info", `step ${count}`);
  // The copy in session storage remains, and the fresh import reads it. Of 61 events the ring
  // dropped the first.
  localStorage.clear();
  vi.resetModules();
  const messages = (await openLogger()).getDiagnosticEvents().map(({ message }) => message);
  expect(messages).toHaveLength(60);
  expect(messages).not.toContain("step 1");
  expect(messages).toContain("step 61");
});

test("errors are announced to the page, except those that the console already showed", async () => {
  const { DIAGNOSTIC_ERROR_EVENT, recordDiagnosticEvent } = await openLogger();
  const announced: unknown[] = [];
  window.addEventListener(DIAGNOSTIC_ERROR_EVENT, (event) => announced.push((event as CustomEvent).detail.level));
  recordDiagnosticEvent("warn", "a");
  // The level would be announced, but a source that starts with "console." holds it back.
  recordDiagnosticEvent("error", "b", { source: "console.error" });
  recordDiagnosticEvent("critical", "c");
  expect(announced).toEqual(["critical"]);
});

test("debug events reach the console only while support switches them on", async () => {
  const { getDiagnosticEvents, quorviLogger } = await openLogger();
  const debug = vi.spyOn(console, "debug").mockImplementation(() => {});
  quorviLogger.debug("quiet");
  // The switch is read at each call, so it works without a new import. The quiet event is recorded
  // all the same.
  localStorage.setItem("quorviDebugObservability", "1");
  quorviLogger.debug("loud");
  expect(debug.mock.calls.map(([, message]) => message)).toEqual(["loud"]);
  expect(getDiagnosticEvents()).toHaveLength(2);
});
