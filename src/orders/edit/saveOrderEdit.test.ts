/*
 * Edits an order that is paid at the door against the test shop's cloud, and checks what such an
 * edit leaves behind. A test stores the order and the soap's stock with keepOrder, opens the same
 * order with openDialog, saves it, and then reads the order, the stock and the log back from the
 * cloud. The spy in send is set anew before each test and lets calls through, so a test can either
 * see that nothing was sent or put a failure in its place. Orders are stored before the dialog
 * opens, because saving compares what was shown with what is stored.
 */
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { CashOnDeliveryEditDraft } from "../../pos/commit/corrections/cashOnDeliveryEdit";
import {
  buildCashOnDeliveryEditForm,
  updateCashOnDeliveryEditLine,
} from "../../pos/commit/corrections/cashOnDeliveryEditForm";
import { createTestShell } from "../../pos/testing/posShell";

/**
 * The shop is opened before the modules below are loaded. Static imports would be evaluated ahead
 * of this line, which is why these come in through import().
 */
const { cloud, session } = await openTestShop();
const { stockClient } = await import("../../core/backend/backendClients");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { beginOrderEdit, saveCashOnDeliveryOrderEdit } = await import("./saveOrderEdit");

setAccountDataOwner(session.ownerUid);

const cashier: TeamProfile = { id: "luis", storeId: "s1", name: "Luis", role: "sales" };
/**
 * The stock is 0 because the order below already holds the three soaps: giving one back has to
 * make it 1.
 */
const soap: InventoryProduct = { id: "soap", storeId: "s1", name: "Jabón", price: 10_000, cost: 6_000, stock: 0 };
/** An order that took the last three soaps. */
const order: OrderListEntry = {
  id: "o1",
  storeId: "s1",
  orderNumber: "QV-7",
  sourceType: "order",
  status: "pending_delivery",
  paymentMethod: "Contra entrega",
  paymentStatus: "pending_delivery",
  saleId: "",
  profileId: "luis",
  updatedAt: "2026-03-05T10:00:00.000Z",
  note: "Timbre dañado",
  shipping: { amount: 8_000, city: "Cali" },
  items: [{ id: "soap", productId: "soap", name: "Jabón", price: 10_000, cost: 6_000, quantity: 3 }],
  subtotal: 30_000,
  discountAmount: 3_000,
  discountPercent: 20,
  promotionCampaign: { id: "mothers-day" },
  total: 35_000,
};
/**
 * The same order before its goods have left the stock, so its three soaps are still counted in the
 * product's own figure.
 */
const waiting = { ...order, inventoryDispatch: { policyVersion: 1, stockApplied: false } };

/**
 * Taken before beforeEach puts a spy in its place, so that a test can still reach the real commit
 * from inside a mock.
 */
const commitInCloud = stockClient.commitInventoryMutation;
const watchSending = () => vi.spyOn(stockClient, "commitInventoryMutation");
let send: ReturnType<typeof watchSending>;

async function keepOrder(stored: OrderListEntry, product = soap) {
  // sourceType belongs to the row in the list, not to the stored record, so it is left out here.
  const { sourceType: _shownAs, ...record } = stored;
  await cloud((store) => {
    store.set("inventory", "soap", { ...product });
    store.set("orders", "o1", record);
  });
  // Only the product is put on the device here. The order that the first test finds in the local
  // database gets there through the save.
  await putLocalDbRecord("inventory", product);
}

beforeEach(async () => {
  await cloud((store) => {
    // listLogs reads the whole collection, and tests expect exactly one entry in it, so entries of
    // earlier tests have to go.
    for (const [id] of store.list("authorization_logs")) store.delete("authorization_logs", id);
  });
  await keepOrder(order);
  send = watchSending();
});
afterEach(() => vi.restoreAllMocks());

/** What a cashier sees of it, and changes. */
function openDialog(shown: OrderListEntry, change: Partial<CashOnDeliveryEditDraft>, inventory = [soap]) {
  const notices: string[] = [];
  const shell = createTestShell({
    data: { activeInventory: inventory, orders: [shown] },
    settings: { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, selectedProfile: cashier },
    actions: { showNotification: (text) => notices.push(text) },
  });
  // The attempt begins here and not in save, so calling save twice on one dialog sends the same
  // attempt again, as somebody who presses the button once more does.
  const edit = beginOrderEdit(shown, { ...buildCashOnDeliveryEditForm(shown), ...change });
  return { notices, save: () => saveCashOnDeliveryOrderEdit(shell, edit) };
}

