/*
 * Submits forms against a small inventory held in memory and follows them through saving, logging,
 * notices and undo. The fake queue rebases each change onto the stored product and replaces it in
 * `inventory`, which the saver reads afresh on each call. The movement log is read back from a
 * stubbed `localStorage`. Undo is pressed through the action passed to the latest notice, so each
 * test depends on which notice came last.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { mergeMovementAdjustments } from "../../movements/movementAdjustments";
import { readInventoryMovementLog } from "../../movements/movementLog";
import { type ProductChange, rebaseProductEdit } from "../../sync/productChange";
import { createStockSaver } from "../saveStockChange";
import { type AddStockForm, openAddStockForm } from "./addStockForm";
import { type AddStockShell, submitAddStock } from "./submitAddStock";

const coffee: InventoryProduct = { id: "coffee", name: "Café", storeId: "s1", stock: 5, cost: 50, price: 100 };
const parts: InventoryProduct = {
  id: "parts",
  name: "Cocina",
  storeId: "s1",
  componentGroup: true,
  stock: 9,
  componentItems: [{ id: "bun", name: "Pan", stock: 9 }],
};
const burger: InventoryProduct = {
  id: "burger",
  name: "Hamburguesa",
  storeId: "s1",
  componentStockEnabled: true,
  componentGroupId: "parts",
  componentRequirements: [{ groupId: "parts", componentId: "bun", quantity: 2 }],
};

/** The inventory on the device. */
let inventory: InventoryProduct[];
const showNotification = vi.fn();
const askToOpen = vi.fn();
const queueComponentStockIntake = vi.fn(async () => ({ queued: true }));
/**
 * Stands in for the queue on the device. It declines unknown products and new ones, and otherwise
 * stores the rebased product.
 */
const queueInventoryProductSync = async (change: ProductChange) => {
  const stored = inventory.find(({ id }) => id === change.product.id);
  if (!stored || change.mode === "create") return { queued: false };
  // The intake reads this id from the saved product and logs its movements under it.
  const localFirst = { clientMutationId: change.lotIdPrefix };
  const product = { ...stored, ...rebaseProductEdit(stored, change), localFirst };
  // Puts a new object in the array instead of changing the old one, so the fixtures stay intact
  // for the next test.
  inventory = inventory.map((item) => (item === stored ? product : item));
  return { queued: true, product };
};
const keeper = { storeId: "s1", canEdit: true, queueInventoryProductSync };

beforeEach(() => {
  const stored = new Map<string, string>();
  // Each test gets a new map and so starts with an empty movement log. A missing key gives null,
  // as in a browser.
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  // Clears the recorded calls but keeps the implementations, so the component queue still accepts
  // by default.
  vi.clearAllMocks();
  inventory = [coffee, parts, burger, { id: "tea", name: "Té", storeId: "s1", barcode: "T" }];
});

function submit(product: InventoryProduct, typed: Partial<AddStockForm>, settings: Partial<AddStockShell> = {}) {
  // The saver gets a function, not the array, because an undo runs later and has to see the
  // inventory of that moment.
  const saveStockChange = createStockSaver(() => ({ ...keeper, inventory }));
  const services = { saveStockChange, queueComponentStockIntake, askToOpen, showNotification };
  const shell = { ...keeper, ...services, inventory, restaurantMode: false, profileId: "ana", profileName: "Ana" };
  const form = { ...openAddStockForm(product), quantity: "3", priceMode: "keep" as const, ...typed };
  return submitAddStock(product, form, { ...shell, ...settings });
}

/**
 * Coffee stays at index 0, as the fake queue keeps the order when it replaces a product.
 */
const readStock = () => inventory[0]?.stock;
/**
 * Presses the button of the latest notice and returns the promise of the undo, which the tests
 * await. It fails if that notice has no button.
 */
const undo = () => showNotification.mock.lastCall?.[2].onClick();
/** Returns what the report shows before the cloud has heard of anything. */
const tellMoved = () => {
  const told = mergeMovementAdjustments({ logged: readInventoryMovementLog("s1"), products: inventory });
  return told.map(({ difference }) => difference);
};

