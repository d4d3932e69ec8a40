import type { StoreRecord } from "../../core/rules/accountRecords";
import { hasProfilePermission, type PermissionId } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";

interface AccessInput {
  store: StoreRecord | null;
  /** The profile in use, chosen or not. */
  profile: TeamProfile | null;
  isMatrixAdmin: boolean;
  hasInventoryRows: boolean;
  isOnline: boolean;
}

/** What the profile in use may see and do in its store. Menus, pages and the sync centre all ask these. */
export type AccessFlags = ReturnType<typeof getAccessFlags>;

export function getAccessFlags({ store, profile, isMatrixAdmin, hasInventoryRows, isOnline }: AccessInput) {
  const restaurantMode = isRestaurantModeEnabled(store);
  const sellerMode = profile?.role === "seller";
  const has = (...permissions: PermissionId[]) => permissions.some((id) => hasProfilePermission(profile, id));
  const mayAsStaff = (...permissions: PermissionId[]) => !sellerMode && (isMatrixAdmin || has(...permissions));

  const canUseOperations =
    restaurantMode &&
    mayAsStaff(
      "restaurant_orders_view",
      "restaurant_orders_prepare",
      "restaurant_orders_update",
      "restaurant_accounts_manage",
      "restaurant_shifts_manage",
      "restaurant_orders_dispatch",
    );
  const canManageStoreSettings = mayAsStaff("settings_manage", "profiles_manage", "discounts_approve");
  // Before the store is loaded only a device that has products, or can't load anything, shows them.
  const inventoryEnabled = store?.inventoryEnabled !== false && (store !== null || hasInventoryRows || !isOnline);

  return {
    restaurantMode,
    sellerMode,
    isMatrixAdmin,
    canUseOperations,
    canViewOrders: canUseOperations || mayAsStaff("orders", "orders_cancel"),
    canViewResults: mayAsStaff("finances"),
    canEditInventory: mayAsStaff("inventory_edit"),
    canManageStoreSettings,
    canEditStoreSettings: mayAsStaff("settings_manage"),
    canManageCatalog: canManageStoreSettings || mayAsStaff("catalog_manage"),
    canCreateOrders:
      restaurantMode &&
      (isMatrixAdmin ||
        profile?.isOwner === true ||
        sellerMode ||
        has("restaurant_orders_create", "restaurant_orders_update", "orders")),
    inventoryEnabled,
    suppliersAvailable: inventoryEnabled,
    fiadosEnabled: !restaurantMode && store?.fiadosEnabled === true,
    importsAvailable: !restaurantMode && store?.importsEnabled === true,
    customOrdersEnabled:
      !restaurantMode && store?.customOrdersEnabled !== false && store?.customOrdersModuleHidden !== true,
    internalChatAvailable: store?.internalChatEnabled === true,
  };
}
