/*
 * Checks an order's menu: which entries are offered, what they say, which are disabled while a
 * task runs and what they hand to the page. listLabels lays a case's fields over a plain delivered
 * order and its changes over a shared context, then gives back the labels in the order of the
 * menu. The actions exist under any name, so the conditions alone decide what is offered unless a
 * test passes actions of its own.
 */
import { expect, test, vi } from "vitest";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { listOrderMenuEntries, type OrderMenuContext } from "./menuEntries";
import type { OrderActions } from "./orderActions";

/**
 * Shared by the tests and not reset between them. The last test reads the latest call right after
 * opening its entry.
 */
const run = vi.fn();
/** Everything that a page can do. */
const actions = new Proxy<OrderActions>(
  {},
  {
    // Puts the action's name ahead of its values, so decideCatalogTransfer(order, "reject") is
    // recorded as run("decideCatalogTransfer", order, "reject").
    get:
      (_, name) =>
      (...values: unknown[]) =>
        run(name, ...values),
  },
);
const owner = {
  canManageOrders: true,
  canVoidSales: true,
  canViewOrderProfit: true,
  canEditOrdersInCart: true,
  canManageCatalogPayments: true,
};
const context: OrderMenuContext = {
  place: "main",
  permissions: owner,
  actions,
  customers: [],
  running: {},
  printedGuides: [],
  // Nothing can go to the cart unless a test says so, which keeps «Editar» and «Pedir edición» out
  // of the other cases.
  hasEditTransaction: () => false,
};
/**
 * What a plain delivered order offers in the main list. The table sets these aside, so that its
 * rows name just what a case adds.
 */
const USUAL = ["Ver detalle", "Anular", "Enviar comprobante de compra"];
const REFUND = "Rechazar y devolver dinero";

const sold: OrderListEntry = { id: "o1", sourceType: "order", status: "delivered" };
/**
 * Both merges are shallow: permissions or actions in the changes replace the whole object, so a
 * test that alters one permission has to spread the owner's first.
 */
const listLabels = (order: Partial<OrderListEntry>, changes: Partial<OrderMenuContext> = {}) =>
  listOrderMenuEntries({ ...sold, ...order }, { ...context, ...changes }).map(({ label }) => label);

const transfer = {
  paymentStatus: "awaiting_manual_transfer",
  catalogPayment: { provider: "transfer", sessionId: "s1" },
};
const paidOnline = {
  status: "pending_confirmation",
  storeConfirmationState: "pending",
  paymentStatus: "paid_pending_confirmation",
  catalogPayment: { provider: "wompi", sessionId: "s1" },
};
/**
 * With this guide a shipped order offers to void the guide's record, while the delivered one in
 * the table offers to send and see it but not to void it.
 */
const guide = { provider: "99envios", guideNumber: "77", status: "guide_created" };

// One row writes its status in capitals and still expects the refund to be offered.
test.each<{ what: string; order: Partial<OrderListEntry>; changes?: Partial<OrderMenuContext>; offers: string[] }>([
  { what: "a delivered order", order: {}, offers: [] },
  { what: "a transfer that a buyer announced", order: transfer, offers: ["Confirmar pago", "Rechazar", "Cancelar"] },
  { what: "a paid order to confirm", order: paidOnline, offers: [REFUND] },
  {
    what: "a paid order that can't be served",
    order: { ...paidOnline, status: "STOCK_UNAVAILABLE", storeConfirmationState: "stock_unavailable" },
    offers: [REFUND],
  },
  {
    what: "what the cart can take",
    order: {},
    changes: { hasEditTransaction: () => true },
    offers: ["Editar"],
  },
  {
    what: "a marketplace's order",
    order: { marketplace: { provider: "mercadolibre" } },
    offers: ["Actualizar valores de Mercado Libre"],
  },
  { what: "an order to be sent", order: { status: "pending_shipping" }, offers: ["Gestionar envío"] },
  { what: "a customer with a phone", order: { customerId: "c1" }, offers: ["Ir a WhatsApp"] },
  { what: "an order from a form", order: { publicFormId: "f1" }, offers: ["Ver formulario"] },
  {
    what: "an order that is paid in part",
    order: { customOrder: { enabled: true }, madeToOrderDownPayment: { enabled: true, remainingAmount: 20_000 } },
    offers: ["Abonar"],
  },
  {
    what: "a parcel with a guide",
    order: { status: "shipped", shipping: { envios99: guide } },
    offers: ["Gestionar envío", "Enviar guia", "Ver guía", "Anular registro de guía"],
  },
  {
    what: "a guide that was printed just now",
    order: { shipping: { envios99: guide } },
    changes: { printedGuides: [" 77 "] },
    offers: ["Gestionar envío", "Enviar guia", "Ver guía", "Marcar como pendiente de imprimir"],
  },
])("$what offers $offers besides the usual", ({ order, changes, offers }) => {
  const customers = [{ id: "c1", phone: "3001234567" }];
  // The same customer is passed for each row, but just the order with customerId c1 gets a chat,
  // as the others don't point to anyone with a phone.
  const labels = listLabels(order, { customers, ...changes });
  // Labels are split into the added and the usual ones, and each part is compared in its own
  // order. How the two parts interleave isn't checked here.
  expect(labels.filter((label) => !USUAL.includes(label))).toEqual(offers);
  // The buyer's money goes back with it: voided, the order would be gone and the money still here.
  const usual = offers.includes(REFUND) ? USUAL.filter((label) => label !== "Anular") : USUAL;
  expect(labels.filter((label) => USUAL.includes(label))).toEqual(usual);
});

