import { expect, test } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import { workAtOnce } from "../../core/runtime/slices";
import { toOrderDateKey } from "../../sales/records/orderDates";
import {
  getOrderAccountingChipLabel,
  getOrderDeliveryChipLabel,
  getOrderHeaderStatusLabel,
} from "../../sales/records/orderLabels";
import {
  createOrderFilter,
  createOrderFilterChoices,
  listFilterOptions,
  listPossibleRows,
  type OrderFilters,
  orderStatusChips,
} from "./orderFilters";
import { mergeAtOnce } from "./orderList";
import { createOrderSearch, writeMoment } from "./orderSearch";
import { getNextOrderSortMode, type OrderSortMode, sortOrders } from "./orderSorting";
import { listPendingOrders } from "./pendingOrderViews";

const noon = (day: number) => new Date(2024, 2, day, 12, 30).toISOString();
const profiles = [{ id: "p1", name: "Ana María" }];
const parcel = { enabled: true, amount: 9_000 };
const rows = mergeAtOnce({
  orders: [
    { id: "toSend", date: noon(5), status: "pending_shipping", shipping: parcel, paymentMethod: "Tarjeta" },
    { id: "onItsWay", date: noon(3), status: "pending_delivery", shippedAt: noon(4), paymentMethod: "Contra entrega" },
    { id: "arrived", date: noon(1), status: "delivered", shipping: parcel, updatedAt: noon(9), profileId: "p1" },
    { id: "dropped", date: noon(2), status: "cancelado", shipping: parcel, paymentMethod: "Efectivo" },
  ],
  sales: [
    {
      id: "sold",
      date: noon(4),
      paymentMethod: "Efectivo",
      orderNumber: "QV-77",
      buyerOrderNumber: "CAT-240304-AB1D",
      sellerName: "Luis",
      customerSnapshot: { name: "José Pérez", phone: "300 123 4467" },
      items: [{ name: "Café molido", variantName: "Libra", barcode: "7701234" }],
    },
    { id: "undated", status: "reversed", paymentMethod: "Nequi" },
  ],
  layaways: [],
});
const brought = { envios99: { provider: "99envios", guideNumber: "77", status: "delivered" } };

test.each([
  { what: "paid before", paymentMethod: "Nequi", says: ["Entregado", "Entregado"] },
  // Its money is still to be counted.
  { what: "paid at the door", paymentMethod: "Contra entrega", says: ["Contra entrega", "Enviado"] },
])("a parcel that was $what, and has arrived by its carrier's word, reads $says", ({ paymentMethod, says }) => {
  const [status, shippedAt] = [paymentMethod === "Nequi" ? "shipped" : "pending_delivery", noon(3)];
  const order = { id: "parcel", status, shippedAt, paymentMethod, shipping: brought };
  const [row] = mergeAtOnce({ orders: [order], sales: [], layaways: [] });
  if (!row) throw new Error("not listed");
  expect([getOrderHeaderStatusLabel(row.entry), getOrderDeliveryChipLabel(row.entry)]).toEqual(says);
});

const credit = { paymentMethod: "Fiado", layawayRemainingBalance: 0, paymentStatus: "paid", status: "paid" };
const names = (found: readonly { record: { id?: unknown } }[]) => found.map(({ record }) => record.id);

test.each<{ filters: Partial<OrderFilters>; found: string[] }>([
  { filters: {}, found: ["toSend", "onItsWay", "arrived", "sold"] },
  { filters: { chip: "pending_shipping" }, found: ["toSend"] },
  { filters: { chip: "pending_delivery" }, found: ["onItsWay"] },
  { filters: { chip: "delivered" }, found: ["arrived", "sold"] },
  { filters: { chip: "sent" }, found: ["onItsWay", "arrived"] },
  { filters: { chip: "canceled" }, found: ["dropped", "undated"] },
  { filters: { day: "2024-03-04" }, found: ["sold"] },
  { filters: { chip: "canceled", day: toOrderDateKey(new Date()) }, found: ["undated"] },
  { filters: { payment: "Contra entrega" }, found: ["onItsWay"] },
  { filters: { cashier: "Ana María" }, found: ["arrived"] },
])("$filters shows $found", ({ filters, found }) => {
  const all: OrderFilters = { chip: "all", day: "", cashier: "", payment: "", ...filters };
  expect(names(listPossibleRows(rows, all).filter(createOrderFilter(all, profiles)))).toEqual(found);
});

