/*
 * Runs the duplication against a shell of mocks and checks what was queued, deleted and told to
 * the person. The tests share these mocks, so their calls are cleared after each one.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { duplicateProduct } from "./duplicateProduct";
import { getInventoryTexts } from "./inventoryTexts";

const queueInventoryProductSync = vi.fn(async () => ({ queued: true }));
const deleteProduct = vi.fn(async () => true);
const showNotification = vi.fn();
const shell = {
  storeId: "s1",
  texts: getInventoryTexts(false),
  queueInventoryProductSync,
  deleteProduct,
  showNotification,
};
const shirt: InventoryProduct = { id: "shirt", name: "Camisa", stock: 4, barcode: "770" };
// Only the recorded calls are dropped. The mocks go on answering as defined above, so the call
// counts below hold for one test.
afterEach(() => vi.clearAllMocks());

test("for ten seconds a copy can be taken back", async () => {
  await duplicateProduct(shirt, shell);
  const copy = expect.objectContaining({ name: "Copia de Camisa", storeId: "s1", stock: 0, barcode: "" });
  expect(queueInventoryProductSync).toHaveBeenCalledWith(expect.objectContaining({ mode: "create", product: copy }));
  // The skipped second argument is the kind of notification.
  const [message, , undo] = showNotification.mock.lastCall ?? [];
  expect([message, undo]).toMatchObject([
    "Producto duplicado: Copia de Camisa",
    { label: "DESHACER", durationMs: 10_000 },
  ]);
  // The device couldn't delete the copy, and has said so.
  deleteProduct.mockResolvedValueOnce(false);
  // This undo gets false from the deletion, so the only notification is still the one about the
  // copy.
  await undo.onClick();
  expect(showNotification).toHaveBeenCalledTimes(1);
  // The single false answer is used up, so the default true applies now.
  await undo.onClick();
  expect(deleteProduct).toHaveBeenCalledWith(copy);
  expect(showNotification).toHaveBeenLastCalledWith("Copia eliminada");
});

// Both texts are equally long, so the field decides, not the length.
test.each([
  { what: "a text that the cloud can't take", fields: { description: "x".repeat(921_600) }, isCopied: false },
  // The photo leaves the record before the record gets to the cloud.
  {
    what: "a photo that waits for its upload",
    fields: { image: `data:image/png;base64,${"A".repeat(921_600)}` },
    isCopied: true,
  },
])("$what: copied is $isCopied", async ({ fields, isCopied }) => {
  await duplicateProduct({ ...shirt, ...fields }, shell);
  expect(queueInventoryProductSync).toHaveBeenCalledTimes(isCopied ? 1 : 0);
  const refusal = "No se pudo duplicar: el producto contiene datos demasiado pesados.";
  if (!isCopied) expect(showNotification).toHaveBeenCalledWith(refusal, "error");
});
