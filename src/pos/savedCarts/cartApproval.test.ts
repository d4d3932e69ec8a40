/*
 * Plays a manager's and a cashier's till against one test cloud, to check that a discount a
 * manager puts aside with a cart lets a cashier charge that cart. openTill builds a till from its
 * own sale and shell stores and fills it from the cloud, which is how carts and approvals pass
 * between tills. takeUpCart opens another till and loads a cart that was saved before, so a test
 * has to save one first. The cases cover lower prices, copies, renewed approvals, deletion, and
 * carts that get no approval.
 */
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { CartLine } from "../../sales/records/cartLine";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import type { PosSettings, PosShell } from "../sale/posShell";
import { readSaleInCommit } from "../sale/saleInCommit";
import { createTestShell } from "../testing/posShell";
import { listSavedCarts } from "./savedCartLists";

/**
 * Static imports would run before this await, so the modules below are imported dynamically, once
 * the shop exists.
 */
const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { findSaleProblem } = await import("../commit/saleChecks");
const { recordOnlineSale } = await import("../commit/inCloud/recordOnlineSale");
const { deleteSavedCart } = await import("./deleteSavedCart");
const { loadSavedCartIntoCart } = await import("./loadSavedCart");
const { refreshCloudSavedCarts } = await import("./refreshSavedCarts");
const { saveCartAsSavedCart } = await import("./saveCartAsSavedCart");

setAccountDataOwner(session.ownerUid);
const { storeId, ownerUid: shippingOwnerUid } = session;
const cement: InventoryProduct = { id: "cement", storeId, name: "Cemento", price: 36_000, cost: 24_000, stock: 50 };
const fullPrice: CartLine = { ...cement, productId: "cement", price: 36_000, cost: 24_000, quantity: 10 };
/**
 * sellFor(30_000) records 6,000 off the original 36,000, about 16.7%.
 */
const sellFor = (price: number): CartLine => ({
  ...fullPrice,
  price,
  originalUnitPrice: 36_000,
  unitDiscountAmount: 36_000 - price,
});
const builder = { id: "ana", name: "Ana Ruiz" };
const manager: TeamProfile = { id: "marta", storeId, name: "Marta", role: "master" };
const cashier: TeamProfile = { id: "luz", storeId, name: "Luz", role: "sales" };

const list = (name: string) => cloud((store) => store.list(name).map(([, record]) => record));

beforeEach(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  // All tests share one cloud, so the goods go back to a stock of 50 and both lists are emptied
  // before each.
  await cloud((store) => {
    store.set("inventory", "cement", { ...cement });
    for (const name of ["saved_carts", "discount_requests"]) {
      for (const [id] of store.list(name)) store.delete(name, id);
    }
  });
});
// Also puts navigator.onLine back, or a test without a network would leave later ones offline.
afterEach(() => vi.restoreAllMocks());

/** A device of its own. */
async function openTill(
  selectedProfile: TeamProfile,
  state: Partial<PosSaleState> = {},
  settings: Partial<PosSettings> = {},
) {
  // A second till in the same test must not start with what the first one stored here.
  localStorage.clear();
  const notices: string[] = [];
  // nameSavedCart builds the cart's id from this mark. A mark shared by two tills would give their
  // carts the same id.
  const identity = { mark: `m${Math.random()}`, orderNumber: "", startedAt: "" };
  const sale = createPosSaleStore({ cart: [fullPrice], identity, selectedCustomer: builder, ...state });
  const shell = createStore<PosShell>((change) =>
    createTestShell({
      data: { activeInventory: [cement], activeCustomers: [builder] },
      settings: { activeStoreId: storeId, shippingOwnerUid, selectedProfile, ...settings },
      actions: {
        showNotification: (text) => notices.push(text),
        async onRefreshRecords(collection) {
          if (collection !== "discount_requests") return;
          // approveCart and removeSavedCart look for approvals in the shell's data, so the cloud's
          // requests have to be copied there.
          const discountRequests = (await list(collection)) as unknown as DiscountRequest[];
          change(({ data }) => ({ data: { ...data, discountRequests } }));
        },
      },
    }),
  );
  const stores = { sale, shell };
  await refreshCloudSavedCarts(stores);
  // Reads both stores at each call, so a check made after setState judges the changed cart.
  const readSale = () => readSaleInCommit(sale.getState(), shell.getState());
  return {
    sale,
    stores,
    notices,
    listCarts: () => listSavedCarts(sale.getState(), shell.getState().settings),
    findProblem: () => findSaleProblem(readSale()),
    charge: () => recordOnlineSale(stores, readSale()),
  };
}

