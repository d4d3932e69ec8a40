import { expect, test } from "vitest";
import {
  buildBusinessProfilePatch,
  getBusinessCapabilityPreset,
  needsBusinessOnboarding,
  resolveBusinessCapabilities,
} from "./businessCapabilities";
import { businessTypeDefinitions } from "./businessTypes";

const listOn = (capabilities: object) =>
  Object.entries(capabilities)
    .filter(([, isOn]) => isOn)
    .map(([id]) => id)
    .join(" ");

test.each([
  { store: {}, on: "inventory catalog suppliers weightSales wholesale madeToOrder" },
  { store: { businessType: "grocery" }, usePreset: true, on: "inventory catalog suppliers weightSales credit" },
  { store: { businessType: "beauty" }, usePreset: true, on: "inventory catalog suppliers" },
  {
    store: { inventoryEnabled: false, catalogEnabled: true, importsEnabled: true, cashierMode: true },
    on: "madeToOrder cashier",
  },
  {
    store: { customOrdersEnabled: true, customOrdersModuleHidden: true, wholesaleSalesEnabled: false },
    on: "inventory catalog suppliers weightSales",
  },
])("a store with $store uses $on", ({ store, usePreset, on }) => {
  expect(listOn(resolveBusinessCapabilities(store, { usePresetWhenMissing: usePreset }))).toBe(on);
});

test("a shop without inventory is stored without what needs it", () => {
  const capabilities = { ...getBusinessCapabilityPreset("warehouse"), inventory: false, credit: true };
  const patch = buildBusinessProfilePatch({ businessType: "warehouse", capabilities, store: {} });
  expect(patch).toMatchObject({
    inventoryEnabled: false,
    catalogEnabled: false,
    wholesaleSalesEnabled: false,
    importsEnabled: false,
    fiadosEnabled: true,
    customOrdersModuleHidden: true,
    businessOnboardingCompleted: true,
  });
  expect(patch).not.toHaveProperty("restaurant");
});

test("a store that becomes a restaurant starts anew, and one that was one keeps what was ready", () => {
  const capabilities = getBusinessCapabilityPreset("restaurant");
  const build = (store: object) => buildBusinessProfilePatch({ businessType: "restaurant", capabilities, store });
  const ready = { transactionalOrderingReady: true, selfOrderingEnabled: true, tables: 4 };
  const before = {
    businessType: "restaurant",
    restaurant: { ...ready, enabled: true, pilotVersion: "restaurant-orders-v1" },
  };
  expect(build(before).restaurant).toMatchObject({ ...ready, advancedOperationsEnabled: false });
  expect(build({ ...before, businessType: "retail" }).restaurant).toMatchObject({
    transactionalOrderingReady: false,
    selfOrderingEnabled: true,
    advancedOperationsEnabled: true,
  });
  expect(build({})).not.toHaveProperty("fiadosEnabled");
  expect(build({}).restaurant).toMatchObject({ selfOrderingEnabled: true, deliveryOrderingEnabled: false });
  expect(build({ restaurant: { selfOrderingEnabled: false } }).restaurant).toMatchObject({
    selfOrderingEnabled: false,
  });
});

test("only what is offered can be chosen, and only new stores are asked", () => {
  const capabilities = getBusinessCapabilityPreset();
  expect(() => buildBusinessProfilePatch({ businessType: "beauty", capabilities, store: {} })).toThrow(
    "Selecciona un tipo de negocio disponible.",
  );
  expect(needsBusinessOnboarding({ businessOnboardingVersion: 1 })).toBe(true);
  expect(needsBusinessOnboarding({ businessOnboardingVersion: "1" as unknown as number })).toBe(false);
  expect(needsBusinessOnboarding({})).toBe(false);
});

test("whoever reads that their kind of business comes later also reads which one to take until then", () => {
  const later = businessTypeDefinitions.filter(({ available }) => !available);
  expect(later.map(({ id, advice }) => [id, advice?.includes("Por ahora elige Comercio y productos")])).toEqual([
    ["beauty", true],
    ["services", true],
  ]);
});