test("what a person, a place or a page can't do isn't offered", () => {
  const nobody = { canManageOrders: false, canViewOrderProfit: false, canEditOrdersInCart: false };
  const permissions = { ...owner, ...nobody };
  const order = { ...transfer, marketplace: { provider: "mercadolibre" } };
  // All permissions are there, so the place takes away «Ver detalle» and the cancelled status
  // takes away «Anular» and «Anular registro de guía». The guide can still be sent and seen.
  expect(listLabels({ status: "anulado", shipping: { envios99: guide } }, { place: "detail" })).toEqual([
    "Enviar comprobante de compra",
    "Enviar guia",
    "Ver guía",
  ]);
  // The cart could take this order, so it is the permission that removes «Editar».
  // canViewOrderProfit accounts for the marketplace's entry and canManageOrders for «Anular».
  expect(listLabels(order, { place: "detail", permissions, hasEditTransaction: () => true })).toEqual([
    "Confirmar pago",
    "Rechazar",
    "Cancelar",
    "Enviar comprobante de compra",
  ]);
  // This order has a transfer to decide, yet a page that can only copy receipts offers nothing
  // else.
  expect(listLabels(order, { actions: { copyPurchaseReceipt: run } })).toEqual(["Enviar comprobante de compra"]);
});

test.each([
  { what: "an earlier sale", order: {}, isAsked: true },
  { what: "one that was made just now", order: { date: new Date().toISOString() }, isAsked: false },
  { what: "store credit", order: { paymentMethod: "Fiado" }, isAsked: false },
  { what: "what the cart can't take", order: {}, hasEditTransaction: () => false, isAsked: false },
])("whoever can't change $what asks to: $isAsked", ({ order, hasEditTransaction = () => true, isAsked }) => {
  const permissions = { ...owner, canEditOrdersInCart: false };
  // The row is spread last, so the case made just now replaces the earlier date with the present
  // moment but keeps the saleId.
  const earlier = { saleId: "v1", date: "2026-03-05", ...order };
  expect(listLabels(earlier, { permissions, hasEditTransaction }).includes("Pedir edición")).toBe(isAsked);
});

// Without canVoidSales, a debt of 9000 still leaves «Anular» without a note. Once 0 is owed, the
// entry stays but sends the person to an administrator.
test.each([
  { canVoidSales: true, owed: 0, says: undefined },
  { canVoidSales: false, owed: 9_000, says: undefined },
  { canVoidSales: false, owed: 0, says: "Pídelo a un administrador" },
])("with $owed owed of store credit, «Anular» says $says", ({ canVoidSales, owed, says }) => {
  const credit = { ...sold, paymentMethod: "Fiado", layawayRemainingBalance: owed };
  const entries = listOrderMenuEntries(credit, { ...context, permissions: { ...owner, canVoidSales } });
  expect(entries.find(({ label }) => label === "Anular")?.description).toBe(says);
});

test("what runs for an order isn't started again, and others go on", () => {
  // guidePrintedAt is what brings up the entry for the printing mark, since the shared context has
  // no printed guides. The paid, unconfirmed order brings the refund.
  const order = { ...sold, ...paidOnline, shipping: { envios99: { ...guide, guidePrintedAt: "2026-03-05" } } };
  const listBusy = (running: OrderMenuContext["running"]) =>
    listOrderMenuEntries(order, { ...context, running })
      .filter(({ isDisabled }) => isDisabled)
      .map(({ label }) => label);
  // Each task names this order, so its entry is disabled, and two of the labels change to say that
  // something is under way.
  expect(listBusy({ buyerPayment: "o1", guideReset: "o1", printMark: "o1", guideImage: "o1" })).toEqual([
    "Rechazar y devolver dinero",
    "Preparando guia...",
    "Anular registro de guía",
    "Marcando...",
  ]);
  // With another order's id three of the tasks leave this menu alone. The guide's picture still
  // blocks its entry, though the label stays «Enviar guia» because the picture being made isn't
  // this order's.
  expect(listBusy({ buyerPayment: "o2", guideReset: "o2", printMark: "o2", guideImage: "o2" })).toEqual([
    "Enviar guia",
  ]);
});

test("an entry hands its order to the page, with what was decided", () => {
  const order = { ...sold, ...transfer };
  for (const { label, open } of listOrderMenuEntries(order, context)) if (label === "Rechazar") open();
  // The decision travels as a value after the order, so the action's name alone wouldn't tell
  // rejecting from confirming.
  expect(run.mock.lastCall).toEqual(["decideCatalogTransfer", order, "reject"]);
});
