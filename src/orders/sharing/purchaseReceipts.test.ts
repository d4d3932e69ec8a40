/*
 * Checks how receipts are drawn, kept and copied in the Android shell, and how their files are
 * named. The drawing is replaced by a mock, so its calls can be counted and its finish delayed,
 * while `openAndroidShell` supplies the bridge's answers.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { getReceiptFilename } from "./purchaseReceipts";

/**
 * `vi.mock` is moved above the imports, so the mock that its factory uses has to be hoisted with
 * it.
 */
const draw = vi.hoisted(() => vi.fn(async () => ({ blob: null, base64Content: btoa("PNG"), mimeType: "image/png" })));
vi.mock("../../sales/receipts/picture/receiptImage", () => ({ renderReceiptImagePayload: draw }));

test("in the Android shell the menu begins the receipt that is sent, and the page keeps no other", async () => {
  openAndroidShell({ QuorviFileSaver: { copyBase64ImageToClipboard: { copied: true } } });
  const { createPurchaseReceipts } = await import("./purchaseReceipts");
  const onCopied = vi.fn();
  const receipts = createPurchaseReceipts({ storeName: "Café Alma", storeLogo: [] }, vi.fn(), onCopied);
  const [first, second] = [{ id: "o1" }, { id: "o2" }];
  receipts.prefetchOrderReceiptImage(first);
  await receipts.copyPurchaseReceipt(first);
  expect(onCopied).toHaveBeenCalledWith(first, expect.objectContaining({ filename: "pedido-o1.png" }));
  // One drawing for two calls: the copy took the receipt that the prefetch had begun.
  expect(draw).toHaveBeenCalledOnce();

  receipts.prefetchOrderReceiptImage(second);
  await receipts.copyPurchaseReceipt(first);
  // Drawing two is the prefetch of the second order, which displaces the first from the single
  // kept place. Copying the first again is therefore drawing three.
  expect(draw).toHaveBeenCalledTimes(3);
});

test("in the Android shell a receipt that is drawn too late isn't drawn again: another picture was copied meanwhile", async () => {
  const bridge = openAndroidShell({ QuorviFileSaver: { copyBase64ImageToClipboard: { copied: true } } });
  const { createPurchaseReceipts } = await import("./purchaseReceipts");
  const [onCopied, showNotification] = [vi.fn(), vi.fn()];
  const receipts = createPurchaseReceipts({ storeName: "Café Alma", storeLogo: [] }, showNotification, onCopied);
  const picture = await draw();
  let finishDrawing = () => {};
  // Applies to the next drawing alone, which is the slow one: `copyPurchaseReceipt` begins drawing
  // before its first await, so the quick copy can't take this promise.
  draw.mockReturnValueOnce(
    new Promise((resolve) => {
      finishDrawing = () => resolve(picture);
    }),
  );
  const copyingSlow = receipts.copyPurchaseReceipt({ id: "slow" });
  await receipts.copyPurchaseReceipt({ id: "quick" });
  finishDrawing();
  await copyingSlow;
  // The slow picture never reaches the bridge, and neither a second success nor an error is shown
  // for it.
  expect(bridge.calls.map(({ options }) => options)).toMatchObject([{ filename: "pedido-quick.png" }]);
  expect(onCopied).toHaveBeenCalledOnce();
  expect(showNotification.mock.calls).toEqual([["Imagen copiada al portapapeles.", "success"]]);
});

// The order number wins over the id, and the slash in "QV-10/482" becomes a hyphen. In "Café
// Ñandú" the run "é  Ñ" gives one hyphen and the final "ú" another, hence "caf-and-".
test.each([
  { order: { orderNumber: "QV-10/482", id: "x" }, storeName: "Café", filename: "pedido-qv-10-482.png" },
  { order: {}, storeName: "Café  Ñandú", filename: "pedido-caf-and-.png" },
  { order: {}, storeName: "", filename: "pedido-quorvi.png" },
])("the receipt of $order in «$storeName» is the file $filename", ({ order, storeName, filename }) => {
  expect(getReceiptFilename(order, storeName)).toBe(filename);
});