/** Takes up the cart that was put aside first. */
async function takeUpCart(profile: TeamProfile) {
  const till = await openTill(profile, { cart: [] });
  // Once a copy exists the list holds two carts, and the last has to be the original, not the
  // copy.
  const savedCart = till.listCarts().at(-1);
  if (!savedCart) throw new Error("No cart was put aside.");
  loadSavedCartIntoCart(till.stores, savedCart);
  return { ...till, savedCart };
}

// One case lowers a unit price from 30,000 to 29,000, the other raises the discount on the whole
// cart from 15 to 20 percent.
test.each<{ what: string; agreed: Partial<PosSaleState>; lower: Partial<PosSaleState> }>([
  { what: "cement", agreed: { cart: [sellFor(30_000)] }, lower: { cart: [sellFor(29_000)] } },
  { what: "the whole cart", agreed: { discountPercent: 15 }, lower: { discountPercent: 20 } },
])("what the manager takes for $what passes at the cashier's till, once, and no less", async ({ agreed, lower }) => {
  await saveCartAsSavedCart((await openTill(manager, agreed)).stores);
  expect(await list("discount_requests")).toMatchObject([{ status: "approved", cashierId: "marta" }]);

  const till = await takeUpCart(cashier);
  expect(till.findProblem()).toBeUndefined();
  const asLoaded = till.sale.getState();
  till.sale.setState(lower);
  expect(till.findProblem()).toBeDefined();
  // setState merges into a new object, so asLoaded still holds the agreed prices and brings them
  // back.
  till.sale.setState(asLoaded);
  expect(await till.charge()).toBeDefined();
  // Charging removes the approval along with the cart, so it can't serve a second sale.
  expect([await list("saved_carts"), await list("discount_requests")]).toEqual([[], []]);
});

test("a till that wasn't updated finds the approval by the cart's request", async () => {
  await saveCartAsSavedCart((await openTill(manager, { cart: [sellFor(30_000)] })).stores);
  const { sale, savedCart, findProblem } = await takeUpCart(cashier);
  // Loading leaves the request id empty when it names the cart's own approval. Here the links are
  // swapped, so only the request id can lead to it.
  sale.setState({ loadedSavedCartId: "", loadedDiscountRequestId: savedCart.discountRequestId });
  expect(findProblem()).toBeUndefined();
});

test("an approval isn't one for the cart's copy, and is replaced and deleted with its cart", async () => {
  await saveCartAsSavedCart((await openTill(manager, { cart: [sellFor(30_000)] })).stores);
  await saveCartAsSavedCart((await takeUpCart(cashier)).stores);
  expect(await list("saved_carts")).toHaveLength(2);
  // approveCart gives the cashier's copy nothing, so only the manager's original carries a request
  // id.
  expect((await list("saved_carts")).filter(({ discountRequestId }) => discountRequestId)).toHaveLength(1);

  const { sale, stores, listCarts, savedCart } = await takeUpCart(manager);
  sale.setState({ cart: [fullPrice] });
  await saveCartAsSavedCart(stores, { updateLoadedSavedCart: true });
  // Full price needs no approval, yet approveCart renews one that exists, under the same id.
  // Otherwise the request for 30,000 would go on allowing that price.
  expect(await list("discount_requests")).toMatchObject([{ cartItems: [{ price: 36_000 }] }]);
  // Takes the cart from the list again, because savedCart predates the update and could be refused
  // as changed elsewhere.
  for (const cart of listCarts()) if (cart.id === savedCart.id) await deleteSavedCart(stores, cart);
  expect(await list("discount_requests")).toEqual([]);
});

// The second case stays within the cashiers' limit: 16.7% off against 20.
test.each<{ who: string; profile: TeamProfile; settings?: Partial<PosSettings>; isOnline?: boolean; says?: string }>([
  { who: "A cashier", profile: cashier },
  { who: "A manager whose price cashiers may give", profile: manager, settings: { cashierMaxDiscount: 20 } },
  {
    who: "A manager without a network",
    profile: manager,
    isOnline: false,
    says: "Pedido guardado localmente. Sus precios no quedaron aprobados para caja: guárdalo de nuevo con internet.",
  },
])("$who approves nothing by putting a cart aside", async ({ profile, settings, isOnline = true, says }) => {
  const { stores, notices } = await openTill(profile, { cart: [sellFor(30_000)] }, settings);
  // Goes offline only after openTill, whose refresh needs the cloud.
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(isOnline);
  expect(await saveCartAsSavedCart(stores)).toBe(true);
  if (says) expect(notices.at(-1)).toBe(says);
  expect(await list("discount_requests")).toEqual([]);
});
