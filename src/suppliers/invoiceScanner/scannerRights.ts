import { hasProfilePermission, type PermissionId } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";

/** Returns what a profile may do with scanned invoices. */
export function getScannerRights(profile: TeamProfile | null, restaurantMode: boolean) {
  const may = (...oneOf: PermissionId[]) => oneOf.some((id) => hasProfilePermission(profile, id));
  const mayUse = may("invoice_scanner_use");
  return {
    openScanner: may("inventory_edit", "settings_manage", "invoice_scanner_use", "invoice_scanner_manage"),
    manageOriginals: may("settings_manage", "invoice_scanner_manage"),
    moveStock: may("inventory_edit"),
    // Restaurants fill their carts at the tables, so they can't prepare one here.
    prepareCart: mayUse && !restaurantMode,
    reconcileSale: mayUse,
    reconcileOrder: mayUse && may("orders"),
    bookFinances: may("finances"),
  };
}

export type ScannerRights = ReturnType<typeof getScannerRights>;
