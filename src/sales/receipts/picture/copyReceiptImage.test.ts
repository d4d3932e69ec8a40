/*
 * Checks where a copied receipt ends up: on the clipboard as a picture through the Android shell
 * or the page, or as text in a browser that can't copy pictures. Each test puts its own shell and
 * `navigator` in place before it calls `copy`.
 */
import { afterEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../../core/native/testing/androidShell";
import type { ImagePayload } from "../../../ui/images/imagePayload";

afterEach(() => vi.unstubAllGlobals());

/**
 * There is no blob, only base64, so the page's clipboard can get its picture only if one is made
 * from the base64.
 */
const payload: ImagePayload = { blob: null, base64Content: btoa("PNG"), mimeType: "image/png" };
const textLines = ["Pedido #7", "Total: $5.000"];

async function copy() {
  // Imported at the call, so that the module is first evaluated after the test has set up its
  // globals.
  const { copyReceiptImage } = await import("./copyReceiptImage");
  return copyReceiptImage({ image: Promise.resolve(payload), filename: "pedido-7.png", textLines });
}

/** What the page's clipboard is given. */
function stubClipboard() {
  const copied: Record<string, Promise<Blob>>[] = [];
  vi.stubGlobal(
    "ClipboardItem",
    class {
      constructor(content: Record<string, Promise<Blob>>) {
        copied.push(content);
      }
    },
  );
  vi.stubGlobal("navigator", { clipboard: { write: async () => {} } });
  return copied;
}

test("the shell copies the picture, and the page does when the shell can't", async () => {
  const copied = stubClipboard();
  const { calls } = openAndroidShell({ QuorviFileSaver: { copyBase64ImageToClipboard: { copied: true } } });
  expect(await copy()).toBe("image");
  expect(calls[0]?.options).toEqual({ filename: "pedido-7.png", base64Content: btoa("PNG"), mimeType: "image/png" });
  expect(copied).toEqual([]);

  // The shell now answers that it copied nothing, and the same call has to go on to the page's
  // clipboard.
  openAndroidShell({ QuorviFileSaver: { copyBase64ImageToClipboard: { copied: false } } });
  expect(await copy()).toBe("image");
  expect(await (await copied[0]?.["image/png"])?.text()).toBe("PNG");
});

test("a browser that copies no pictures gets the text, the shell does not", async () => {
  const writeText = vi.fn(async () => {});
  vi.stubGlobal("navigator", { clipboard: { writeText } });
  expect(await copy()).toBe("text");
  expect(writeText).toHaveBeenCalledExactlyOnceWith("Pedido #7\nTotal: $5.000");

  // `writeText` is still there from above, so the rejection shows that the shell doesn't fall back
  // to text.
  openAndroidShell();
  await expect(copy()).rejects.toThrow("receipt-clipboard-unsupported");
});
