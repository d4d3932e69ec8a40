/*
 * Checks what importFromOtherStore copies from store s1 to store s2, against a test shop with a
 * fake IndexedDB. Before each test the shared cloud is reset to the same two stores and source
 * records. The tests then run an import and look at the records that carry the target's storeId.
 * They cover renamed references, repeated and late attempts, chosen products, stock and
 * categories.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { openTestShop } from "../../local-first/testing/openTestShop";

/**
 * The shop is opened before the modules below are loaded. They are imported dynamically for that
 * reason: static imports would be hoisted and run first.
 */
const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
/**
 * Kept as a namespace object, because a test below replaces awaitCloudWrite on it.
 */
const awaitedWrites = await import("../../core/backend/awaitedWrites");
const { importFromOtherStore } = await import("./importStore");

setAccountDataOwner(session.ownerUid);

/**
 * Names its group in two fields, and both have to be renamed in a copy. Bread uses it at the top
 * level and inside a variant, so nested references are tested too.
 */
const recipe = [{ groupId: "flours", componentGroupId: "flours", componentId: "wheat", quantity: 1 }];
const sourceRecords = {
  inventory: {
    flours: { name: "Harinas", inventoryItemType: "component_group", componentItems: [{ id: "wheat", stock: 9 }] },
    bread: {
      name: "Pan",
      componentGroupIds: ["flours"],
      componentRequirements: recipe,
      updatedAtLocal: "2026",
      variants: [{ name: "Grande", componentRequirements: recipe }],
      localFirst: { pendingSync: true },
    },
    tea: { name: "Té", stock: 4 },
  },
  customers: { rosa: { name: "Rosa" }, "general-s1": { name: "General", isGeneralCustomer: true } },
};
/**
 * The base that tests spread and override. With personalizeInventory false, the empty selection
 * doesn't matter and the whole inventory comes.
 */
const request = {
  sourceStoreId: "s1",
  targetStoreId: "s2",
  importInventory: true,
  importStock: true,
  importCustomers: true,
  personalizeInventory: false,
  selectedProductIds: new Set<string>(),
};

const categories = [{ id: "drinks", name: "Bebidas" }];

// The tests share one cloud, so this also deletes the copies that an earlier test made in s2.
// Without that, a later import would find them and leave them alone.
beforeEach(() =>
  cloud((account) => {
    account.set("stores", "s1", { name: "La Esquina", catalogCategories: categories });
    account.set("stores", "s2", { name: "La Loma", catalogCategories: [] });
    for (const name of ["inventory", "customers"] as const) {
      for (const [id] of account.list(name)) account.delete(name, id);
      for (const [id, record] of Object.entries(sourceRecords[name]))
        account.set(name, id, { ...record, storeId: "s1" });
    }
  }),
);

/**
 * Source and copies lie in the same collection, and storeId tells them apart. Gives an object with
 * the record ids as keys.
 */
const listImported = (name: "inventory" | "customers") =>
  cloud((account) => Object.fromEntries(account.list(name).filter(([, { storeId }]) => storeId === "s2")));

test("a new store gets products that can be sold there, and an attempt that is repeated brings nothing twice", async () => {
  await importFromOtherStore(request);
  const imported = await listImported("inventory");
  // A copy's id is the target's id, an underscore and the source's id, so bread becomes s2_bread.
  // Ids that can be worked out again are what lets a repeated import recognize its own copies.
  expect(Object.keys(imported)).toEqual(["s2_bread", "s2_flours", "s2_tea"]);
  // Only the group's two ids change; componentId stays "wheat", since components keep their ids
  // inside the copied group.
  const renamed = [{ ...recipe[0], groupId: "s2_flours", componentGroupId: "s2_flours" }];
  expect(imported.s2_bread).toMatchObject({
    componentGroupIds: ["s2_flours"],
    componentRequirements: renamed,
    importedFrom: "s1",
    variants: [{ componentRequirements: renamed }],
  });
  // The source bread has both of these fields, so their absence shows that the import removes
  // them.
  expect(imported.s2_bread).not.toHaveProperty("localFirst");
  expect(imported.s2_bread).not.toHaveProperty("updatedAtLocal");
  // The general customer of s1 stays behind; only rosa is copied.
  expect(Object.keys(await listImported("customers"))).toEqual(["s2_rosa"]);

  // Imitates use between two attempts: tea goes from 4 units to 1, and bread is missing as if the
  // first attempt had not brought it.
  await cloud((account) => {
    account.update("inventory", "s2_tea", { stock: 1 });
    account.delete("inventory", "s2_bread");
  });
  await importFromOtherStore(request);
  // The second attempt brings the missing bread and leaves tea at 1; copying it again would have
  // put it back to 4.
  expect(await listImported("inventory")).toMatchObject({ s2_bread: { name: "Pan" }, s2_tea: { stock: 1 } });
});

