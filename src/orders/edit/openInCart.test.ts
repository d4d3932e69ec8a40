import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import { markRestored } from "../../local-first/recordStamps";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { OrderEditContext } from "./openInCart";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { createOrderEditOpener } = await import("./openInCart");

setAccountDataOwner(session.ownerUid);
const own = { storeId: "s1", orderNumber: "QV-7" };
const order: StoreRow = { ...own, id: "o1", status: "pending_shipping", paymentMethod: "Contra entrega" };
const sale: StoreRow = { ...own, id: "v1", paymentMethod: "Efectivo", items: [{ id: "soap" }], total: 9_000 };
const layaway: StoreRow = { ...own, id: "f1", orderId: "o2", status: "con_saldo", total: 9_000, items: [{}] };
const creditOrder: StoreRow = { ...own, id: "o2", sourceType: "layaway", paymentMethod: "Fiado" };

const noRecords = { sales: [] as StoreRow[], orders: [] as StoreRow[], layaways: [] as StoreRow[] };
let situation = { storeId: "s1", isAdministrator: true, financesClosedAt: "", ...noRecords };
const openInCart = vi.fn();
const showNotification = vi.fn();
const onRecordNeededInCloud = vi.fn(async () => {});
const onEditOrderInCart = createOrderEditOpener({
  readSituation: () => situation,
  openInCart,
  onRecordNeededInCloud,
  showNotification,
});

beforeEach(() => {
  vi.clearAllMocks();
  situation = { ...situation, isAdministrator: true, financesClosedAt: "", ...noRecords };
});

const getTransaction = () => openInCart.mock.lastCall?.[0].transaction;

test("an order without a sale is opened itself, and one with a sale as that sale", async () => {
  await onEditOrderInCart(order);
  expect(getTransaction()).toMatchObject({ id: "o1", transactionKind: "order", adminOrderEditSource: { id: "o1" } });

  situation.sales = [sale];
  await onEditOrderInCart({ ...order, saleId: "v1", customerName: "Eva" });
  expect(getTransaction()).toMatchObject({
    id: "v1",
    persistedSaleId: "v1",
    transactionKind: "sale",
    orderId: "o1",
    customerName: "Eva",
    total: 9_000,
    items: [{ id: "soap" }],
    adminOrderEditSource: { id: "o1", status: "pending_shipping", saleId: "v1" },
  });
});

test("a sale that no order shows is opened itself, though its row has another id", async () => {
  situation.sales = [sale];
  await onEditOrderInCart({ ...sale, id: "sale-v1", saleId: "v1", sourceType: "sale", status: "delivered" });
  expect(getTransaction()).toMatchObject({ id: "v1", persistedSaleId: "v1", adminOrderEditSource: { id: "v1" } });
  expect(getTransaction()).not.toHaveProperty("orderId");
});

test("strangers that drew an order's number stay as they are", async () => {
  const stranger = { clientMutationId: "m2" };
  situation.sales = [{ ...sale, ...stranger }];
  situation.layaways = [{ ...layaway, ...stranger, orderId: "" }];
  await onEditOrderInCart({ ...order, clientMutationId: "m1" });
  expect(getTransaction()).toMatchObject({ id: "o1", transactionKind: "order" });
});

test("store credit is found by its order, in the cloud where the device has neither", async () => {
  await cloud((store) => {
    store.set("layaways", "f1", layaway);
    store.set("orders", "o2", { ...creditOrder, customerName: "Eva" });
  });
  const context: OrderEditContext = { transactionKind: "layaway" };
  await onEditOrderInCart({ id: "o2", paymentMethod: "Fiado" }, context);
  expect(getTransaction()).toMatchObject({
    transactionKind: "layaway",
    persistedLayawayId: "f1",
    persistedOrderId: "o2",
    customerName: "Eva",
    items: [{}],
    layawaySnapshot: { total: 9_000 },
    adminOrderEditSource: { id: "o2", layawayId: "f1", status: "con_saldo" },
  });
});

test("store credit that a change of its goods had settled is closed with the year in which it was paid", async () => {
  const settled = {
    status: "paid",
    paymentStatus: "paid",
    settledByOrderEdit: true,
    paidAt: "2026-11-20T15:00:00.000Z",
  };
  const paid = { ...creditOrder, ...settled, layawayRemainingBalance: 0 };
  situation.layaways = [{ ...layaway, ...settled, paidAmount: 9_000, remainingBalance: 0 }];
  situation.orders = [paid];
  await onEditOrderInCart(paid);
  expect(getTransaction()).toMatchObject({ id: "o2", persistedLayawayId: "f1" });

  openInCart.mockClear();
  situation = { ...situation, financesClosedAt: "2026-12-31T20:00:00.000Z" };
  await onEditOrderInCart(paid);
  expect(showNotification).toHaveBeenCalledWith(expect.stringMatching(/^Este fiado se pagó en un año/), "error");
  expect(openInCart).not.toHaveBeenCalled();
});

test("store credit that came back from a backup is opened as the cloud has it, once it is there", async () => {
  situation.layaways = [markRestored({ ...layaway, id: "f2", orderId: "o3" })];
  const shown = { ...creditOrder, id: "o3" };
  onRecordNeededInCloud.mockImplementationOnce(async () => {
    await cloud((store) => store.set("layaways", "f2", { ...layaway, orderId: "o3", total: 8_000 }));
    situation = { ...situation, orders: [shown] };
  });
  await onEditOrderInCart(markRestored(shown));
  expect(getTransaction()).toMatchObject({ id: "o3", persistedLayawayId: "f2", layawaySnapshot: { total: 8_000 } });
  expect(getTransaction()).not.toHaveProperty("localFirst");
});

test.each<{ what: string; opened: StoreRow; sales?: StoreRow[]; isAdministrator?: boolean; says: RegExp }>([
  { what: "by a cashier", opened: order, isAdministrator: false, says: /^Solo un administrador/ },
  { what: "that is over", opened: { ...order, status: "Anulado" }, says: /^Los pedidos anulados/ },
  { what: "with a guide", opened: { ...order, shipping: { guideNumber: "77" } }, says: /^Este pedido ya tiene guia/ },
  { what: "whose sale is missing", opened: { ...order, saleId: "v9" }, says: /^No se encontro la venta vinculada/ },
  {
    what: "whose sale was voided",
    opened: { ...order, saleId: "v1" },
    sales: [{ ...sale, status: "canceled" }],
    says: /^La venta vinculada esta anulada/,
  },
  {
    what: "whose credit is in no store of this device",
    opened: { ...order, id: "o9", orderNumber: "QV-9", paymentMethod: "Fiado" },
    says: /^No se encontró el fiado vinculado en la tienda activa/,
  },
])("an order $what isn't opened: $says", async ({ opened, sales = [], isAdministrator = true, says }) => {
  situation = { ...situation, isAdministrator, sales };
  await onEditOrderInCart(opened);
  expect(showNotification).toHaveBeenCalledWith(expect.stringMatching(says), "error");
  expect(openInCart).not.toHaveBeenCalled();
});
