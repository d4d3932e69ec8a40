/*
 * Checks who may act under which profile: what unlocks it, what its permissions allow, what its
 * role is called, and whether one may leave it. The functions come from three modules, loaded
 * while the file runs, after a setting has been put in place. Every test calls them with plain
 * values or object literals, often with fields missing, so it also fixes what holds for incomplete
 * records.
 */
import { expect, test, vi } from "vitest";

// Must come before the imports below. Static imports would run ahead of this line, and the modules
// would be loaded without the stubbed list; hence `await import`.
vi.stubEnv("VITE_DEVELOPER_EMAILS", "Soporte@quorvi.co, ana@quorvi.co");
const { canExitCurrentProfile, getProfileRoleLabel, getTeamProfileRoleLabel, isDeveloperEmail } = await import(
  "./profiles"
);
const { hasProfilePermission, normalizeWaiterPermissions, togglePermissionInList } = await import("./permissions");
const { isValidCredential, sanitizeCredentialInput } = await import("./credentials");

// A mode that isn't known takes four digits too. The refused passwords each differ from the
// accepted one in a single point: no capital, no sign, or a line break inside.
test.each([
  ["1234", "pin4", true],
  ["1234", "pin6", false],
  ["123456", "pin6", true],
  ["1234", "unknown", true],
  ["Abcdefg1!", "password", true],
  ["abcdefg1!", "password", false],
  ["Abcdefgh1", "password", false],
  ["Abcd\nefg1!", "password", false],
])("%j unlocks a profile in the mode %s: %s", (text, mode, isValid) => {
  expect(isValidCredential(text, mode)).toBe(isValid);
});

test("a PIN field keeps digits only, a password field everything that fits", () => {
  expect(sanitizeCredentialInput("1-2 3a45", "pin4")).toBe("1234");
  // The blank at the start stays and counts: " a " has 3 characters, so 61 of the 80 letters fit
  // into 64.
  expect(sanitizeCredentialInput(` a ${"b".repeat(80)}`, "password")).toBe(` a ${"b".repeat(61)}`);
});

// A missing list and an empty one mean different things: only an administrator without the field
// may do everything. A list that is null gives nothing, so damage to a record never widens what
// its profile may do.
test.each([
  { who: "nobody", profile: null, may: false },
  { who: "the owner", profile: { isOwner: true, permissions: [] }, may: true },
  { who: "an administrator from before there were lists", profile: { role: "master" }, may: true },
  { who: "an administrator whose list is empty", profile: { role: "master", permissions: [] }, may: false },
  { who: "an administrator whose list is lost", profile: { role: "master", permissions: null }, may: false },
  { who: "a cashier with the permission", profile: { role: "sales", permissions: ["finances"] }, may: true },
  { who: "a seller without a list", profile: { role: "seller" }, may: false },
])("$who sees the finances: $may", ({ profile, may }) => {
  expect(hasProfilePermission(profile, "finances")).toBe(may);
});

// The defaults come first and aren't repeated when they are also wished for. Without them the
// order of the wishes stays, and "finances" is dropped all the same.
test("a waiter always has what waiting takes, and nothing of the office", () => {
  const wished = ["chats", "finances", "restaurant_tables_view"];
  const defaults = ["restaurant_orders_create", "restaurant_tables_view", "restaurant_orders_serve"];
  expect(normalizeWaiterPermissions(wished)).toEqual([...defaults, "chats"]);
  expect(normalizeWaiterPermissions(wished, { includeDefaults: false })).toEqual(["chats", "restaurant_tables_view"]);
});

test("a permission is given once, and taken away wholly", () => {
  const list = ["chats", "orders", "chats"];
  // `toBe` asks for the very same array: nothing is copied when the permission is already there,
  // and the older duplicate stays until it is taken away.
  expect(togglePermissionInList(list, "chats", true)).toBe(list);
  expect(togglePermissionInList(list, "chats", false)).toEqual(["orders"]);
  expect(togglePermissionInList(undefined, "chats", true)).toEqual(["chats"]);
});

// The last row shows the fallback for a role that has no label. In Spanish a shop calls it
// "Cajero", as the shared role labels do, while English has a word of its own.
test.each([
  { role: "seller", shop: ["Vendedor", "Salesperson"], restaurant: ["Mesero", "Server"] },
  { role: "sales", shop: ["Cajero", "Cashier"], restaurant: ["Caja", "Cashier"] },
  { role: "master", shop: ["Administrador", "Administrator"], restaurant: ["Administrador", "Administrator"] },
  { role: "kitchen", shop: ["Cajero", "Profile"], restaurant: ["Equipo", "Team"] },
])("a profile with the role $role is chosen as $shop, in a restaurant as $restaurant", ({ role, shop, restaurant }) => {
  const labels = (isRestaurant: boolean) =>
    (["es", "en"] as const).map((language) => getTeamProfileRoleLabel(role, isRestaurant, language));
  expect([labels(false), labels(true)]).toEqual([shop, restaurant]);
});

test("one leaves a profile only for another of the same store, and the owner none", () => {
  const cashier = { id: "luis", storeId: "s1", role: "sales" as const };
  const others = [cashier, { id: "ana", storeId: "s1", role: "master" as const }];
  expect(canExitCurrentProfile({ currentProfile: cashier, profiles: others })).toBe(true);
  expect(canExitCurrentProfile({ currentProfile: cashier, profiles: [cashier, { id: "eva", storeId: "s2" }] })).toBe(
    false,
  );
  // The role "master" is enough to be kept here, even without `isOwner`.
  expect(canExitCurrentProfile({ currentProfile: others[1], profiles: others })).toBe(false);
  // The home store goes before the store being worked in: colleagues are looked for in s1,
  // although this profile now stands in s2.
  const visitor = { ...cashier, storeId: "s2", homeStoreId: "s1" };
  expect(canExitCurrentProfile({ currentProfile: visitor, profiles: [visitor, others[1]] })).toBe(true);
});

// It takes both the business type, whatever its case and blanks, and the enabled setting. With the
// type "store" the same settings give a seller's label.
test("a seller is a waiter where there are tables", () => {
  const restaurant = { businessType: " Restaurant ", restaurant: { enabled: true } };
  expect(getProfileRoleLabel({ role: "seller" }, restaurant)).toBe("Mesero");
  expect(getProfileRoleLabel("seller", { ...restaurant, businessType: "store" })).toBe("Vendedor");
  expect(getProfileRoleLabel({ role: "kitchen" })).toBe("Cajero");
});

test("the back office opens for the listed addresses, however they are written", () => {
  // The stub has a blank before this address and the query has capitals and blanks around it;
  // neither counts. An empty address must match nothing, or an account without one would get in.
  expect(isDeveloperEmail(" ANA@quorvi.co ")).toBe(true);
  expect(isDeveloperEmail("eva@quorvi.co")).toBe(false);
  expect(isDeveloperEmail("")).toBe(false);
});
