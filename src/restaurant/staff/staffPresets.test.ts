/*
 * Checks that a job survives being turned into access and read back, and that the access handed
 * out stays within what is available.
 */
import { expect, test } from "vitest";
import { permissionCatalog } from "../../core/rules/permissions";
import {
  detectRestaurantStaffPreset,
  getRestaurantProfileRoleLabel,
  resolveRestaurantStaffPresetAccess,
  restaurantStaffPresets,
} from "./staffPresets";

/**
 * With the whole catalog on offer nothing is filtered out of a preset, so detection sees it
 * complete.
 */
const everything = permissionCatalog.map(({ id }) => id);

test.each(restaurantStaffPresets)("whoever is made $label is known as that", ({ id, label, englishLabel }) => {
  const access = resolveRestaurantStaffPresetAccess(id, everything);
  expect(detectRestaurantStaffPreset(access)).toBe(id);
  expect(getRestaurantProfileRoleLabel(access)).toBe(label);
  expect(getRestaurantProfileRoleLabel(access, "en")).toBe(englishLabel);
});

test("nobody gives more than they may", () => {
  const available = ["finances", "restaurant_orders_create", "chats"];
  expect(resolveRestaurantStaffPresetAccess("admin", available)).toEqual({ role: "master", permissions: available });
  // Of the three, only restaurant_orders_create is among the waiter's permissions.
  expect(resolveRestaurantStaffPresetAccess("waiter", available).permissions).toEqual(["restaurant_orders_create"]);
  // An unknown job falls back to the cashier's access, which includes finances but not the other
  // two.
  expect(resolveRestaurantStaffPresetAccess("unknown", available)).toEqual({
    role: "sales",
    permissions: ["finances"],
  });
});

test("an unknown role belongs to the team", () => {
  expect(getRestaurantProfileRoleLabel({ role: "host" })).toBe("Equipo");
});
