/*
 * Draws small components that call useKeptSale, changes the sale store they get, and checks what
 * reaches the device's storage or comes back from it. Saving is driven by fake timers, a page-hide
 * event or a switch to another scope. The hook's module remembers the sale opened last, and that
 * memory outlives a test. Opening another scope in between therefore stands for a reload: the next
 * opening has to read the stored draft.
 */
import { act, useEffect } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { CartFields, PosSaleStore } from "../sale/posSaleState";
import { getCartDraftStorageKey, loadCartDraft, saveCartDraft } from "../storage/cartDraft";
import { useKeptSale } from "./useKeptSale";

const show = prepareTestPage();
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

/**
 * Hands over the store during every render, since a changed scope makes useKeptSale return the
 * former sale once before it renders again with the new one.
 */
function Counter({ scope, onOpen }: { scope: string; onOpen: (sale: PosSaleStore) => void }) {
  onOpen(useKeptSale(scope, "uid:s1:p1"));
  return null;
}

/**
 * Takes the last store that was handed over: an earlier one may belong to the scope drawn before.
 */
function open(scope: string): PosSaleStore {
  const opened: PosSaleStore[] = [];
  show(<Counter scope={scope} onOpen={(sale) => opened.push(sale)} />);
  const sale = opened.at(-1);
  if (!sale) throw new Error("The counter wasn't drawn");
  return sale;
}

const soap = { id: "soap", name: "Jabón", price: 3_000, cost: 0, quantity: 2 };

test("typing writes the sale a few times a second at most, and a page that hides writes it at once", () => {
  const sale = open("ana:s1:p1");
  const write = vi.spyOn(Storage.prototype, "setItem");
  // The first pending timer stays and later changes don't restart it. The write reads the state
  // when it fires, so four notes end in one save, of "Sin bolsa".
  for (const orderNote of ["S", "Si", "Sin", "Sin bolsa"]) act(() => sale.setState({ orderNote }));
  expect(write).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1_000);
  // For the device, and for this window.
  expect(write).toHaveBeenCalledTimes(2);
  expect(loadCartDraft("ana:s1:p1")).toMatchObject({ orderNote: "Sin bolsa" });

  // The search text isn't among the kept fields: the timer fires, finds those unchanged and
  // returns without saving, so the count stays at 2.
  act(() => sale.setState({ productSearch: "jabón" }));
  vi.advanceTimersByTime(1_000);
  expect(write).toHaveBeenCalledTimes(2);
  act(() => sale.setState({ cart: [soap] }));
  // No time passes after the change, so the draft can come only from the page-hide listener.
  window.dispatchEvent(new Event("pagehide"));
  expect(loadCartDraft("ana:s1:p1")).toMatchObject({ cart: [soap] });
});

const CounterWithGuest = ({ scope }: { scope: string }) => <Guest sale={useKeptSale(scope)} />;

/**
 * React runs a child's effects before its parent's, so this cart is set before keepSale
 * subscribes. The write that keepSale schedules at its start has to save it.
 */
function Guest({ sale }: { sale: PosSaleStore }) {
  useEffect(() => sale.setState({ cart: [soap] }), [sale]);
  return null;
}

test("a cart that ends here doesn't return in another window that still has it", () => {
  const sale = open("ana:s1:p7");
  act(() => sale.setState({ cart: [soap], identity: { mark: "m7", orderNumber: "", startedAt: "" } }));
  vi.advanceTimersByTime(1_000);
  const key = getCartDraftStorageKey("ana:s1:p7");
  // The session's copy plays the part of the other window, which still holds the cart under mark
  // "m7".
  const otherWindow = sessionStorage.getItem(key) ?? "";
  expect(otherWindow).toContain("Jabón");
  // The mark goes from "m7" to none, which makes the subscription note that cart as ended.
  act(() => sale.setState({ cart: [], identity: null }));
  vi.advanceTimersByTime(1_000);
  // Only the session's copy returns. Without the note of the ended mark, it would be read as an
  // open sale.
  sessionStorage.setItem(key, otherWindow);
  expect(loadCartDraft("ana:s1:p7")).toBeNull();
});

test("what another page brought along is kept too, though it was there before anything could change", () => {
  show(<CounterWithGuest scope="ana:s1:p4" />);
  vi.advanceTimersByTime(1_000);
  expect(loadCartDraft("ana:s1:p4")).toMatchObject({ cart: [soap] });
});

