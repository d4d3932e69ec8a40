/*
 * Tests the wrappers around device services: sharing, clipboard, contacts, shortcuts, invoice
 * scans, Google sign-in and printing. A test first sets up its surroundings, by stubbing the
 * browser's navigator or opening a pretended shell with chosen plugin answers, and then imports
 * the wrapper and calls it. The recorded calls show what reached the shell, the results what the
 * caller learns. Much of it concerns older shells without a method, and methods that never answer.
 */
import { afterEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "./testing/androidShell";

// The test of hanging methods switches to fake timers; left on, they would stall later tests that
// wait for real time.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  { outcome: "shared", share: () => Promise.resolve(), result: { shared: true, native: false, cancelled: false } },
  {
    outcome: "dismissed",
    // Browsers reject with an AbortError when the share sheet is closed. That has to arrive as a
    // cancellation, not as a failure.
    share: () => Promise.reject(new DOMException("", "AbortError")),
    result: { shared: false, supported: true, native: false, cancelled: true },
  },
])("through the browser's share sheet a text is $outcome", async ({ share, result }) => {
  vi.stubGlobal("navigator", { share });
  const { shareNativeContent } = await import("./sharing");
  expect(await shareNativeContent({ text: "Hola" })).toMatchObject(result);
});

test("without a share sheet the shell shares, and where there is neither nothing is shared", async () => {
  const { calls } = openAndroidShell({ Share: { share: {} } });
  const { shareNativeContent } = await import("./sharing");
  expect(await shareNativeContent({ title: "Guía" })).toMatchObject({ shared: true, native: true });
  // No dialog title was given, so the shell gets the content's title for it.
  expect(calls[0]?.options).toMatchObject({ title: "Guía", dialogTitle: "Guía" });

  // With the bridge gone, the function that was imported earlier must answer as outside a shell.
  // An empty result says that sharing is unsupported, which differs from cancelled.
  Reflect.deleteProperty(globalThis, "androidBridge");
  expect(await shareNativeContent({})).toEqual({ shared: false, supported: false, native: false, cancelled: false });
});

test("a text without an address is shared without one", async () => {
  const share = vi.fn();
  vi.stubGlobal("navigator", { share });
  const { shareNativeContent } = await import("./sharing");
  await shareNativeContent({ text: "Hola" });
  // A key that holds undefined would still count as a property here, so the key itself has to be
  // left out.
  expect(share.mock.calls[0]?.[0]).not.toHaveProperty("url");
});

// The shell claims success, but its own verification failed, and that outweighs the claim. The
// second call meets a shell without the text method: null lets a caller tell "can't be done here"
// from "failed".
test("a picture that the shell can't find again in the clipboard counts as not copied", async () => {
  openAndroidShell({ QuorviFileSaver: { copyBase64ImageToClipboard: { copied: true, verified: false } } });
  const { copyNativeBase64ImageToClipboard, copyNativeTextToClipboard } = await import("./sharing");
  expect(await copyNativeBase64ImageToClipboard({ base64Content: "x" })).toEqual({ copied: false, verified: false });
  expect(await copyNativeTextToClipboard({ text: "older shell" })).toBeNull();
});

test("a contact comes from the shell, else from the browser, else there is none", async () => {
  const { canPickPhoneContact, pickPhoneContact } = await import("./contacts");
  expect(canPickPhoneContact()).toBe(false);
  expect(await pickPhoneContact()).toEqual({ unavailable: true });
  // The first pick returns lists, of which "Rosa" and "300 1" come first. The second returns no
  // contact, which means cancelled.
  const select = vi
    .fn()
    .mockResolvedValueOnce([{ name: ["Rosa", "Rosita"], tel: ["300 1"] }])
    .mockResolvedValue([]);
  vi.stubGlobal("navigator", { contacts: { select } });
  expect(await pickPhoneContact()).toEqual({ cancelled: false, name: "Rosa", phone: "300 1" });
  expect(await pickPhoneContact()).toEqual({ cancelled: true });

  // The browser's picker is still stubbed, so this also shows that the shell's comes first. Its
  // answer arrives as it was given, without a "cancelled" field.
  openAndroidShell({ QuorviContactPicker: { pickPhoneContact: { name: "Luis", phone: "301" } } });
  expect(await (await import("./contacts")).pickPhoneContact()).toEqual({ name: "Luis", phone: "301" });
});

// Outside a shell the runtime is the reason; inside one without the plugin, the plugin is. The two
// must not be confused.
test("the shortcut says why it can't be made", async () => {
  const outside = await import("./shortcuts");
  expect(await outside.createNativeDebtShortcut()).toMatchObject({ reason: "unsupported-runtime" });
  openAndroidShell();
  const inside = await import("./shortcuts");
  expect(await inside.createNativeDebtShortcut()).toMatchObject({ reason: "plugin-unavailable" });
});

// Ten is both the upper limit and the fallback: 25 is lowered to it, and 0 and NaN are replaced by
// it. A fraction is cut, so 3.9 asks for 3.
test.each([
  { asked: 25, sent: 10 },
  { asked: 0, sent: 10 },
  { asked: Number.NaN, sent: 10 },
  { asked: 3.9, sent: 3 },
])("a scan of $asked pages takes at most $sent", async ({ asked, sent }) => {
  const scan = { scanId: "s1", pages: [{ imageUri: "content://1" }], pdf: { uri: "content://2", sizeBytes: 9 } };
  const { calls } = openAndroidShell({ QuorviInvoiceScanner: { scanInvoiceDocument: scan } });
  const { scanNativeInvoiceDocument } = await import("./invoiceScanner");
  const result = await scanNativeInvoiceDocument({ pageLimit: asked });
  expect(calls[0]?.options).toEqual({ pageLimit: sent, allowGallery: true });
  expect(result.pages[0]).toMatchObject({ uri: "content://1", webPath: "https://localhost/_capacitor_content_/1" });
  expect(result.pdf).toMatchObject({ sizeBytes: 9, webPath: "https://localhost/_capacitor_content_/2" });
});

