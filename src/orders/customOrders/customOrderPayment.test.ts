/*
 * Checks how much is still owed on an order that is made to order, and what a further partial
 * payment does to it. The balance can come from several places in an order, so the first table
 * goes through them. The payment tests then build on one order of 100,000 with 30,000 paid in
 * advance.
 */
import { expect, test } from "vitest";
import { getCustomOrderBalanceDue } from "../../core/rules/orderState";
import { buildCustomOrderPartialPayment } from "./customOrderPayment";

const customOrder = { enabled: true, note: "Sin azúcar" };
const advance = { enabled: true, amount: 30_000, remainingAmount: 70_000 };
const order = { id: "o1", orderNumber: "Q-7", total: 100_000, customOrder, madeToOrderDownPayment: advance };

// A noted remainder decides, even when it is 0. Without an advance it is worked out from the
// price: 100,000 less 40,000 paid leaves 60,000.
test.each([
  { what: "as its advance says", cake: order, due: 70_000 },
  {
    what: "nothing, when that is noted",
    cake: { ...order, madeToOrderDownPayment: { remaining: 0, enabled: true } },
    due: 0,
  },
  {
    what: "what an older order keeps with its work",
    cake: { customOrder: { ...customOrder, madeToOrderDownPayment: advance } },
    due: 70_000,
  },
  { what: "the rest of the price", cake: { customOrder, total: 100_000, paidAmount: 40_000 }, due: 60_000 },
  {
    what: "all, when it was only called partial",
    cake: { customOrder, total: 100_000, paymentStatus: "PARTIAL" },
    due: 100_000,
  },
  { what: "nothing, without an advance", cake: { customOrder, total: 100_000 }, due: 0 },
  { what: "nothing, when nothing is made", cake: { ...order, customOrder: {} }, due: 0 },
])("of a cake is owed $what", ({ cake, due }) => {
  expect(getCustomOrderBalanceDue(cake)).toBe(due);
});

/**
 * The changes replace whole top-level fields, so an empty advance removes the balance altogether.
 */
const pay = (amount: number, changes: object = {}) =>
  buildCustomOrderPartialPayment({
    order: { ...order, ...changes },
    amount,
    activeStoreId: "s1",
    selectedProfile: { id: "ana", name: "Ana", role: "master", storeId: "s1" },
    now: "2026-03-05T10:00:00.000Z",
    clientMutationId: "custom-order-payment-1",
    shiftId: "t1",
  });

test("a further payment lowers the balance, and is money that isn't earned yet", () => {
  const { updatedOrder, finance, ...paid } = pay(20_000);
  expect(paid).toMatchObject({
    previousBalance: 70_000,
    remainingAmount: 50_000,
    payment: { profileName: "Ana", shiftId: "t1" },
  });
  // 30,000 in advance and 20,000 now make 50,000 paid, all of it still awaiting accounting; 70,000
  // less 20,000 leaves 50,000 owed.
  expect(updatedOrder).toMatchObject({
    orderNumber: "Q-7",
    paymentStatus: "partial",
    paidAmount: 50_000,
    pendingAccountingAmount: 50_000,
    customOrder: { note: "Sin azúcar", accountingStatus: "partial_down_payment" },
  });
  expect(finance).toMatchObject({
    id: "custom-order-payment-1",
    storeId: "s1",
    type: "capital",
    amount: 20_000,
    note: "Abono pedido Q-7",
    category: "made_to_order_partial_payment",
  });
  // Paying on the updated order adds up to 60,000. The advance keeps its first amount of 30,000,
  // with later payments listed beside it.
  expect(pay(10_000, updatedOrder).updatedOrder).toMatchObject({
    paidAmount: 60_000,
    madeToOrderDownPayment: { amount: 30_000, payments: [{ amount: 20_000 }, { amount: 10_000 }] },
  });
});

// A payment has to stay below the balance: exactly 70,000 is refused too, as it would settle the
// order instead of lowering what is owed.
test.each([
  { amount: 10, changes: { id: "" }, message: "Pedido por encargo invalido." },
  { amount: 10, changes: { status: "canceled" }, message: "El pedido está anulado." },
  { amount: 10, changes: { madeToOrderDownPayment: {} }, message: "Este pedido no tiene saldo pendiente." },
  { amount: -5, changes: {}, message: "Ingresa un valor de abono valido." },
  { amount: 70_000, changes: {}, message: "El abono debe ser menor al saldo pendiente." },
])("$amount for an order with $changes: $message", ({ amount, changes, message }) => {
  expect(() => pay(amount, changes)).toThrow(message);
});
