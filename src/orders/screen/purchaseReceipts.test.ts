/*
 * Checks that a receipt's filename comes from the order number, else from the store's name, else
 * from a fixed word.
 */
import { expect, test } from "vitest";
import { getReceiptFilename } from "./purchaseReceipts";

// In «Café  Ñandú» the run from é to Ñ becomes one hyphen, and the final ú another.
test.each([
  { order: { orderNumber: "QV-10/482", id: "x" }, storeName: "Café", filename: "pedido-qv-10-482.png" },
  { order: {}, storeName: "Café  Ñandú", filename: "pedido-caf-and-.png" },
  { order: {}, storeName: "", filename: "pedido-quorvi.png" },
])("the receipt of $order in «$storeName» is the file $filename", ({ order, storeName, filename }) => {
  expect(getReceiptFilename(order, storeName)).toBe(filename);
});
