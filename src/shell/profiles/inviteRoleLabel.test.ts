/*
 * Checks which Spanish label a profile gets from its role and permissions, one table row for each
 * case, with the language left at its default.
 */
import { expect, test } from "vitest";
import { getInviteProfileRoleLabel } from "./inviteRoleLabel";

test.each([
  { role: "master" as const, permissions: [], label: "Admin" },
  {
    role: "sales" as const,
    permissions: ["restaurant_orders_prepare", "restaurant_shifts_manage"],
    label: "Caja y cocina",
  },
  { role: "sales" as const, permissions: ["restaurant_orders_prepare"], label: "Cocina" },
  { role: "sales" as const, permissions: ["restaurant_orders_create", "restaurant_tables_view"], label: "Mesero" },
  { role: "seller" as const, permissions: [], label: "Mesero" },
  { role: "sales" as const, permissions: undefined, label: "Caja" },
])("a profile with $role and $permissions is called $label", ({ label, ...profile }) => {
  // The label is taken out of the row first, so the function gets just the role and the
  // permissions.
  expect(getInviteProfileRoleLabel(profile)).toBe(label);
});