test("each person finds the sale that they were making, and nobody else's", () => {
  const first = open("ana:s1:p2");
  act(() => first.setState({ cart: [soap], quickCustomerOpen: true }));
  // No timer has to run here: leaving a scope cleans up keepSale, which writes at once. The open
  // customer form doesn't come back, as nobody was typing in it.
  expect(open("ana:s1:p3").getState()).toMatchObject({ cart: [], isDraftRestored: false });
  expect(open("ana:s1:p2").getState()).toMatchObject({
    cart: [soap],
    quickCustomerOpen: false,
    isDraftRestored: true,
  });
});

const order = { id: "o1", createdAt: "2026-03-01", inventoryReservationState: "reserved" };
const buyer = { id: "b1", name: "Eva", isCatalogOrderCustomerDraft: true, isPublicFormDraft: false };

// After a reload the order's id comes from linkOrder, laid over the stored fields: "o1" for a live
// order, the empty text for one marked as deleted.
test.each([
  { name: "is that order still, with the goods that are held for it", loaded: order, loadedCatalogOrderId: "o1" },
  {
    name: "closes nothing where it was deleted",
    loaded: { ...order, deletedLocalOnly: true },
    loadedCatalogOrderId: "",
  },
])("a buyer's order that a reload finds in the cart $name", ({ loaded, loadedCatalogOrderId }) => {
  const sale = open("ana:s1:p5");
  act(() => sale.setState({ cart: [soap], loadedCatalogOrder: loaded, loadedCatalogOrderId, selectedCustomer: buyer }));
  // Replaces the remembered sale, so that the next opening of p5 builds a new store from the
  // draft.
  open("ana:s1:p6");
  expect(open("ana:s1:p5").getState()).toMatchObject({
    cart: [soap],
    loadedCatalogOrder: loaded,
    loadedCatalogOrderId,
    selectedCustomer: buyer,
  });
});

test("what was loaded into the cart still lies where it came from after a reload, and only what was added since doesn't", () => {
  const reload = () => {
    open("ana:s1:p10");
    return open("ana:s1:p9");
  };
  const loaded = [{ ...soap, stock: 8 }];
  const sale = open("ana:s1:p9");
  act(() => sale.setState({ cart: loaded, cartAsLoaded: loaded, loadedSavedCartId: "c1" }));
  const reloaded = reload();
  const { cart, cartAsLoaded } = reloaded.getState();
  // Storage holds text, which can't tell that two fields were one array. The identity has to be
  // restored on reading, as it shows that the cart is unchanged.
  expect(cartAsLoaded).toBe(cart);
  act(() => reloaded.setState({ cart: [...cart, { ...soap, id: "salt" }] }));
  // The lists must also match in length: two lines in the cart, one in what was loaded.
  expect(reload().getState()).toMatchObject({ cart: [soap, { id: "salt" }], cartAsLoaded: [soap] });
});

const transferred = { paymentMethod: "Transferencia", financeWalletId: "bank-2" };

// The first draft names "bank-2" itself. The second has it only in the sale under correction,
// where readDraft looks when the draft has no account of its own.
test.each([
  { name: "a transfer", draft: { cart: [soap], ...transferred } },
  {
    name: "a corrected transfer, kept by an earlier version",
    draft: {
      cart: [soap],
      paymentMethod: "Transferencia",
      editingLayaway: { transactionKind: "sale", id: "s1", ...transferred },
    },
  },
])("$name still goes to its account after a reload", ({ draft }) => {
  saveCartDraft("ana:s1:p7", draft as Partial<CartFields>);
  expect(open("ana:s1:p7").getState()).toMatchObject(transferred);
  // Both cases use p7. Without this, the second would get the first one's store back and never
  // read its own draft.
  open("ana:s1:p8");
});

// A draft counts as restored by the lines in its cart, and here there are none.
test("a customer's name alone is no earlier sale: the next articles are their own", () => {
  saveCartDraft("ana:s1:p11", { customerSearch: "Eva" });
  expect(open("ana:s1:p11").getState()).toMatchObject({ customerSearch: "Eva", isDraftRestored: false });
});

test("a sale from an earlier version is taken over once", () => {
  saveCartDraft("uid:s1:p1", { cart: [soap] });
  const sale = open("invited:s1:p1");
  expect(sale.getState().cart).toHaveLength(1);
  act(() => sale.setState({ cart: [] }));
  open("invited:s1:p2");
  // Counter passes the former scope at every opening, so a draft left there could fill the emptied
  // cart again.
  expect(open("invited:s1:p1").getState().cart).toEqual([]);
});
