/*
 * Runs restoreInventoryBackup against a test shop and checks what ends up in the account's shared
 * inventory. A JSON text goes through buildInventoryRestorePreview, the preview goes to the
 * restoration with a mocked shell, and the outcome is read back from the cloud and from the calls
 * that the shell received. The tests share one shop, one shell and one sign-in. The inventory and
 * the recorded calls are emptied before each test, but the sign-in carries over to the next.
 */
import "fake-indexeddb/auto";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { beforeEach, expect, test, vi } from "vitest";
import { letDeviceIn } from "../../../backend/testing/letDeviceIn";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { BackupShell } from "./backupShell";

const { backend, session, cloud } = await openTestShop();
/**
 * Static imports would run before the shop is opened, so the modules that work with the backend
 * are loaded only now.
 */
const { backendAuth } = await import("../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { restoreInventoryBackup } = await import("./restoreInventory");
const { buildInventoryRestorePreview } = await import("./restorePreview");

// placeProducts asks for this owner when it creates its CloudCopies, so it has to be set before
// the first restoration.
setAccountDataOwner(session.ownerUid);

/**
 * With satisfies, the functions keep their mock types, which the use of onProductsRestored.mock
 * further down needs.
 */
const shell = {
  storeId: "s1",
  storeName: "La Esquina",
  restaurantMode: false,
  canEdit: true,
  catalogCategories: [{ id: "own", name: "Panadería" }],
  variableTypes: ["Sabor"],
  readAllProducts: vi.fn(),
  isOtherStore: () => true,
  // Moves "sal" to the id "s1_sal", although its record in the cloud belongs to this very store.
  isBeingDeleted: (id: string) => id === "sal",
  createCategory: vi.fn(async (name: string) => ({ id: "new", name })),
  saveVariableTypes: vi.fn(async () => true),
  queueInventoryProductSync: vi.fn(async () => ({ queued: true })),
  onProductsRestored: vi.fn(),
  showNotification: vi.fn(),
} satisfies BackupShell;

beforeEach(async () => {
  vi.clearAllMocks();
  await cloud((account) => {
    // Ids such as "pan" and "te" occur in several tests. A leftover would count as already
    // restored, or as taken by another store.
    for (const [id] of account.list("inventory")) account.delete("inventory", id);
  });
});

/**
 * The preview is told that the store has no products, so it skips none as existing, and the
 * restoration itself has to find out what the cloud holds.
 */
const read = (products: object[], file: object = {}) =>
  buildInventoryRestorePreview(JSON.stringify({ type: "quorvi_inventory_backup", products, ...file }), "copia.json", {
    storeId: "s1",
    products: [],
  });
/**
 * The claims are passed as plain JSON in place of a signed ID token, a form that the Auth emulator
 * accepts.
 */
function signInAs(name: string) {
  const identity = JSON.stringify({ sub: name, email: `${name}@quorvi.test`, name, email_verified: true });
  return signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity));
}

const listProducts = () => cloud((account) => Object.fromEntries(account.list("inventory")));

test("restored products are news to every device, and take nothing from another store", async () => {
  await cloud((account) => {
    account.set("inventory", "te", { name: "Té", storeId: "s2", stock: 4 });
    account.set("inventory", "sal", { name: "Sal", storeId: "s1" });
  });
  const old = { updatedAt: "2020-01-01T00:00:00.000Z", localFirst: { pendingSync: true } };
  const photo = "data:image/png;base64,AA";
  const preview = read(
    [
      { id: "pan", name: "Pan", categoryId: "cat-1", ...old },
      { id: "te", name: "Té", categoryId: "cat-2", ...old },
      { id: "ron", name: "Ron", image: photo },
      { id: "sal", name: "Sal" },
    ],
    {
      categories: [
        { id: "cat-1", name: "panaderia" },
        { id: "cat-2", name: "Bebidas" },
      ],
      variableTypes: ["Aroma", "Sabor"],
    },
  );
  const before = new Date().toISOString();
  expect(await restoreInventoryBackup(shell, preview)).toBe(true);

  const { pan, te, s1_te } = await listProducts();
  expect(te).toEqual({ name: "Té", storeId: "s2", stock: 4 });
  // The file's "panaderia" matches the shop's "Panadería", so cat-1 becomes "own". "Bebidas" is
  // unknown there, so createCategory supplies "new" for cat-2.
  expect(pan).toMatchObject({ storeId: "s1", categoryId: "own", categoryName: "Panadería" });
  expect(s1_te).toMatchObject({ storeId: "s1", categoryId: "new", categoryName: "Bebidas" });
  // ISO times in UTC sort correctly as texts, so the file's time of 2020 would fail here.
  expect(String(pan?.updatedAt) >= before).toBe(true);
  expect(pan).not.toHaveProperty("localFirst");
  expect(shell.onProductsRestored).toHaveBeenCalledWith([
    expect.objectContaining({ id: "pan" }),
    expect.objectContaining({ id: "s1_te" }),
    expect.objectContaining({ id: "s1_sal" }),
  ]);
  // "ron" has its photo inside the file, so it goes through the queue and is absent from the list
  // given to onProductsRestored. The notification still counts all four.
  const queued = { mode: "create", product: expect.objectContaining({ id: "ron", image: photo }) };
  expect(shell.queueInventoryProductSync).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(queued));
  expect(shell.saveVariableTypes).toHaveBeenCalledWith(["Aroma", "Sabor"]);
  expect(shell.showNotification).toHaveBeenCalledWith(
    "Inventario mezclado: 4 producto(s) nuevo(s). Coincidencias conservadas sin cambios.",
  );
});

