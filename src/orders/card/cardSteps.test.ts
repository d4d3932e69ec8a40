/*
 * Checks which steps an order's card offers and how a parcel's guide is described. Each row of the
 * first table lays some fields over a bare order, and the labels of the icons followed by those of
 * the buttons have to match. The second table runs shipments through describeEnvios99Shipment and
 * compares the title and the number of notes.
 */
import { expect, test } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { listCardButtons, listCardIcons } from "./cardSteps";
import type { OrderActions } from "./orderActions";
import { describeEnvios99Shipment } from "./orderShipment";

/**
 * Answers any property with a function that does nothing. Steps without an action are dropped, so
 * with this in place a label can only be absent because the step's own condition fails.
 */
const actions = new Proxy<OrderActions>({}, { get: () => () => {} });
const owner = {
  canManageOrders: true,
  canVoidSales: true,
  canViewOrderProfit: true,
  canEditOrdersInCart: true,
  canManageCatalogPayments: true,
};
/**
 * Without canManageOrders the cancelling icon goes, and without canEditOrdersInCart the card
 * itself may offer «Editar». The cashier's row depends on both.
 */
const cashier = { ...owner, canManageOrders: false, canEditOrdersInCart: false };

const atDoor = { paymentMethod: "Contra entrega" };
/**
 * With deliveryTypeApiId 1 the card offers «Generar guia». The row that changes it to 2 loses that
 * button but keeps the link for a guide made elsewhere.
 */
const quote = { provider: "99envios", quoteId: "q1", deliveryTypeApiId: 1 };
/**
 * Three rows start from this and differ just in status and storeConfirmationState, which is enough
 * to turn confirming into refunding. None of them offers to cancel.
 */
const paidOnline = {
  status: "pending_confirmation",
  storeConfirmationState: "pending",
  paymentStatus: "paid_pending_confirmation",
  catalogPayment: { provider: "wompi", sessionId: "s1" },
  shipping: { enabled: true },
};
/**
 * Its status alone would give «Completar entrega». Being paid beforehand is what changes the label
 * to «Marcar como entregado».
 */
const pickup = {
  source: "catalog_payment",
  paymentStatus: "paid",
  status: "pending_delivery",
  deliveryMode: "pickup",
  catalogPayment: { provider: "wompi", status: "approved" },
};

// The steps are the full list in order, icons first, so a row fails for a step too many as well as
// for one too few.
test.each<{ what: string; order: Partial<OrderListEntry>; permissions?: typeof owner; steps: string[] }>([
  { what: "paid and to be confirmed", order: paidOnline, steps: ["Confirmar pedido"] },
  {
    what: "paid and sold out",
    order: { ...paidOnline, status: "stock_unavailable", storeConfirmationState: "stock_unavailable" },
    steps: ["Rechazar y devolver dinero"],
  },
  {
    what: "paid and ordered anew",
    order: { ...paidOnline, status: "repeated", storeConfirmationState: "repeated" },
    steps: ["Rechazar y devolver dinero"],
  },
  {
    what: "to be sent",
    order: { status: "pending_shipping", shipping: { enabled: true } },
    steps: ["Anular pedido", "Marcar como enviado"],
  },
  {
    what: "to be sent and paid at the door, for a cashier",
    order: { ...atDoor, status: "pending_shipping" },
    permissions: cashier,
    steps: ["Enviado a entrega", "Editar"],
  },
  {
    what: "to be sent with a chosen carrier",
    order: { ...atDoor, status: "pending_shipping", shipping: { envios99: quote } },
    steps: ["Anular pedido", "Enviado a entrega", "Generar guia", "Guia generada fuera de Quorvi"],
  },
  {
    what: "to be sent to the carrier's office",
    order: { ...atDoor, status: "pending_shipping", shipping: { envios99: { ...quote, deliveryTypeApiId: 2 } } },
    steps: ["Anular pedido", "Enviado a entrega", "Guia generada fuera de Quorvi"],
  },
  {
    what: "on its way to the door",
    order: { ...atDoor, status: "pending_delivery" },
    steps: ["Anular pedido", "Completar entrega"],
  },
  {
    what: "sent off like a paid one, with its money still to come",
    order: { paymentMethod: "Efectivo", paymentStatus: "pending_delivery", status: "shipped", shippedAt: "2026-03-05" },
    steps: ["Anular pedido", "Enviado a entrega"],
  },
  {
    what: "paid and on its way",
    order: { paymentMethod: "Nequi", status: "shipped", shippedAt: "2026-03-05" },
    steps: ["Anular pedido", "Marcar como entregado"],
  },
  { what: "paid and to be fetched", order: pickup, steps: ["Anular pedido", "Marcar como entregado"] },
  {
    what: "delivered with a guide",
    order: { status: "delivered", shipping: { envios99: { ...quote, guideNumber: "77" } } },
    steps: ["Anular pedido", "Ver guía 99Envios"],
  },
  {
    what: "paid off on store credit, for who may not void it",
    order: { status: "delivered", paymentMethod: "Fiado", layawayRemainingBalance: 0 },
    permissions: { ...owner, canVoidSales: false },
    steps: [],
  },
  { what: "cancelled", order: { status: "anulado" }, steps: [] },
])("the card of an order $what offers $steps", ({ order, permissions = owner, steps }) => {
  // The row's fields are spread last, so its status replaces the empty one while id and sourceType
  // stay as given here.
  const shown: OrderListEntry = { id: "o1", sourceType: "order", status: "", ...order };
  const context = { permissions, actions };
  const labels = [...listCardIcons(shown, context), ...listCardButtons(shown, context)].map(({ label }) => label);
  expect(labels).toEqual(steps);
  // The same order on a page that can do nothing: even steps whose condition holds have to go,
  // because their run is undefined.
  expect(listCardIcons(shown, { permissions, actions: {} })).toEqual([]);
});

// Notes are compared by number, not by wording. Changing deliveryTypeApiId from 1 to 2 keeps the
// title and takes the count from 0 to 1.
test.each<{ shipment: Fields; title: string; notes: number }>([
  { shipment: quote, title: "Pendiente de generar guia", notes: 0 },
  { shipment: { ...quote, deliveryTypeApiId: 2 }, title: "Pendiente de generar guia", notes: 1 },
  { shipment: { ...quote, guideJobId: "j1", status: "queued" }, title: "Generando guia en segundo plano", notes: 1 },
  { shipment: { ...quote, guideNumber: "77", cancelManualRequired: true }, title: "Guia generada", notes: 1 },
  {
    shipment: { ...quote, statusLabel: "Sin respuesta", requiresProviderCheck: true },
    title: "Sin respuesta",
    notes: 1,
  },
])("a parcel's guide reads «$title»", ({ shipment, title, notes }) => {
  const described = describeEnvios99Shipment({
    id: "o1",
    status: "pending_shipping",
    shipping: { envios99: shipment },
  });
  expect(described?.title).toBe(title);
  expect(described?.notes).toHaveLength(notes);
});