test("goods can be taken back for ten seconds, and the report of movements tells of both", async () => {
  expect(await submit(coffee, {})).toBe("added");
  expect(readStock()).toBe(8);
  expect(tellMoved()).toEqual([3]);
  expect(showNotification).toHaveBeenLastCalledWith(
    "Stock agregado",
    "success",
    expect.objectContaining({ label: "DESHACER", durationMs: 10_000 }),
  );
  await undo();
  expect(readStock()).toBe(5);
  // The reversal is a second entry that stands before the first, and the two add up to 0. The
  // original entry isn't removed.
  expect(tellMoved()).toEqual([-3, 3]);
  expect(showNotification).toHaveBeenLastCalledWith("Stock restaurado");
  const entry = { productId: "coffee", productNameSnapshot: "Café", profileName: "Ana" };
  expect(readInventoryMovementLog("s1")).toMatchObject([
    { ...entry, type: "manual_stock_entry_reversal", difference: -3, reference: "Deshacer entrada de stock" },
    { ...entry, type: "manual_stock_entry", difference: 3, reference: "Agregar stock" },
  ]);
});

test("a device that was full while goods were taken back offers it again", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const queue = vi.fn(queueInventoryProductSync);
  // This saver goes through a queue that can be made to fail once. After that failure the mock
  // falls back to the working queue, so the second press succeeds.
  const saveStockChange = createStockSaver(() => ({ ...keeper, inventory, queueInventoryProductSync: queue }));
  await submit(coffee, {}, { saveStockChange });
  queue.mockRejectedValueOnce(new DOMException("No room", "QuotaExceededError"));
  await undo();
  expect(showNotification.mock.lastCall?.slice(0, 2)).toEqual([expect.stringContaining("Intenta nuevamente"), "error"]);
  expect(readStock()).toBe(8);
  // This presses the button of the error notice, which replaced the first one.
  await undo();
  expect(showNotification).toHaveBeenLastCalledWith("Stock restaurado");
  expect(readStock()).toBe(5);
});

test("goods that have been sold from since aren't taken back", async () => {
  await submit(coffee, {});
  // A sale takes the 8 units to 7. The undo compares the stock with the 8 it left behind, finds a
  // difference and stops before it saves anything.
  inventory = inventory.map((item) => (item.id === "coffee" ? { ...item, stock: 7 } : item));
  await undo();
  expect(showNotification).toHaveBeenLastCalledWith(
    expect.stringContaining("El stock o sus precios cambiaron."),
    "error",
  );
  expect(readStock()).toBe(7);
});

test("finished units raise what they are made of, without a question about their price", async () => {
  // Each burger needs 2 buns, so 3 burgers bring in 6. The empty `priceMode` would lead to "price"
  // for an ordinary product.
  expect(await submit(burger, { priceMode: "" })).toBe("added");
  const updates = [expect.objectContaining({ groupId: "parts", stockDelta: 6 })];
  expect(queueComponentStockIntake).toHaveBeenCalledWith(expect.objectContaining({ quantity: 3, updates }));
  expect(readInventoryMovementLog("s1")).toMatchObject([
    { productId: "parts", componentId: "bun", difference: 6, reference: "Ingreso de producto compuesto" },
  ]);
  queueComponentStockIntake.mockResolvedValueOnce({ queued: false });
  expect(await submit(burger, {})).toBe("refused");
  expect(showNotification).toHaveBeenLastCalledWith("No se pudo guardar el ingreso de componentes.", "error");
});

test("nothing comes in for who may not edit, under another product's code, or before the price is said", async () => {
  expect(await submit(coffee, {}, { canEdit: false })).toBe("refused");
  expect(showNotification).toHaveBeenLastCalledWith("Tu perfil no puede editar inventario.", "error");
  // No price mode was chosen yet, so the question comes back without a notice. The next form has a
  // mode but lacks a valid amount, which also shows the message.
  expect(await submit(coffee, { priceMode: "" })).toBe("price");
  expect(await submit(coffee, { priceMode: "change", nextCost: "5" })).toBe("price");
  expect(showNotification).toHaveBeenLastCalledWith(expect.stringContaining("costo y un precio de venta"), "error");
  // Coffee has 5 units without a code. Unless the form accepts that, the outcome would be
  // "uncodedStock" and the check for the code's owner wouldn't be reached.
  expect(await submit(coffee, { code: "T", acceptsUncodedStock: true })).toBe("refused");
  expect(askToOpen).toHaveBeenCalledWith(inventory[3]);
  const variants = ["S", "M"].map((name) => ({ id: name, name, stock: 0, barcode: `7${name}` }));
  // Size S is chosen but the code is M's. Neither has units, so no question comes up before the
  // refusal.
  expect(await submit({ ...coffee, stock: 0, variants }, { variantId: "S", code: "7M" })).toBe("refused");
  expect(showNotification).toHaveBeenLastCalledWith(expect.stringContaining("asignado a una variable"), "error");
  expect(readStock()).toBe(5);
});