test.each<{ what: string; order: Fields; says: string[]; chips: string[] }>([
  { what: "was taken along", order: {}, says: ["Entregado", "Entregado", "Contabilizado"], chips: ["delivered"] },
  {
    what: "still has to be sent",
    order: { shipping: parcel },
    says: ["Pendiente de envío", "Pendiente", "Contabilizado"],
    chips: ["pending_shipping"],
  },
  {
    what: "is on its way",
    order: { shipping: parcel, shippedAt: noon(4) },
    says: ["Enviado", "Enviado", "Contabilizado"],
    chips: ["sent"],
  },
  {
    what: "was brought",
    order: { shipping: { ...parcel, deliveredAt: noon(5) } },
    says: ["Entregado", "Entregado", "Contabilizado"],
    chips: ["delivered", "sent"],
  },
  {
    what: "still has to be made",
    order: { customOrder: { enabled: true } },
    says: ["Pedido", "Pendiente", "Contabilizado"],
    chips: [],
  },
  {
    what: "made after that",
    order: {
      paidAt: noon(5),
      customOrder: { enabled: true, isCompleted: true, completedAt: new Date().toISOString() },
    },
    says: ["Pendiente de entrega", "Pendiente", "Contabilizado"],
    chips: ["pending_delivery"],
  },
  {
    what: "is owed again",
    order: { status: "con_saldo", paymentStatus: "partial", layawayRemainingBalance: 9_000, layawayPaidAmount: 1_000 },
    says: ["Pedido", "Pendiente", "Abono contabilizado"],
    chips: [],
  },
])("store credit that was paid off and $what says $says, and is under $chips", ({ order, says, chips }) => {
  const [row] = mergeAtOnce({ orders: [{ id: "credit", ...credit, ...order }], sales: [], layaways: [] });
  if (!row) throw new Error("not listed");
  const { entry } = row;
  expect([
    getOrderHeaderStatusLabel(entry),
    getOrderDeliveryChipLabel(entry),
    getOrderAccountingChipLabel(entry),
  ]).toEqual(says);
  expect(orderStatusChips.filter(({ includes }) => includes(row)).map(({ id }) => id)).toEqual(["all", ...chips]);
});

test("there is to choose from whoever sold, and from the usual payments with all others", () => {
  const follow = createOrderFilterChoices();
  const listOptions = (listed: typeof rows) => listFilterOptions(workAtOnce(follow(listed)), profiles);
  const options = {
    cashiers: ["Ana María", "Luis", "Sin perfil registrado"],
    payments: [...["Contra entrega", "Efectivo", "Fiado", "Mixto", "Nequi", "Sin método", "Tarjeta", "Transferencia"]],
  };
  expect(listOptions(rows)).toEqual(options);
  const withoutLuis = rows.filter(({ record }) => record.id !== "sold");
  expect(listOptions(withoutLuis).cashiers).toEqual(["Ana María", "Sin perfil registrado"]);
  expect(listOptions(rows)).toEqual(options);
});

test("what waits for the store, also where it only has to give the money back", () => {
  const soldOut = {
    id: "soldOut",
    status: "stock_unavailable",
    storeConfirmationState: "stock_unavailable",
    paymentStatus: "paid_pending_confirmation",
    catalogPayment: { sessionId: "c1", provider: "wompi", status: "approved" },
  };
  const returned = { ...soldOut, id: "returned", status: "canceled", storeConfirmationState: "rejected" };
  const paidOnline = mergeAtOnce({ orders: [soldOut, returned], sales: [], layaways: [] });
  const { shipping, delivery } = listPendingOrders([...rows, ...paidOnline]);
  expect([names(shipping), names(delivery)]).toEqual([["toSend", "soldOut"], ["onItsWay"]]);
});

test.each<{ mode: OrderSortMode; sorted: string[]; next: OrderSortMode }>([
  { mode: "recent", sorted: ["toSend", "sold", "onItsWay", "dropped", "arrived", "undated"], next: "oldest" },
  { mode: "oldest", sorted: ["undated", "arrived", "dropped", "onItsWay", "sold", "toSend"], next: "modifiedRecent" },
  { mode: "modifiedRecent", sorted: ["arrived", "toSend", "onItsWay", "sold", "dropped", "undated"], next: "recent" },
])("sorted by «$mode»", ({ mode, sorted, next }) => {
  expect(names(sortOrders(rows, mode))).toEqual(sorted);
  expect(getNextOrderSortMode(mode)).toBe(next);
});

const search = createOrderSearch();

test.each([
  { query: "jose efectivo", found: ["sold"] },
  { query: "3001234467", found: ["sold"] },
  { query: "qv77", found: ["sold"] },
  { query: "cat-240304-ab1d", found: ["sold"] },
  { query: "libra", found: ["sold"] },
  { query: "7701234", found: ["sold"] },
  { query: "5/3/2024", found: ["toSend"] },
  { query: "2024-03-05", found: ["toSend"] },
  { query: "05/03/2024", found: ["toSend"] },
  { query: "ana maria", found: ["arrived"] },
  { query: "pending", found: ["toSend", "onItsWay"] },
  { query: "Entregado", found: [] },
  { query: " -/ ", found: names(rows) },
])("«$query» finds $found", ({ query, found }) => {
  expect(names(search.find(rows, { text: query, profiles }))).toEqual(found);
});

test("an order is found by the name that its cashier has now", () => {
  expect(names(search.find(rows, { text: "lucia", profiles: [{ id: "p1", name: "Lucía" }] }))).toEqual(["arrived"]);
});

test.each([0, 9, 12, 23])("a moment at %i hours is written as people here write it", (hours) => {
  const moment = new Date(2024, 2, 5, hours, 4, 9);
  expect(writeMoment(moment)).toBe(moment.toLocaleString("es-CO").replace(/\s/g, " "));
});
