/*
 * Runs the code question from an open prompt to the finished cart line, once for a variant and
 * once for a product without variants. The store starts with the prompt already set,
 * CartPromptDialogs renders it, and a click on the internal code has to close the question and add
 * one unit.
 */
import { act } from "react";
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../../sale/posSaleState";
import { PosSaleProvider } from "../../state/PosSaleProvider";
import { createTestShell } from "../../testing/posShell";
import { CartPromptDialogs } from "./CartPromptDialogs";

const show = prepareTestPage();

/**
 * The internal code is expected with the full stock of 5, not with the 2 that remain beside the 3
 * units under S-1.
 */
const small = { id: "s", name: "S", stock: 5, internalQrCode: "QR-S", barcodes: [{ code: "S-1", quantity: 3 }] };
const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camiseta",
  internalQrCode: "QR-0",
  variants: [small, { id: "m", name: "M", barcodes: [{ code: "M-1", quantity: 2 }] }],
};
/**
 * T-3 has no units, so it is missing from the expected rows. T-1 and T-2 keep 2 and 1, and the
 * internal code shows the stock of 3.
 */
const tuna: InventoryProduct = {
  id: "tuna",
  name: "Atún",
  stock: 3,
  internalQrCode: "QR-T",
  barcodes: [
    { code: "T-1", quantity: 2 },
    { code: "T-2", quantity: 1 },
    { code: "T-3", quantity: 0 },
  ],
};

test.each([
  {
    asked: "a variant",
    question: { product: shirt, selection: { variantId: "s" }, variantId: "s" },
    rows: ["QR-SS5", "S-1S3"],
    line: { variantId: "s", barcodeCode: "", stock: 5 },
  },
  {
    asked: "a product",
    question: { product: tuna, selection: {} },
    rows: ["T-1Producto2", "T-2Producto1", "QR-TQR interno3"],
    line: { barcodeCode: "", stock: 3 },
  },
])("of $asked only its own codes are offered, and its internal one sells any unit", ({ question, rows, line }) => {
  const sale = createPosSaleStore({ prompt: { kind: "code-choice", ...question } });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ data: { activeInventory: [shirt, tuna] } })}>
      <CartPromptDialogs />
    </PosSaleProvider>,
  );
  // The text of a row runs together: code, then variant or scope, then quantity, as in
  // "T-1Producto2".
  expect([...document.querySelectorAll('[role="dialog"] li')].map(({ textContent }) => textContent)).toEqual(rows);
  const internal = rows.find((row) => row.startsWith("QR")) ?? "";
  act(() => findButton(internal).click());
  expect(sale.getState()).toMatchObject({ prompt: null, cart: [{ quantity: 1, ...line }] });
});
