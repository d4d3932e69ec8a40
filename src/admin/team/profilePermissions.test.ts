import { expect, test } from "vitest";
import { isAdministratorProfile, permissionCatalog } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import {
  changeJob,
  changeRole,
  isIndispensable,
  layPermissions,
  listSelectablePermissions,
  mayEdit,
  type RoleAccess,
  resolveSavedAccess,
} from "./profilePermissions";

const owner = { role: "master", isOwner: true };
const restaurant = { id: "s1", businessType: "restaurant", restaurant: { enabled: true } };
const everything = permissionCatalog.map(({ id }) => id);

test.each([
  {
    store: { id: "s1" },
    what: "a shop",
    hidden: ["restaurant_tables_view", "catalog_manage"],
    shown: "inventory_edit",
  },
  { store: { id: "s1", catalogEnabled: true }, what: "a shop with a catalog", hidden: [], shown: "catalog_manage" },
  {
    store: { ...restaurant, inventoryEnabled: false },
    what: "a restaurant without an inventory",
    hidden: ["inventory_edit", "invoice_scanner_use", "invoice_scanner_manage"],
    shown: "restaurant_tables_view",
  },
])("in $what only what it uses can be given", ({ store, hidden, shown }) => {
  const selectable: string[] = listSelectablePermissions(owner, store);
  expect(selectable).toContain(shown);
  expect(selectable.filter((id) => hidden.some((name) => name === id))).toEqual([]);
});

test.each<{
  what: string;
  access: RoleAccess;
  editor?: object;
  restaurantMode?: boolean;
  isNew?: boolean;
  saved: object;
}>([
  {
    what: "nobody gives, or leaves to a colleague, what they don't have",
    access: { role: "sales", permissions: ["orders", "finances"] },
    editor: { role: "sales", permissions: ["profiles_manage", "orders"] },
    saved: { permissions: ["orders"], isMember: false },
  },
  {
    what: "work in all stores is given apart",
    access: { role: "sales", permissions: ["stores_manage_all", "orders"] },
    saved: { permissions: ["orders"], isMember: true },
  },
  {
    what: "a waiter can always take orders, and never see the finances",
    access: { role: "seller", permissions: ["finances", "chats"] },
    restaurantMode: true,
    saved: {
      permissions: ["restaurant_orders_create", "restaurant_tables_view", "restaurant_orders_serve", "chats"],
      isMember: false,
    },
  },
  {
    what: "a restaurant's new cashier can charge without anything ticked",
    access: { role: "sales", permissions: [] },
    restaurantMode: true,
    isNew: true,
    saved: expect.objectContaining({ permissions: expect.arrayContaining(["restaurant_accounts_manage", "finances"]) }),
  },
  {
    what: "one that was there keeps nothing",
    access: { role: "sales", permissions: [] },
    restaurantMode: true,
    saved: { permissions: [], isMember: false },
  },
])("$what", ({ access, editor = owner, restaurantMode = false, isNew, saved }) => {
  expect(resolveSavedAccess(access, editor, { restaurantMode, isNew })).toEqual(saved);
});

test("an administrator gets the administration with the role, and loses it with the role", () => {
  const cashier: RoleAccess = { role: "sales", permissions: ["orders"] };
  const administrator = changeRole(cashier, "master", everything);
  expect(administrator.permissions).toEqual(everything.filter((id) => id !== "stores_manage_all"));
  expect(changeRole(administrator, "sales", everything)).toEqual({ role: "sales", permissions: [] });
  expect(changeRole(cashier, "seller", everything)).toEqual({ role: "seller", permissions: ["orders"] });
  const withoutInventory = listSelectablePermissions(owner, { id: "s1", inventoryEnabled: false });
  expect(isAdministratorProfile(changeRole(cashier, "master", withoutInventory))).toBe(true);
  expect(isAdministratorProfile(changeJob(cashier, "admin", withoutInventory))).toBe(true);
});

test("whoever administers a restaurant isn't let into the other stores by that", () => {
  const cook: RoleAccess = { role: "sales", permissions: ["restaurant_orders_prepare"] };
  const administrator = changeJob(cook, "admin", everything);
  expect(administrator.permissions).toEqual(everything.filter((id) => id !== "stores_manage_all"));
  const member = { ...administrator, permissions: everything };
  expect(changeJob(member, "admin", everything).permissions).toEqual(everything);
});

test("a right that another device took back meanwhile isn't given again with the next one", () => {
  const before = ["orders", "finances"];
  expect(layPermissions(["orders", "finances", "chats"], before, ["orders"])).toEqual(["orders", "chats"]);
  expect(layPermissions(["finances"], before, [...before, "chats"])).toEqual(["finances", "chats"]);
});

test("somebody can always look after the team, and nobody takes over the owner's profile by a new PIN", () => {
  const person = (id: string, change: Partial<TeamProfile> = {}): TeamProfile => {
    return { id, storeId: "s1", name: id, role: "master", ...change };
  };
  const [ana, eva] = [person("ana", { isOwner: true }), person("eva")];
  const luis = person("luis", { role: "sales", permissions: ["profiles_manage"] });
  expect([ana, eva, luis].map((profile) => isIndispensable(profile, [ana, eva, luis]))).toEqual([true, false, false]);
  expect(isIndispensable(eva, [eva, luis])).toBe(true);
  expect(isIndispensable(eva, [eva, person("rita", { permissions: ["orders"] })])).toBe(true);
  expect([ana, eva, luis].map((editor) => mayEdit(editor, ana, [ana, eva, luis]))).toEqual([true, false, false]);
  expect([eva, luis].map((editor) => mayEdit(editor, eva, [eva, luis]))).toEqual([true, false]);
});
