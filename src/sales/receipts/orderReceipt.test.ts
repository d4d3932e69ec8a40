import { expect, test } from "vitest";
import { buildOrderReceiptSection } from "./orderReceipt";
import { buildReceiptTextLines } from "./receiptText";

const date = "2026-03-05T12:00:00.000Z";
const coffee = {
  id: "coffee",
  name: "Café",
  variantName: "Molido",
  addonsSelected: [{ name: "Bolsa de regalo", price: 3_000 }],
  price: 25_000,
  quantity: 2,
  unitDiscountAmount: 2_000,
};
const cheese = {
  id: "cheese",
  name: "Queso",
  price: 17_175,
  quantity: 1,
  weightPricingEnabled: true,
  weightPricingUnit: "kg",
  weightQuantity: 0.75,
  weightUnitPrice: 22_900,
};

const write = (order: object) =>
  buildReceiptTextLines(buildOrderReceiptSection({ date, ...order }), "Café Alma").map((line) =>
    line.replaceAll("\u00a0", ""),
  );

test("a receipt tells all that the customer pays", () => {
  const lines = write({
    orderNumber: "Q-7",
    items: [coffee, cheese],
    paymentMethod: "mixto",
    customerSnapshot: { name: "Ana" },
    paymentBreakdown: [
      { method: "Efectivo", amount: 40_000 },
      { method: "Tarjeta", amount: 31_500 },
    ],
    discountPercent: 10,
    discountAmount: 6_717,
    extraProfitAmount: 1_000,
    shipping: {
      amount: 8_000,
      envios99: { provider: "99envios", quoteRequest: { transportadora: { nombre: "TCC" } } },
    },
    cardSurcharge: { amount: 1_500, percent: 5 },
  });
  expect(lines.filter((line) => !line.startsWith("Fecha: 5/3/2026"))).toEqual([
    "Pedido #Q-7",
    "Cliente: Ana",
    "Pago: Mixto",
    "Efectivo: $40.000",
    "Tarjeta: $31.500",
    "2 x Café - Molido - Bolsa de regalo - $50.000",
    "Descuento del producto: -$2.000 por unidad",
    "0,75 kg de Queso ($22.900 por kg) - $17.175",
    "Subtotal: $67.175",
    "Descuento 10%: -$6.717",
    "Extra: +$1.000",
    "Envio (TCC): $8.000",
    "Recargo tarjeta 5%: $1.500",
    "Total: $70.958",
  ]);
});

const cake = { total: 100_000, paymentMethod: "Efectivo", paymentStatus: "partial", customOrder: { enabled: true } };
const advance = { madeToOrderDownPayment: { enabled: true, amount: 30_000, remainingAmount: 70_000 } };
const credit = { total: 100_000, paymentMethod: "Fiado", paymentStatus: "pending" };
const owed = ["Abono: $30.000", "Saldo pendiente: $70.000"];

test.each([
  { what: "a cake with a down payment", order: { ...cake, ...advance }, says: owed },
  { what: "that cake once it is paid", order: { ...cake, ...advance, paymentStatus: "paid" }, says: [] },
  { what: "that cake, cancelled", order: { ...cake, ...advance, status: "canceled" }, says: [] },
  { what: "store credit", order: { ...credit, remainingBalance: 100_000 }, says: ["Saldo pendiente: $100.000"] },
  {
    what: "an order on store credit",
    order: { ...credit, layawayPaidAmount: 30_000, layawayRemainingBalance: 70_000 },
    says: owed,
  },
  {
    what: "that order once it is paid off",
    order: { ...credit, paymentStatus: "paid", layawayPaidAmount: 100_000, layawayRemainingBalance: 0 },
    says: ["Pagado: $100.000"],
  },
])("the receipt of $what says what is owed: $says", ({ order, says }) => {
  expect(write(order).filter((line) => /^(Abono|Saldo|Pagado)/.test(line))).toEqual(says);
});

test.each([
  { what: "free delivery", shipping: { amount: 0 }, says: [] },
  { what: "a carrier's price alone", shipping: {}, says: ["Envio (TCC): $14.000"] },
])("of $what a receipt says $says", ({ shipping, says }) => {
  const envios99 = { provider: "99envios", carrierName: "TCC", estimatedPrice: 14_000 };
  const lines = write({ total: 50_000, shipping: { ...shipping, envios99 } });
  expect(lines.filter((line) => line.startsWith("Envio"))).toEqual(says);
});

test("the receipt of a cancelled order can't pass for one that is valid", () => {
  expect(write({ id: "o1", status: "canceled" })[0]).toBe("Pedido #o1 - Anulado");
});
