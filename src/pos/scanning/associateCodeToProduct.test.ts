/*
 * Runs associateCodeToProduct against a local backend with a signed-in user, and checks what is
 * stored there as well as what the till and the cart are told. The setup depends on its order: the
 * backend starts, its address is put into the environment, the modules that use it are imported,
 * and the user signs in before a record is touched. The cloud records are written anew before each
 * test, and associate builds a new till for each call. Within a test, only the cloud remembers an
 * earlier call.
 */
import "fake-indexeddb/auto";
import { deleteApp } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";

/**
 * Port 0 lets the system pick a free port, so the address is known only once the backend runs.
 */
const backend = await startBackend({ port: 0 });
// Set before the dynamic imports below, so that a module that reads it while loading finds it.
// Static imports would be evaluated before this line.
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
const { firebaseApp } = await import("../../core/backend/firebaseApp");
const { backendAuth } = await import("../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { associateCodeToProduct } = await import("./associateCodeToProduct");

const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
const { user } = await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity));
// The owner is the same uid under which the helpers below write and read, so the code under test
// and the checks look at one account.
setAccountDataOwner(user.uid);
// The client is shut down before the backend that it talks to.
afterAll(async () => {
  await deleteApp(firebaseApp);
  await backend.close();
});

/**
 * An inactive code doesn't count as a code of the product, nor do its seven units: the soap still
 * takes its next code as its first.
 */
const hidden = { code: "OLD", quantity: 7, active: false };
/**
 * The till's copy counts three, while the cloud gets two before each test. The result shows which
 * of the two a count started from.
 */
const soap: InventoryProduct = { id: "soap", storeId: "store", name: "Jabón", stock: 3, barcodes: [hidden] };
const readSoap = () => withStore(backend, user.uid, (account) => account.get("inventory", "soap"));
beforeEach(() =>
  withStore(backend, user.uid, (account) => {
    account.set("stores", "store", { name: "La Esquina" });
    // Another till has sold one meanwhile.
    account.set("inventory", "soap", { ...soap, stock: 2 });
    // The shirt is declared further down. That works because this callback first runs with the
    // tests, after the whole module has been evaluated.
    account.set("inventory", "shirt", { ...shirt });
  }),
);
// Without this, the navigator that claims to be offline would stay so for the tests that follow.
afterEach(() => vi.restoreAllMocks());

const shirt: InventoryProduct = {
  id: "shirt",
  storeId: "store",
  name: "Camiseta",
  stock: 5,
  variants: [
    { id: "s", name: "S", stock: 3 },
    { id: "m", name: "M", stock: 2 },
  ],
};

/** As the dialog does it, in a till that still counts three. */
async function associate(code = "C-77", product = soap, variantId?: string) {
  const notices: string[] = [];
  const addProduct = vi.fn();
  const onCloudRecordsWritten = vi.fn();
  // The second code shows that only the question that was answered ends.
  const sale = createPosSaleStore({ unknownCodes: [code, "C-99"] });
  // What came back from a backup is sent before the code.
  const onProductNeededInCloud = async ({ id }: InventoryProduct) =>
    withStore(backend, user.uid, (account) => {
      // Only a missing record is written. One that the cloud has keeps its own count, which may be
      // newer than the till's.
      if (!account.get("inventory", id)) account.set("inventory", id, { ...product });
    });
  const actions = {
    onCloudRecordsWritten,
    onProductNeededInCloud,
    showNotification: (text: string) => notices.push(text),
  };
  const known = { id: "milk", name: "Leche", barcode: "C-1" };
  // Known to the till but not among the records written before each test, so the step above has to
  // create it in the cloud.
  const empty = { ...soap, id: "gone", stock: 0 };
  // The inventory in this store stays as it is given here, because onCloudRecordsWritten is a mock
  // that only records its calls.
  const shell = createStore(() => createTestShell({ data: { activeInventory: [known, soap, shirt, empty] }, actions }));
  await associateCodeToProduct({ sale, shell }, { addProduct }, code, product, variantId);
  return { notices, addProduct, onCloudRecordsWritten, unknownCodes: sale.getState().unknownCodes };
}