test("an attempt that arrives late leaves what another device has imported and changed since", async () => {
  // Puts the other device's record into the cloud just before the import's own first write goes
  // ahead, after the import has decided to write. Later calls run the real function.
  const writing = vi.spyOn(awaitedWrites, "awaitCloudWrite").mockImplementationOnce(async (write) => {
    await cloud((account) => account.set("customers", "s2_rosa", { name: "Rosa Díaz", storeId: "s2" }));
    return write();
  });
  await importFromOtherStore({ ...request, importInventory: false });
  writing.mockRestore();
  // An exact comparison: neither the source's name nor an importedFrom field may have been merged
  // into the other device's record.
  expect(await listImported("customers")).toEqual({ s2_rosa: { name: "Rosa Díaz", storeId: "s2" } });
});

// Choosing bread also brings flours, because its recipe needs that group. An empty choice brings
// nothing, unlike an import without personalizing.
test.each([
  { selected: ["bread"], imported: ["s2_bread", "s2_flours"] },
  { selected: [], imported: [] },
])("of a choice of $selected come $imported", async ({ selected, imported }) => {
  const choice = { personalizeInventory: true, importCustomers: false, selectedProductIds: new Set(selected) };
  await importFromOtherStore({ ...request, ...choice });
  expect(Object.keys(await listImported("inventory"))).toEqual(imported);
  expect(await listImported("customers")).toEqual({});
});

/**
 * Has a quantity in each place the import must handle: the product, its pack barcode, a stock lot,
 * a count and a variant with a barcode of its own. A new stock field belongs here too.
 */
const shirt = {
  name: "Camisa",
  price: 50_000,
  stock: 12,
  barcode: "770",
  barcodes: [{ code: "771", quantity: 12 }],
  primarySupplierId: "maker",
  supplierIds: ["maker"],
  stockLots: [{ id: "may", remaining: 12 }],
  stockPriceLotActiveId: "may",
  stockCounts: { stock: { correction: -1, countedAt: "2026" } },
  variants: [{ id: "s", name: "S", stock: 12, barcodes: [{ code: "772", quantity: 5 }] }],
};
const flours = {
  name: "Harinas",
  inventoryItemType: "component_group",
  stock: 9,
  componentItems: [{ id: "wheat", stock: 9 }],
};

// Without stock, the 12 units, the 9 of wheat and the variant barcode's 5 all become 0 and the
// lots an empty list, while prices and codes stay.
test.each([
  { what: "none of its units", importStock: false, units: 0, lots: [], wheat: 0 },
  { what: "its units too", importStock: true, units: 12, lots: shirt.stockLots, wheat: 9 },
])("a store's copy has each product with all its codes, and $what", async ({ importStock, units, lots, wheat }) => {
  // Adds the shirt and replaces the flours from the common records, which have no stock of their
  // own at the group level.
  await cloud((account) => {
    account.set("inventory", "shirt", { ...shirt, storeId: "s1" });
    account.set("inventory", "flours", { ...flours, storeId: "s1" });
  });
  await importFromOtherStore({ ...request, importStock });
  const { s2_shirt: copy, s2_flours: group } = await listImported("inventory");
  expect(copy).toMatchObject({
    price: 50_000,
    stock: units,
    barcode: "770",
    barcodes: [{ code: "771", quantity: units }],
    stockLots: lots,
    variants: [{ id: "s", stock: units, barcodes: [{ code: "772", quantity: importStock ? 5 : 0 }] }],
  });
  // Checks for the key itself: without stock the counts have to be gone, not just empty.
  expect("stockCounts" in (copy ?? {})).toBe(importStock);
  // The new store buys it from suppliers of its own.
  expect([copy?.primarySupplierId, copy?.supplierIds]).toEqual([undefined, undefined]);
  expect(group).toMatchObject({ stock: wheat, componentItems: [{ id: "wheat", stock: wheat }] });
});

// The source's categories are taken over only by a store that has none. A store with its own keeps
// exactly those, without a merge.
test.each([
  { own: [], kept: categories },
  { own: [{ id: "shirts", name: "Camisas" }], kept: [{ id: "shirts", name: "Camisas" }] },
])("a store with the categories $own has $kept once products have come", async ({ own, kept }) => {
  // A function, because the categories are read twice: after an import without products and after
  // one with them.
  const readCategories = () => cloud((account) => account.get("stores", "s2")?.catalogCategories);
  await cloud((account) => account.update("stores", "s2", { catalogCategories: own }));
  await importFromOtherStore({ ...request, importInventory: false });
  // The first import brings customers only and must leave the categories as they were; they come
  // along with products.
  expect(await readCategories()).toEqual(own);
  await importFromOtherStore(request);
  // For arrays toMatchObject still requires the same length, so an added category would fail,
  // while extra fields on a category are allowed.
  expect(await readCategories()).toMatchObject(kept);
});
