// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import type { AndroidPlugins } from "../../../core/native/testing/androidBridge";
import { openAndroidShell } from "../../../core/native/testing/androidShell";

const receipt = {
  sections: [{ title: "Pedido #1" }],
  settings: {},
  storeName: "Tienda",
  storeAddress: "",
  storeLogo: "",
};

afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

test.each([
  { printerTarget: undefined, storeName: "Tienda", jobName: "Quorvi - Tienda" },
  { printerTarget: ` ${"c".repeat(50)}`, storeName: "", jobName: `Quorvi · ${"c".repeat(40)} - Factura` },
])("the Android shell gets one job, called $jobName", async ({ jobName, ...names }) => {
  const { calls } = openAndroidShell({ QuorviPrinter: { printHtml: { opened: true, printer: "BT-58" } } });
  const { printReceipt } = await import("./printReceipt");
  const settings = { paperSize: "letter", marginMm: 2.5 };
  expect(await printReceipt({ ...receipt, ...names, settings })).toEqual({
    opened: true,
    native: true,
    printer: "BT-58",
  });
  const paper = { paperSize: "letter", paperWidthMm: 216, paperHeightMm: 101, marginMm: 2.5 };
  const html = expect.stringContaining("Pedido #1");
  expect(calls).toEqual([{ plugin: "QuorviPrinter", method: "printHtml", options: { html, jobName, ...paper } }]);
});

test.each<AndroidPlugins>([{}, { QuorviPrinter: { printHtml: { opened: false } } }])(
  "a shell that opens no print job (%j) fails, and nothing else prints",
  async (plugins) => {
    openAndroidShell(plugins);
    const { printReceipt } = await import("./printReceipt");
    await expect(printReceipt(receipt)).rejects.toThrow("native-printer-plugin-unavailable");
    expect(document.querySelector("iframe")).toBeNull();
  },
);

test("a browser waits for a slow logo only so long, and keeps the printed frame while the dialog is open", async () => {
  const { printReceiptInHiddenFrame } = await import("./printReceipt");
  vi.useFakeTimers();
  const printing = printReceiptInHiddenFrame('<img src="https://files.example/slow.png">');
  const frame = document.querySelector("iframe");
  const print = vi.fn();
  Object.assign(frame?.contentWindow ?? {}, { print, focus: vi.fn() });
  Object.defineProperty(frame?.contentDocument?.images[0], "complete", { value: false });
  await vi.advanceTimersByTimeAsync(2_579);
  expect(print).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(print).toHaveBeenCalledOnce();
  expect(await printing).toEqual({ opened: true, native: false });
  await vi.advanceTimersByTimeAsync(29_999);
  expect(frame?.isConnected).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  expect(frame?.isConnected).toBe(false);
});
