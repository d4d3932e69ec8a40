import { expect, test } from "vitest";
import {
  getCurrentCustomOrderStatus,
  getCustomOrderPaymentHistory,
  getCustomOrderStatusesForOrder,
  getCustomOrderTotal,
  isBalancePaidAtDoor,
  shouldCreateCustomOrderSale,
} from "./customOrderState";
import { defaultCustomOrderStatuses, normalizeCustomOrderStatuses } from "./customOrderStatuses";

const advance = { enabled: true, amount: 20_000, remainingAmount: 30_000 };
const sent = { id: "courier", label: "Con mensajero", requiresShipping: true, final: true, order: 3 };
const steps = normalizeCustomOrderStatuses([
  ...defaultCustomOrderStatuses,
  sent,
  { id: "old", hidden: true, order: 4 },
]);
const made = (order: object = {}, customOrder: object = {}) => ({
  id: "o1",
  storeId: "s1",
  paymentMethod: "Efectivo",
  total: 50_000,
  ...order,
  customOrder: { enabled: true, statusId: "production", statuses: steps, ...customOrder },
});

test.each([
  { what: "is fetched", order: made(), offered: "created production done!" },
  { what: "is sent", order: made({ shipping: { enabled: true } }), offered: "created production done courier!" },
  { what: "is paid at the door", order: made({ paymentMethod: "Contra entrega" }), offered: /done courier!$/ },
  {
    what: "isn't all paid, and being made",
    order: made({ madeToOrderDownPayment: advance }),
    offered: "created production done!",
  },
  {
    what: "isn't all paid, and done",
    order: made({ madeToOrderDownPayment: advance }, { statusId: "done" }),
    offered: "created production done! payment_pending!",
  },
  { what: "has paid its rest", order: made({}, { statusId: "payment_pending" }), offered: /done! payment_pending!$/ },
])("an order that $what goes through $offered", ({ order, offered }) => {
  const found = getCustomOrderStatusesForOrder(steps, order).map(({ id, final }) => (final ? `${id}!` : id));
  expect(found.join(" ")).toMatch(offered);
});

test.each([
  { customOrder: { statusId: "done" }, label: "Terminado" },
  { customOrder: { statusId: "payment_pending" }, label: "Pagado" },
  { customOrder: { statusId: "pending_delivery", statusLabel: "En camino" }, label: "En camino" },
  { customOrder: { statusId: "shipped" }, label: "shipped" },
  { customOrder: { statusId: "forgotten" }, label: "Creado" },
])("an order with $customOrder is in the step $label", ({ customOrder, label }) => {
  expect(getCurrentCustomOrderStatus(made({}, customOrder))?.label).toBe(label);
});

const done = { id: "done", final: true, requiresShipping: false };
const atDoor = { paymentMethod: "Contra entrega" };
const onCredit = { paymentMethod: "Fiado", downPayment: 20_000, layawayRemainingBalance: 0, paymentStatus: "paid" };
test.each([
  { what: "finished and paid", order: made(), status: done, isSold: true },
  { what: "paid, and being made", order: made(), status: { id: "production", final: false }, isSold: false },
  { what: "finished before, in a step without an end", order: made({}, { isCompleted: true }), isSold: true },
  { what: "finished and cancelled", order: made({ status: "anulado" }), status: done, isSold: false },
  { what: "finished, paid in parts", order: made({ madeToOrderDownPayment: advance }), status: done, isSold: false },
  {
    what: "finished, on credit",
    order: made({ ...onCredit, layawayRemainingBalance: 500 }),
    status: done,
    isSold: false,
  },
  { what: "finished, on credit that is paid off", order: made(onCredit), status: done, isSold: true },
  { what: "finished, to be paid at the door", order: made(atDoor), status: done, isSold: false },
  { what: "brought, paid at the door", order: made(atDoor), status: sent, isSold: true },
  { what: "delivered, paid at the door", order: made(atDoor, { statusId: "delivered" }), isSold: true },
])("work that is $what counts as a sale: $isSold", ({ order, status, isSold }) => {
  expect(shouldCreateCustomOrderSale(order, status)).toBe(isSold);
});

test("an order without a total costs what its lines and extras come to", () => {
  const items = [
    { price: 10_000, quantity: 2 },
    { unitPrice: "5000", quantity: 1 },
  ];
  const order = { items, discountAmount: 1_000, customOrder: { shippingAmount: 8_000 }, cardSurchargeAmount: 500 };
  expect(getCustomOrderTotal(order)).toBe(32_500);
  expect(getCustomOrderTotal({ ...order, total: 20_000 })).toBe(20_000);
});

test("the payments of an order are listed from the first to the one that ended it", () => {
  const payments = [
    { id: "second", amount: 5_000, date: "2026-03-07", profileName: "Luis" },
    { clientMutationId: "first", amount: 10_000.4, createdAt: "2026-03-06", note: "Efectivo" },
    { amount: "?" },
  ];
  const order = { id: "o1", sellerName: "Ana", madeToOrderDownPayment: { ...advance, paidAmount: 50_000, payments } };
  const list = (changes: object = {}, fields: object = {}) => {
    const madeToOrderDownPayment = { ...order.madeToOrderDownPayment, createdAt: "2026-03-05", ...changes };
    return getCustomOrderPaymentHistory({ ...order, ...fields, madeToOrderDownPayment }).map(
      ({ id, label, amount, profileName }) => `${id}: ${label} ${amount} ${profileName}`,
    );
  };
  const partly = [
    "o1-initial-payment: Abono inicial 20000 Ana",
    "first: Efectivo 10000 ",
    "second: Abono adicional 5000 Luis",
  ];
  expect(list()).toEqual(partly);
  expect(list({ balancePaidAt: "2026-03-08" })).toEqual([...partly, "o1-balance-payment: Pago final 15000 Ana"]);
  const paidAtDoor = { paymentMethod: "Contra entrega", total: 80_000 };
  expect(list({ balancePaidAt: "2026-03-08" }, paidAtDoor).at(-1)).toBe("o1-door-payment: Pagado al recibir 30000 ");
});

test.each([
  { what: "the shop's own courier", shipping: { enabled: true }, isPaid: true },
  { what: "a carrier that collects", shipping: parcel(true), isPaid: true },
  { what: "a carrier that collects nothing", shipping: parcel(false), isPaid: false },
])("the rest of work that $what brings is paid at the door: $isPaid", ({ shipping, isPaid }) => {
  const order = made({ paymentMethod: "Contra entrega", madeToOrderDownPayment: advance, shipping });
  expect(isBalancePaidAtDoor(order)).toBe(isPaid);
});

function parcel(AplicaContrapago: boolean) {
  return { enabled: true, envios99: { provider: "99envios", quoteId: "1", quoteRequest: { AplicaContrapago } } };
}
