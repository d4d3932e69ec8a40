// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../../core/native/testing/androidShell";
import type { DebtReceipt } from "./receiptImage";

afterEach(() => vi.unstubAllGlobals());

const png = new Blob(["PNG"], { type: "image/png" });
const receipt: DebtReceipt = {
  image: Promise.resolve({ blob: png, base64Content: "", mimeType: "image/png" }),
  filename: "pago-quorvi-p1.png",
  kind: "payment",
  title: "Comprobante de pago Quorvi",
};

async function share(given: DebtReceipt = receipt) {
  const { shareDebtMovementReceipt } = await import("./shareReceipt");
  const told: unknown[] = [];
  const isShared = await shareDebtMovementReceipt({ showNotification: (message) => told.push(message) }, given);
  return [isShared, ...told];
}

const abort = () => Promise.reject(new DOMException("closed", "AbortError"));
const copies = { clipboard: { write: async () => {} } };
const shares = { canShare: () => true, share: async () => {} };

test.each([
  ["copies and shares", { ...copies, ...shares }, true, "Imagen copiada y lista para compartir."],
  ["only shares", shares, true, "Imagen del pago lista para compartir."],
  ["only copies", copies, true, "Imagen del pago copiada al portapapeles."],
  ["does neither", {}, false, "No se pudo compartir ni copiar la imagen del pago."],
  ["is told to stop", { ...copies, ...shares, share: abort }, false, "No se compartio la imagen del pago."],
])("a browser that %s", async (_, navigator, isShared, message) => {
  vi.stubGlobal("navigator", navigator);
  vi.stubGlobal("ClipboardItem", class {});
  expect(await share()).toEqual([isShared, message]);
});

test.each([
  [{ shared: true }, { copied: true }, true, "Imagen copiada y lista para compartir."],
  [{ cancelled: true }, { copied: true }, false, "Imagen del pago copiada al portapapeles."],
  [{ cancelled: true }, { copied: false }, false, "No se compartio la imagen del pago."],
  [{}, { copied: true }, true, "Imagen del pago copiada al portapapeles."],
  [{}, { copied: false }, false, "No se pudo abrir aplicaciones para compartir la imagen."],
])("the Android shell answers %o and %o", async (shared, copied, isShared, message) => {
  openAndroidShell({ QuorviFileSaver: { shareBase64File: shared, copyBase64ImageToClipboard: copied } });
  expect(await share()).toEqual([isShared, message]);
});

test("a picture that couldn't be drawn isn't shared", async () => {
  const image = Promise.reject(new Error("canvas-unavailable"));
  expect(await share({ ...receipt, image })).toEqual([false, "No se pudo crear la imagen del pago."]);
});
