/*
 * Checks the stock saver against a fake keeper whose queue accepts a change and hands its product
 * back. Tests swap parts of that keeper to provoke refusals and failures. Each saver has its own
 * flag for a save in progress, so tests create a new one rather than share it, while the queue
 * mock is shared and has its calls cleared after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { STOCK_EDIT_CONFLICT } from "../../goods/stock/stockEditConflict";
import type { ProductChange } from "../sync/productChange";
import { applyStockReceipt } from "../sync/stockReceipt";
import { createStockSaver } from "./saveStockChange";

const bread: InventoryProduct = { id: "bread", name: "Pan", storeId: "s1", stock: 5 };
const queueInventoryProductSync = vi.fn(async ({ product }: ProductChange) => ({ queued: true, product }));
const keeper = { storeId: "s1", canEdit: true, inventory: [bread], queueInventoryProductSync };
const addThree = ({ stock = 0 }: InventoryProduct) => ({ stock: stock + 3 });
afterEach(() => vi.clearAllMocks());

test("a change is made on the product as it is by now, and sent as a change of its stock", async () => {
  const saveStockChange = createStockSaver(() => keeper);
  // The caller's copy says 9, but the saver uses only its id and builds the patch from the
  // inventory's product: 5 + 3 gives 8, not 12.
  const { before, after } = await saveStockChange({ ...bread, stock: 9 }, addThree);
  expect([before.stock, after.stock]).toEqual([5, 8]);
  const [edit] = queueInventoryProductSync.mock.lastCall ?? [];
  expect(edit).toMatchObject({ mode: "edit", baseline: bread, lotIdPrefix: `stock-${after.stockAuditRevision}` });
});

test("the screen's next change waits until this one has ended, well or not", async () => {
  const saveStockChange = createStockSaver(() => keeper);
  // Not awaited yet: the saver sets its flag before it first waits, so the next call finds this
  // one in progress.
  const saving = saveStockChange(bread, addThree);
  await expect(saveStockChange(bread, addThree)).rejects.toThrow("Ya se está guardando un cambio de stock.");
  await saving;
  // This one fails after the flag was set, so the last call succeeds only if a failure releases
  // the flag too.
  await expect(saveStockChange({ ...bread, id: "gone" }, addThree)).rejects.toThrow("ya no está disponible");
  await expect(saveStockChange(bread, addThree)).resolves.toBeTruthy();
});

// Each row replaces part of the keeper, and "says" is a fragment of the message. A conflict passes
// through with its own text, while other queue failures become a request to try again.
test.each([
  { what: "who may not edit", with: { canEdit: false }, says: "Tu perfil no puede editar inventario." },
  { what: "another store's product", with: { storeId: "s2" }, says: "El producto ya no está disponible" },
  { what: "a full device", with: { queueInventoryProductSync: fail("QuotaExceeded") }, says: "Intenta nuevamente." },
  {
    what: "stock that another window sold",
    with: { queueInventoryProductSync: fail(STOCK_EDIT_CONFLICT) },
    says: "Cierra",
  },
])("$what gets a message for people", async ({ with: services, says }) => {
  // The saver logs queue failures that aren't conflicts, which would clutter the test's output.
  vi.spyOn(console, "error").mockReturnValue();
  await expect(createStockSaver(() => ({ ...keeper, ...services }))(bread, addThree)).rejects.toThrow(says);
});

test("a record that the cloud can't take is refused, and photos that wait for their upload don't count", async () => {
  const saveStockChange = createStockSaver(() => keeper);
  const grow = (image: string) => () => ({ variants: [{ name: "M", image }] });
  // The same number of characters is refused as plain text but accepted as an image's data URL,
  // which is left out before the size is measured.
  await expect(saveStockChange(bread, grow("x".repeat(921_600)))).rejects.toThrow("supera el tamaño permitido");
  await saveStockChange(bread, grow(`data:image/png;base64,${"A".repeat(921_600)}`));
});

test("what has come in every day for a year and is sold out can be received again", async () => {
  const createdAt = "2026-01-01T00:00:00.000Z";
  const describe = "x".repeat(200);
  // The ids alone come to more than 840,000 characters.
  const sold = Array.from({ length: 4_200 }, (_, day) => {
    return { id: `${day}-${describe}`, quantity: 5, remaining: 0, status: "depleted" as const, createdAt };
  });
  const inventory = [{ ...bread, stock: 0, stockLots: sold }];
  const lot = { id: "new", quantity: 3, remaining: 3, createdAt: "2027-01-01T00:00:00.000Z" };
  const saveStockChange = createStockSaver(() => ({ ...keeper, inventory }));
  // Old sold lots are left out only for measuring the size. The patch itself still carries the
  // whole list.
  const { before, patch } = await saveStockChange(bread, () => ({ stock: 3, stockLots: [...sold, lot] }));
  // Neither the device nor the cloud keeps them all.
  const { stock, stockLots } = applyStockReceipt(before, before, patch);
  // Of 4,201 lots 101 are left: the new one, in last place, and 100 that are sold out.
  expect([stock, stockLots?.length, stockLots?.at(-1)?.id]).toEqual([3, 101, "new"]);
});

/**
 * Returns a function, so the promise is rejected when the saver calls it and not while the table
 * is built, where nobody would handle it.
 */
function fail(message: string) {
  return () => Promise.reject(new Error(message));
}