test("a product's first code stands on the units that it has, here, in the cloud and on other tills, and one is sold", async () => {
  const { addProduct, onCloudRecordsWritten, ...outcome } = await associate();
  expect(outcome).toEqual({ notices: [], unknownCodes: ["C-99"] });
  // Counted from the cloud's two: without an active code before it, the new one goes to barcode,
  // and the stock is max(2, 1) = 2.
  expect(await readSoap()).toMatchObject({ barcode: "C-77", barcodes: [hidden], stock: 2 });
  // The till makes the same change to its own copy, so here it is max(3, 1) = 3.
  const changed = expect.objectContaining({ id: "soap", barcode: "C-77", barcodes: [hidden], stock: 3 });
  expect(onCloudRecordsWritten).toHaveBeenCalledWith("inventory", [changed], "inventory-code-associated");
  expect(addProduct).toHaveBeenCalledWith(changed, { barcodeCode: "C-77", addonIds: [] });

  // The answer to the first try may have been lost.
  await associate();
  // The second try finds the code on the stored product and writes nothing. Counted again, it
  // would be a further code and make the stock 3.
  expect(await readSoap()).toMatchObject({ stock: 2 });
});

test("a unit of a product that has none by the books is there all the same, and can be sold", async () => {
  const { addProduct } = await associate("C-77", { ...soap, id: "gone", stock: 0 });
  // The books say 0, but somebody holds a unit: max(0, 1) = 1.
  expect(addProduct).toHaveBeenCalledWith(expect.objectContaining({ stock: 1 }), expect.anything());
});

// A code can already stand in barcode or in the list. In the first case barcode is kept; in the
// second it is still empty and takes the new code, which also gets its own entry.
test.each([
  { learned: { barcode: "C-1" }, barcode: "C-1" },
  { learned: { barcodes: [{ code: "C-1", quantity: 2 }] }, barcode: "C-77" },
])("a further code of a product with $learned is counted by itself", async ({ learned, barcode }) => {
  await withStore(backend, user.uid, (account) =>
    account.set("inventory", "soap", { ...soap, barcodes: [], ...learned }),
  );
  await associate();
  const barcodes = [...(learned.barcodes ?? []), expect.objectContaining({ code: "C-77", quantity: 1 })];
  // Both cases start from three units in the cloud, and the new one makes 3 + 1 = 4. The units
  // with codes of their own, at most 2 + 1 = 3, don't exceed that.
  expect(await readSoap()).toMatchObject({ barcode, barcodes, stock: 4 });
});

test("a unit of a product with variants joins one of them, where it can be sold and edited", async () => {
  const { addProduct } = await associate("C-88", shirt, "m");
  const stored = await withStore(backend, user.uid, (account) => account.get("inventory", "shirt"));
  const medium = { id: "m", name: "M", stock: 2, barcode: "C-88" };
  // The code is the first of size M, so it stands on the two units counted there. The product's
  // stock is summed anew from its variants, 3 + 2 = 5.
  expect(stored).toMatchObject({ stock: 5, variants: [shirt.variants?.[0], medium] });
  // A first code needs no entry with a quantity, neither on the variant nor on the product.
  expect(stored).not.toHaveProperty("variants.1.barcodes");
  expect(stored).not.toHaveProperty("barcodes");
  expect(addProduct).toHaveBeenCalledWith(expect.objectContaining({ stock: 5 }), {
    variantId: "m",
    barcodeCode: "C-88",
    addonIds: [],
  });
});

test("a unit joins a product that came back from a backup, and that the cloud had lost", async () => {
  await withStore(backend, user.uid, (account) => account.delete("inventory", "soap"));
  expect(await associate()).toMatchObject({ notices: [], unknownCodes: ["C-99"] });
  // The till's copy with its three units was put back first, so the count starts from 3 and not
  // from 2.
  expect(await readSoap()).toMatchObject({ barcode: "C-77", stock: 3 });
});

test("without a network nothing is said to be done, and the question stays", async () => {
  // The failure is logged on purpose; this only keeps it out of the test's output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const { addProduct, ...outcome } = await associate();
  expect(outcome).toMatchObject({
    notices: ["No se pudo asociar el código al producto"],
    unknownCodes: ["C-77", "C-99"],
  });
  // The sale comes after the write, so a failed write sells nothing.
  expect(addProduct).not.toHaveBeenCalled();
});

test("a code that came in meanwhile with another product stays that product's", async () => {
  // The till's own inventory has this code on the milk, so the function stops before it writes,
  // and ends the question.
  expect(await associate("C-1")).toMatchObject({
    notices: ["Ese código ya fue registrado en inventario."],
    unknownCodes: ["C-99"],
  });
  expect(await readSoap()).toMatchObject({ stock: 2 });
});