/**
 * The second argument is for orders whose lines differ from the plain one. Without it the lines
 * come from the plain order, and the changed line would lose its campaign or its madeToOrder mark.
 */
const take = (quantity: number, { items } = buildCashOnDeliveryEditForm(order)) => ({
  items: updateCashOnDeliveryEditLine(items, 0, { quantity }),
});
const readCloud = (collection: string, id: string) => cloud((store) => store.get(collection, id));
const listLogs = () => cloud((store) => store.list("authorization_logs").map(([, log]) => log));

test("an order that took the last units gives one back, and stays an order with its campaign's discount", async () => {
  const { notices, save } = openDialog(order, { ...take(2), shippingCity: "Palmira" });
  expect(await save()).toBe(true);
  expect(notices).toEqual(["Pedido QV-7 actualizado sin crear venta."]);
  // Two soaps at 10.000 make 20.000. The campaign took 3.000 of 30.000, a tenth, so it now takes
  // 2.000, although discountPercent says 20. With 8.000 for shipping the total is 26.000.
  const changed = {
    status: "pending_delivery",
    saleId: "",
    total: 26_000,
    discountAmount: 2_000,
    editCount: 1,
    shipping: { city: "Palmira" },
    promotionCampaign: { id: "mothers-day" },
    orderNote: "Timbre dañado",
    editedByProfileName: "Luis",
  };
  expect(await readCloud("orders", "o1")).toMatchObject(changed);
  expect(await readCloud("inventory", "soap")).toMatchObject({ stock: 1 });
  expect(await getLocalDbRecord("orders", "o1")).toMatchObject(changed);
  expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 1 });
  // Neither a sale nor a movement of money may come of it, since the order hasn't been paid yet.
  expect(await cloud((store) => [...store.list("sales"), ...store.list("finances")])).toEqual([]);
  expect(await listLogs()).toMatchObject([
    { type: "order_only_edit", previousTotal: 35_000, nextTotal: 26_000, inventoryDeltaCount: 1, profileId: "luis" },
  ]);
});

test("of an order that came from the catalog, a changed line keeps its campaign and that campaign's price", async () => {
  // The campaign's 2.000 are already off the unit price of 8.000. Two of them and 8.000 for
  // shipping make 24.000, and discountAmount stays 0, or the same discount would count twice.
  const promoted = { price: 8_000, originalUnitPrice: 10_000, unitDiscountAmount: 2_000, promotionCampaignId: "june" };
  const items = buildCashOnDeliveryEditForm(order).items.map((line) => ({ ...line, ...promoted }));
  const ordered = { ...order, items, promotionCampaign: null, discountPercent: 0, discountAmount: 0 };
  await keepOrder(ordered);
  expect(await openDialog(ordered, take(2, buildCashOnDeliveryEditForm(ordered))).save()).toBe(true);
  const changed = { total: 24_000, discountAmount: 0, items: [{ ...promoted, quantity: 2 }] };
  expect(await readCloud("orders", "o1")).toMatchObject(changed);
});

test("what is being made for an order follows its new quantities", async () => {
  const items = buildCashOnDeliveryEditForm(order).items.map((line) => ({ ...line, madeToOrder: true }));
  const work = { enabled: true, statusId: "production", products: [{ id: "soap", name: "Jabón", quantity: 3 }] };
  const made = { ...order, items, customOrder: work };
  await keepOrder(made);
  const form = buildCashOnDeliveryEditForm(made);
  expect(await openDialog(made, take(2, form)).save()).toBe(true);
  // Only the quantity follows the line, from 3 to 2. The stage that the work had reached stays.
  const changed = { statusId: "production", products: [{ name: "Jabón", quantity: 2 }] };
  expect(await readCloud("orders", "o1")).toMatchObject({ customOrder: changed });
});

test("a parcel that goes to another city isn't sent to the one that it was quoted for", async () => {
  const customerSnapshot = { id: "eva", address: "Calle 5 # 1-2", city: "Cali" };
  const quoteRequest = { destino: { nombre: "CALI", codigo: "76001000" } };
  const envios99 = { provider: "99envios", quoteId: "q", quotedDestination: "calle 5 # 1-2|cali|", quoteRequest };
  const quoted = { ...order, customerSnapshot, shipping: { amount: 8_000, city: "Cali", envios99 } };
  await keepOrder(quoted);
  expect(await openDialog(quoted, { shippingCity: "Palmira" }).save()).toBe(true);
  // The quote keeps its id, but its destino is emptied, as it still named Cali.
  const shipping = { city: "Palmira", envios99: { quoteId: "q", quoteRequest: { destino: null } } };
  expect(await readCloud("orders", "o1")).toMatchObject({ shipping });
});

