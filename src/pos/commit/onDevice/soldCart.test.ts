import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { listLocalDbRecords, putLocalDbRecord } from "../../../local-first/localDatabase";
import * as localTransaction from "../../../local-first/localTransaction";
import { createPosSaleStore } from "../../sale/posSaleState";
import { createTestShell } from "../../testing/posShell";
import { processSale } from "../processSale";
import { clearSoldCart, waitForSoldCart } from "./soldCart";

const coffee = { id: "coffee", cartKey: "coffee", name: "Café", price: 4_500, cost: 0, quantity: 1, manual: true };
const milk = { ...coffee, id: "milk", cartKey: "milk", name: "Leche" };
const LEFT = " Falta cobrar lo que queda en el carrito.";
const identity = { mark: "m1", orderNumber: "", startedAt: "" };

beforeEach(() =>
  putLocalDbRecord("sales", { id: "sale-m1", orderNumber: "QV-1", items: [coffee, { ...milk, quantity: 2 }] }),
);

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function openCounter(cart = [coffee]) {
  const notices: string[] = [];
  const sale = createPosSaleStore({ cart, identity, orderNote: "Sin bolsa" });
  const shell = createStore(() => createTestShell({ actions: { showNotification: (text) => notices.push(text) } }));
  return { sale, shell, notices };
}

test.each([
  { what: "is the sold one", cart: [coffee, milk], left: [], says: "" },
  {
    what: "holds more already",
    cart: [
      { ...coffee, quantity: 3 },
      { ...milk, cartKey: "oat" },
    ],
    left: [2, 1],
    says: LEFT,
  },
])("of a cart that $what, what was sold goes", async ({ cart, left, says }) => {
  const { sale, shell, notices } = openCounter(cart);
  clearSoldCart({ sale, shell });
  await waitForSoldCart();
  expect(notices).toEqual([`QV-1 ya quedó guardado en este dispositivo.${says}`]);
  expect(sale.getState().cart.map(({ quantity }) => quantity)).toEqual(left);
  expect(sale.getState()).toMatchObject({ identity: null, orderNote: "" });
});

test("a cart that may be sold is charged only once that is known, and not for what wasn't on the screen", async () => {
  const { sale, shell, notices } = openCounter([coffee, { ...milk, quantity: 3 }]);
  clearSoldCart({ sale, shell });
  await processSale({ sale, shell });
  expect(notices).toEqual([`QV-1 ya quedó guardado en este dispositivo.${LEFT}`]);
  expect(sale.getState()).toMatchObject({ cart: [{ name: "Leche", quantity: 1 }], isProcessing: false });
  expect(await listLocalDbRecords("sales")).toHaveLength(1);
});

test("a saved cart that another window shows, or a power cut has brought back, is sold once", async () => {
  const earlier = await listLocalDbRecords("sales");
  const chargeAgain = async () => {
    const { sale, shell, notices } = openCounter();
    shell.setState(({ settings }) => ({ settings: { ...settings, isOnline: false, cloudSyncEnabled: true } }));
    // A saved cart is a new sale each time it is loaded.
    sale.setState({ identity: null, loadedSavedCartId: "local-saved-cart-1", paymentMethod: "Efectivo" });
    await processSale({ sale, shell });
    expect(sale.getState().cart).toEqual([]);
    return notices.at(-1);
  };
  const [first, second] = await Promise.all([chargeAgain(), chargeAgain()]);
  const safe = /ya quedó guardado en este dispositivo\.$/;
  expect([first, second].filter((notice) => safe.test(notice ?? ""))).toHaveLength(1);
  expect(await chargeAgain()).toMatch(safe);
  expect(await listLocalDbRecords("sales")).toHaveLength(earlier.length + 1);
});

test("where the device's storage doesn't open, whoever charges hears of it and can try again", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(localTransaction, "readLocalDb").mockReturnValue(new Promise(() => {}));
  const { sale, shell, notices } = openCounter();
  clearSoldCart({ sale, shell });
  const charging = processSale({ sale, shell });
  await vi.advanceTimersByTimeAsync(12_000);
  await charging;
  expect(notices).toEqual(["Cierra Quorvi y ábrelo de nuevo. Tu carrito sigue ahí."]);
  expect(sale.getState()).toMatchObject({ cart: [coffee], isProcessing: false });
});
