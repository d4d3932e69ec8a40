/*
 * Lists the sample staff and turns each entry into a profile, with the role and permissions of its
 * preset.
 */
import { findRestaurantStaffPreset } from "../../../src/restaurant/staff/staffPresets";
import type { PlainRecord } from "../../firestore/values";

/** The restaurant's staff. Their profiles open with the sample stores' PIN. */
export const restaurantStaff = [
  { id: "fogon-mesero", name: "Camila", preset: "waiter" },
  { id: "fogon-cocina", name: "Chef Elkin", preset: "kitchen" },
  { id: "fogon-caja", name: "Caja del Fogón", preset: "cashier" },
] as const;

/**
 * `common` supplies the shared fields, including the PIN's hash. An unknown preset would give an
 * undefined role and no permissions. The permissions are copied, so no profile shares the preset's
 * array.
 */
export function createStaffProfiles(common: PlainRecord & { pinHash: string }): (PlainRecord & { id: string })[] {
  return restaurantStaff.map(({ id, name, preset }) => {
    const { role, permissions } = findRestaurantStaffPreset(preset) ?? {};
    return { ...common, id, name, role, permissions: [...(permissions ?? [])], securityMode: "pin4" };
  });
}