test("a typed discount takes the place of the campaign", async () => {
  await openDialog(order, { discountPercent: "5" }).save();
  const changed = await readCloud("orders", "o1");
  // 5 % of 30.000 is 1.500. The campaign is gone from the record altogether, and the adjustment of
  // free shipping is marked as none.
  const noted = { freeShippingAdjustment: { source: "none" } };
  expect(changed).toMatchObject({ discountPercent: 5, discountAmount: 1_500, ...noted });
  expect(changed).not.toHaveProperty("promotionCampaign");
});

test("an order that waits for its parcel takes no stock, and not more than there is", async () => {
  // Failures other than an EditRefusal are written to the console, which would clutter the test's
  // output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  // All 4 are free, and the order's 3 aren't added to them, since it never took them: 5 is too
  // many and 4 is just enough. Afterwards the stock is still 4.
  const stocked = { ...soap, stock: 4 };
  await keepOrder(waiting, stocked);
  const tooMany = openDialog(waiting, take(5), [stocked]);
  expect(await tooMany.save()).toBe(false);
  expect(tooMany.notices).toEqual(["Jabón no tiene stock suficiente en el inventario sincronizado."]);
  expect(send).not.toHaveBeenCalled();
  expect(await openDialog(waiting, take(4), [stocked]).save()).toBe(true);
  expect(await readCloud("inventory", "soap")).toMatchObject({ stock: 4 });
  expect(await listLogs()).toMatchObject([{ inventoryDeltaCount: 0 }]);
});

/**
 * The order's line names no variant, so it no longer fits a product that has them.
 */
const withVariants = { ...soap, variants: [{ id: "red", name: "Rojo", stock: 5 }] };

test.each<{ what: string; change: Partial<CashOnDeliveryEditDraft>; inventory?: InventoryProduct[]; says: RegExp }>([
  { what: "nothing in it", change: { items: [] }, says: /^El pedido debe conservar al menos un producto\.$/ },
  { what: "no variant", change: {}, inventory: [withVariants], says: /^Selecciona una variable valida para Jabón$/ },
  { what: "a discount of 25 %", change: { discountPercent: "25" }, says: /supera el límite de tu perfil/ },
  {
    what: "a price 30 % lower",
    change: { items: updateCashOnDeliveryEditLine(buildCashOnDeliveryEditForm(order).items, 0, { price: 7_000 }) },
    says: /supera el límite de tu perfil/,
  },
])("an order with $what isn't sent", async ({ change, inventory, says }) => {
  // A row without an inventory passes undefined, for which openDialog falls back to the plain
  // soap.
  const { notices, save } = openDialog(order, change, inventory);
  expect(await save()).toBe(false);
  expect(notices).toEqual([expect.stringMatching(says)]);
  expect(send).not.toHaveBeenCalled();
});

test("what another device changed since the dialog opened stays", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { notices, save } = openDialog(order, take(2));
  // The dialog holds the order as of 10:00, while the cloud now has it as of 11:00. The save must
  // leave both the note and the stock as they are.
  const elsewhere = { note: "Portería", updatedAt: "2026-03-05T11:00:00.000Z" };
  await cloud((store) => store.update("orders", "o1", elsewhere));
  expect(await save()).toBe(false);
  expect(notices).toEqual(["Este registro cambió en otro dispositivo. Actualiza y vuelve a intentarlo."]);
  expect(await readCloud("orders", "o1")).toMatchObject({ ...elsewhere, total: 35_000 });
  expect(await readCloud("inventory", "soap")).toMatchObject({ stock: 0 });
});

test("saved again after a lost answer, the change counts once", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { notices, save } = openDialog(order, take(2));
  // The commit reaches the cloud and only its answer is lost. The second save finds the log of the
  // same attempt and doesn't commit again, so editCount stays 1.
  send.mockImplementationOnce(async (request) => {
    await commitInCloud(request);
    throw Object.assign(new Error("unavailable"), { code: "unavailable" });
  });
  expect(await save()).toBe(false);
  expect(await save()).toBe(true);
  expect(notices).toEqual([expect.any(String), "Pedido QV-7 actualizado sin crear venta."]);
  expect(await readCloud("inventory", "soap")).toMatchObject({ stock: 1 });
  expect(await readCloud("orders", "o1")).toMatchObject({ editCount: 1 });
});
