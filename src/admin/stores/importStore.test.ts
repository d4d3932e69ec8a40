import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { importFromOtherStore } = await import("./importStore");

setAccountDataOwner(session.ownerUid);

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
const request = {
  sourceStoreId: "s1",
  targetStoreId: "s2",
  importInventory: true,
  importCustomers: true,
  personalizeInventory: false,
  selectedProductIds: new Set<string>(),
};

beforeEach(() =>
  cloud((account) => {
    for (const name of ["inventory", "customers"] as const) {
      for (const [id] of account.list(name)) account.delete(name, id);
      for (const [id, record] of Object.entries(sourceRecords[name]))
        account.set(name, id, { ...record, storeId: "s1" });
    }
  }),
);

const listImported = (name: "inventory" | "customers") =>
  cloud((account) => Object.fromEntries(account.list(name).filter(([, { storeId }]) => storeId === "s2")));

test("a new store gets products that can be sold there, and an attempt that is repeated brings nothing twice", async () => {
  await importFromOtherStore(request);
  const imported = await listImported("inventory");
  expect(Object.keys(imported)).toEqual(["s2_bread", "s2_flours", "s2_tea"]);
  const renamed = [{ ...recipe[0], groupId: "s2_flours", componentGroupId: "s2_flours" }];
  expect(imported.s2_bread).toMatchObject({
    componentGroupIds: ["s2_flours"],
    componentRequirements: renamed,
    importedFrom: "s1",
    variants: [{ componentRequirements: renamed }],
  });
  expect(imported.s2_bread).not.toHaveProperty("localFirst");
  expect(imported.s2_bread).not.toHaveProperty("updatedAtLocal");
  expect(Object.keys(await listImported("customers"))).toEqual(["s2_rosa"]);

  await cloud((account) => {
    account.update("inventory", "s2_tea", { stock: 1 });
    account.delete("inventory", "s2_bread");
  });
  await importFromOtherStore(request);
  expect(await listImported("inventory")).toMatchObject({ s2_bread: { name: "Pan" }, s2_tea: { stock: 1 } });
});

test.each([
  { selected: ["bread"], imported: ["s2_bread", "s2_flours"] },
  { selected: [], imported: [] },
])("of a choice of $selected come $imported", async ({ selected, imported }) => {
  const choice = { personalizeInventory: true, importCustomers: false, selectedProductIds: new Set(selected) };
  await importFromOtherStore({ ...request, ...choice });
  expect(Object.keys(await listImported("inventory"))).toEqual(imported);
  expect(await listImported("customers")).toEqual({});
});
