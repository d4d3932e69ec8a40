/*
 * Checks the receipt of a sold cart in its printed form, from the sale's state to the finished
 * document. The cases cover the ways a payment can be split: a down payment, store credit and
 * several methods. Tags and non-breaking spaces are stripped first, so a label and its amount
 * stand side by side.
 */
import { expect, test } from "vitest";
import { buildReceiptDocument } from "../../sales/receipts/paper/receiptDocument";
import type { CartLine } from "../../sales/records/cartLine";
import { createPosSaleStore, emptyCreditDetails } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { buildSoldCartPrintRequest } from "./cartReceipt";

const cutting: CartLine = { id: "cutting", name: "Corte", price: 5_000, cost: 0, quantity: 1, manual: true };

// Ten percent off 5,000 leaves 4,500, and 2,000 paid leaves 2,500 owed. Collecting every match of
// the discount proves that the line doesn't repeat it.
test("the receipt of an order with a down payment tells what is still owed, and its discount once", () => {
  const sale = createPosSaleStore({ cart: [cutting], discountPercent: 10, downPaymentOrderDraft: "2.000" }).getState();
  const request = buildSoldCartPrintRequest(sale, createTestShell(), "V-1");
  const text = buildReceiptDocument(request).replace(/<[^>]+>|\u00a0/g, "");
  expect(text).toMatch(/Abono\$2\.000\s+Saldo pendiente\$2\.500/);
  expect(text.match(/Descuento.*/g)).toEqual(["Descuento 10%$-500"]);
});

// With no first payment the balance must follow the subtotal directly, so a row for a payment of
// zero would fail the second case. The closing \s makes sure that the amount ends there.
test.each([
  { downPayment: "2.000", owed: /Abono inicial\$2\.000\s+Saldo pendiente\$3\.000\s/ },
  { downPayment: "", owed: /Subtotal\$5\.000\s+Saldo pendiente\$5\.000\s/ },
])("the receipt of store credit with a first payment of «$downPayment» tells what is owed", ({ downPayment, owed }) => {
  const fiadoDetails = { ...emptyCreditDetails, downPayment };
  const sale = createPosSaleStore({ cart: [cutting], paymentMethod: "Fiado", fiadoDetails }).getState();
  const request = buildSoldCartPrintRequest(sale, createTestShell(), "V-1");
  expect(buildReceiptDocument(request).replace(/<[^>]+>|\u00a0/g, "")).toMatch(owed);
});

// The two amounts add up to the cart's 5,000, so nothing is left owing.
test("the receipt of a mixed payment tells what each method paid", () => {
  const paymentBreakdown = [
    { method: "Efectivo", baseAmount: "3.000" },
    { method: "Transferencia", baseAmount: "2.000" },
  ];
  const sale = createPosSaleStore({ cart: [cutting], paymentMethod: "Mixto", paymentBreakdown }).getState();
  const request = buildSoldCartPrintRequest(sale, createTestShell(), "V-1");
  const text = buildReceiptDocument(request).replace(/<[^>]+>|\u00a0/g, "");
  expect(text).toMatch(/Efectivo\$3\.000\s+Transferencia\$2\.000\s/);
});
