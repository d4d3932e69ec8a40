/*
 * Checks the card's height against sums written out part by part, so that a failure points to the
 * part that changed. A simple pen stands in for the canvas, since the layout only measures text.
 */
import { expect, test } from "vitest";
import type { ReceiptSection } from "../receipt";
import { layOutReceipt } from "./receiptLayout";

/** Each letter ten pixels wide. */
const pen = { measureText: ({ length }: string) => ({ width: length * 10 }) } as CanvasRenderingContext2D;

const items = ["Café", "Panela", "Arroz"].map((name) => ({ name, price: 5_000, quantity: 1 }));
/**
 * 269 letters, or 2690 pixels: far more than four lines of 420 hold, so the limit of four applies.
 */
const longName = Array(30).fill("Fernanda").join(" ");

// The two rows of 39 in each sum are the subtotal and the payment method, which are listed even
// for an empty section.
test.each<{ what: string; section: ReceiptSection; hasLogo?: boolean; height: number }>([
  { what: "three articles", section: { items }, height: 76 + 166 + 34 + 3 * 54 + 28 + 2 * 39 + 72 },
  { what: "a title", section: { title: "Pedido" }, height: 76 + 48 + 166 + 34 + 28 + 2 * 39 + 72 },
  {
    what: "a long name, beside a logo",
    section: { customerName: longName, dateText: "hoy" },
    hasLogo: true,
    height: 76 + (72 + 4 * 34 + 25 + 18) + 34 + 28 + 2 * 39 + 72,
  },
  {
    what: "a discount and what is owed",
    section: { discountAmount: 500, paymentBreakdown: [{ method: "Saldo pendiente", amount: 5_000 }] },
    height: 76 + 166 + 34 + 28 + 4 * 39 + 72,
  },
])("the card has room for $what", ({ section, hasLogo = false, height }) => {
  expect(layOutReceipt(pen, section, hasLogo).cardHeight).toBe(height);
});