test("the scanner's progress keeps to known stages and ten pages, and old scans have a sensible age", async () => {
  const shell = openAndroidShell({
    QuorviInvoiceScanner: { cleanupExpiredInvoiceScans: { cleaned: true, deleted: 0 } },
  });
  const scanner = await import("./invoiceScanner");
  const told = vi.fn();
  await scanner.subscribeNativeInvoiceScanProgress(told);
  // Every field here needs mending: the id becomes text, the unknown stage becomes "processing",
  // page 12 is lowered to 10 and the total of -1 is raised to 0.
  shell.emit("QuorviInvoiceScanner", "invoiceScanProgress", { scanId: 1, stage: "upload", page: 12, totalPages: -1 });
  expect(told).toHaveBeenCalledWith({ scanId: "1", stage: "processing", page: 10, totalPages: 0 });

  // The age is held between one minute and seven days: 0 is raised to 60,000 ms, and thirty days
  // are lowered to 604,800,000 ms.
  await scanner.cleanupExpiredNativeInvoiceScans(0);
  await scanner.cleanupExpiredNativeInvoiceScans(30 * 86_400_000);
  expect(shell.calls.map(({ options }) => options)).toEqual([{ maxAgeMs: 60_000 }, { maxAgeMs: 604_800_000 }]);
  // This shell's plugin can clean up but not scan, so the caller gets a code that asks for a newer
  // application.
  await expect(scanner.scanNativeInvoiceDocument()).rejects.toMatchObject({
    code: "invoice_scan_native_update_required",
  });
});

// The first attempt uses the credential manager and fails for want of credentials; the second must
// switch it off. The recorded options prove both the order and that there are just two attempts.
test("a phone whose credential manager knows no account gets the older chooser", async () => {
  const signIn = vi
    .fn()
    .mockRejectedValueOnce(new Error("No credentials available"))
    .mockResolvedValue({ credential: { idToken: "token" } });
  openAndroidShell({ FirebaseAuthentication: { signInWithGoogle: signIn } });
  const { signInWithNativeGoogleIfAvailable } = await import("./googleSignIn");
  expect(await signInWithNativeGoogleIfAvailable()).toEqual({ credential: { idToken: "token" } });
  expect(signIn.mock.calls.map(([options]) => options.useCredentialManager)).toEqual([true, false]);
});

/**
 * The part that the answers of sharing, copying and importing have in common when the shell is too
 * slow.
 */
const late = { supported: false, native: true, timeout: true };

// Some wrappers resolve with a description of the timeout, others reject with an error; the
// outcome holds either the object or the error's message.
test.each([
  {
    method: "Share.share",
    call: async () => (await import("./sharing")).shareNativeContent({ text: "Hola" }),
    outcome: { ...late, shared: false, cancelled: false },
  },
  {
    method: "QuorviFileSaver.copyTextToClipboard",
    call: async () => (await import("./sharing")).copyNativeTextToClipboard({ text: "Hola" }),
    outcome: { ...late, copied: false },
  },
  {
    method: "QuorviFileSaver.consumeDebtImportFile",
    call: async () => (await import("./sharing")).consumeNativeDebtImportFile(),
    outcome: { ...late, opened: false },
  },
  {
    method: "QuorviShortcuts.createDebtShortcut",
    call: async () => (await import("./shortcuts")).createNativeDebtShortcut(),
    outcome: { supported: false, requested: false, reason: "timeout" },
  },
  {
    method: "QuorviInvoiceScanner.getCapabilities",
    call: async () => (await import("./invoiceScanner")).getNativeInvoiceScannerCapabilities(),
    outcome: "invoice-scanner-capabilities-timeout",
  },
  {
    method: "QuorviPrinter.printHtml",
    call: async () => (await import("./printing")).printNativeHtml({ html: "", jobName: "", paperSize: "" }),
    outcome: "print-html-timeout",
  },
])("when $method hangs, the caller hears of it in time", async ({ method, call, outcome }) => {
  // The name is split into plugin and method, to build a shell in which exactly this method never
  // settles.
  const [plugin = "", name = ""] = method.split(".");
  const { calls } = openAndroidShell({ [plugin]: { [name]: () => new Promise(() => {}) } });
  vi.useFakeTimers();
  // Catching at once turns a rejection into its message, so one expectation fits both kinds, and
  // no rejection goes unhandled while the clock is moved.
  const answer = call().catch((error: Error) => error.message);
  // The wrapper is imported and called asynchronously. If the clock moved before the call reached
  // the shell, the limit might start counting afterwards and never run out.
  await vi.waitUntil(() => calls.length > 0);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await answer).toEqual(outcome);
});

// The scanner plugin is absent, yet cancelling resolves with "not requested" and an empty id, so a
// caller needs no special case.
test("an older shell has no scan to cancel", async () => {
  openAndroidShell();
  const { cancelNativeInvoiceScan } = await import("./invoiceScanner");
  expect(await cancelNativeInvoiceScan("s1")).toEqual({ requested: false, scanId: "", requiresUserDismissal: false });
});
