/*
 * Checks the flags that getAccessFlags derives from a store, a profile and the state of the
 * device. Each case names only the input that differs from a plain shop without a profile, and
 * only the flags it is about; the rest of the result isn't looked at.
 */
import { expect, test } from "vitest";
import { type AccessFlags, getAccessFlags } from "./accessFlags";

const shop = { id: "s1" };
const restaurant = { id: "s1", businessType: "restaurant", restaurant: { enabled: true } };
const cashier = { id: "p", name: "Caja 1", storeId: "s1", role: "sales" } as const;
/**
 * Given to a seller, whose role must outweigh the list: the flags come out false although the
 * matching permissions are there.
 */
const everything = ["finances", "inventory_edit", "orders", "settings_manage", "restaurant_orders_view"];

// discounts_approve is one of three permissions that set canManageStoreSettings, but
// canEditStoreSettings asks for settings_manage alone, hence true beside false in the second case.
test.each<{ who: string; input: Partial<Parameters<typeof getAccessFlags>[0]>; flags: Partial<AccessFlags> }>([
  {
    who: "a cashier who may see the finances",
    input: { profile: { ...cashier, permissions: ["finances"] } },
    flags: { canViewResults: true, canManageStoreSettings: false, canViewOrders: false, customOrdersEnabled: true },
  },
  {
    who: "a profile that only approves discounts",
    input: { profile: { ...cashier, permissions: ["discounts_approve"] } },
    flags: { canManageStoreSettings: true, canEditStoreSettings: false },
  },
  {
    who: "a profile that only sees the sales channels",
    input: { profile: { ...cashier, permissions: ["marketplaces_view"] } },
    flags: { canOpenAdministration: true, canManageStoreSettings: false, canManageSalesChannels: false },
  },
  {
    who: "the same in a restaurant, which has none",
    input: { store: restaurant, profile: { ...cashier, permissions: ["marketplaces_view"] } },
    flags: { canOpenAdministration: false },
  },
  {
    who: "a shop's seller, whatever the profile lists",
    input: { profile: { id: "p", name: "Caja 1", storeId: "s1", role: "seller", permissions: everything } },
    flags: { canViewResults: false, canEditInventory: false, canViewOrders: false, canManageCatalog: false },
  },
  {
    who: "a waiter",
    input: { store: restaurant, profile: { id: "p", name: "Caja 1", storeId: "s1", role: "seller", permissions: [] } },
    flags: { canCreateOrders: true, canUseOperations: false, customOrdersEnabled: false },
  },
  {
    who: "a restaurant's administrator",
    input: { store: restaurant, isMatrixAdmin: true },
    flags: { canUseOperations: true, canViewOrders: true, canManageCatalog: true, canCreateOrders: true },
  },
  { who: "a device before its store is loaded", input: { store: null }, flags: { inventoryEnabled: false } },
  {
    who: "the same device without a network",
    input: { store: null, isOnline: false },
    flags: { inventoryEnabled: true, suppliersAvailable: true },
  },
  {
    who: "a store that hides its custom orders",
    input: { store: { id: "s1", customOrdersModuleHidden: true } },
    flags: { customOrdersEnabled: false },
  },
])("$who", ({ input, flags }) => {
  // A case replaces whole values, so its store takes the place of shop altogether. With store
  // null, no inventory rows and a network, inventoryEnabled is false; isOnline false alone turns
  // it to true.
  const standard = { store: shop, profile: null, isMatrixAdmin: false, hasInventoryRows: false, isOnline: true };
  expect(getAccessFlags({ ...standard, ...input })).toMatchObject(flags);
});