test("a store that gets another one's products has none of the units on its shelves, unless they come along", async () => {
  const preview = read([{ id: "pan", name: "Pan", stock: 9, variants: [{ name: "G", stock: 9 }] }], { storeId: "s2" });
  expect(preview.sourceStoreId).toBe("s2");
  await restoreInventoryBackup(shell, preview, { withStock: false });
  expect((await listProducts()).pan).toMatchObject({ stock: 0, variants: [{ name: "G", stock: 0 }] });
  // If it stayed, the second restoration would find it as already present and leave its stock at
  // 0.
  await cloud((account) => account.delete("inventory", "pan"));
  await restoreInventoryBackup(shell, preview, { withStock: true });
  expect((await listProducts()).pan).toMatchObject({ stock: 9, variants: [{ name: "G", stock: 9 }] });
});

test("confirmed again after a failure, what had arrived keeps what was sold of it since", async () => {
  // One more than the 400 that are read or written at once, so "p400" travels alone in a second
  // transaction. Deleting it below leaves the cloud as if that transaction had failed.
  const preview = read(Array.from({ length: 401 }, (_, place) => ({ id: `p${place}`, name: `P ${place}`, stock: 9 })));
  await restoreInventoryBackup(shell, preview);
  await cloud((account) => {
    account.update("inventory", "p0", { stock: 8 });
    account.delete("inventory", "p400");
  });
  vi.stubGlobal("navigator", { onLine: false });
  expect(await restoreInventoryBackup(shell, preview)).toBe(false);
  expect(shell.showNotification).toHaveBeenLastCalledWith("No se pudo restaurar la copia de inventario.", "error");
  vi.unstubAllGlobals();

  expect(await restoreInventoryBackup(shell, preview)).toBe(true);
  const products = await listProducts();
  expect(Object.keys(products)).toHaveLength(401);
  // "p0" was found in the cloud and isn't written again, so the sale stays. "p400" was missing and
  // comes back with the file's 9.
  expect([products.p0?.stock, products.p400?.stock]).toEqual([8, 9]);
  expect(shell.onProductsRestored.mock.lastCall?.[0]).toContainEqual(expect.objectContaining({ id: "p0", stock: 8 }));
});

test("products come back though, as they are sent, they fill more than the cloud takes at once", async () => {
  // As JSON, 30,000 ones take about 60,000 bytes, but the bound adds 30 bytes for each value,
  // which makes some 960,000 per product. Two fit into the 2,000,000 of a slice and a third
  // doesn't, so 18 products need nine transactions.
  const soldUnits = Array.from({ length: 30_000 }, () => 1);
  const preview = read(Array.from({ length: 18 }, (_, place) => ({ id: `p${place}`, name: `P ${place}`, soldUnits })));
  expect(await restoreInventoryBackup(shell, preview)).toBe(true);
  expect(Object.keys(await listProducts())).toHaveLength(18);
});

test("a device that was let into one store restores there, though it isn't told what others have", async () => {
  await cloud((account) => account.set("inventory", "te", { name: "Té", storeId: "s2" }));
  const { user } = await signInAs("luis");
  const profile = { id: "luis", storeId: "s1", permissions: ["inventory_edit"] };
  await letDeviceIn(backend, { ownerUid: session.ownerUid, deviceUid: user.uid, storeId: "s1", profile });
  const preview = read([
    { id: "pan", name: "Pan" },
    { id: "te", name: "Té" },
  ]);
  // This device is refused the record of "te" even when it reads it by itself. The refusal counts
  // as a taken id, hence "s1_te".
  expect(await restoreInventoryBackup(shell, preview)).toBe(true);
  expect(Object.keys(await listProducts()).sort()).toEqual(["pan", "s1_te", "te"]);
});

test("where another store has the groups that a recipe takes from, the dish takes from this store's own", async () => {
  // Without this, the restoration would run as the device that the previous test let into one
  // store.
  await signInAs("ana");
  await cloud((account) => account.set("inventory", "flours", { name: "Harinas", storeId: "s2" }));
  const recipe = [{ groupId: "flours", componentGroupId: "flours", componentId: "wheat", quantity: 1 }];
  // The dish comes before its group on purpose of the check: the moved ids are collected from all
  // products before the first recipe is changed, so the order in the file doesn't matter.
  const preview = read([
    { id: "pan", name: "Pan", componentGroupId: "flours", variants: [{ name: "G", componentRequirements: recipe }] },
    {
      id: "flours",
      name: "Harinas",
      inventoryItemType: "component_group",
      componentItems: [{ id: "wheat", stock: 9 }],
    },
  ]);
  await restoreInventoryBackup(shell, preview);
  expect(await listProducts()).toMatchObject({
    s1_flours: { storeId: "s1", componentItems: [{ id: "wheat", stock: 9 }] },
    pan: {
      componentGroupId: "s1_flours",
      variants: [{ componentRequirements: [{ groupId: "s1_flours", componentGroupId: "s1_flours" }] }],
    },
  });
});
