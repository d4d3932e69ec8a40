import type { StoreRecord } from "../../core/rules/accountRecords";
import {
  hasProfilePermission,
  mayAsStaff,
  type PermissionId,
  restaurantOperationPermissions,
} from "../../core/rules/permissions";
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
  const may = (...permissions: PermissionId[]) => (isMatrixAdmin && !sellerMode) || mayAsStaff(profile, ...permissions);

  const canUseOperations = restaurantMode && may(...restaurantOperationPermissions);
  const canManageStoreSettings = may("settings_manage", "profiles_manage", "discounts_approve");
  const canViewSalesChannels = may("marketplaces_view", "marketplaces_manage") || profile?.role === "master";
  // Until the store is loaded, the inventory shows only on a device that has products, or that can't load anything.
  const inventoryEnabled = store?.inventoryEnabled !== false && (store !== null || hasInventoryRows || !isOnline);

  return {
    restaurantMode,
    sellerMode,
    isMatrixAdmin,
    canUseOperations,
    canViewOrders: canUseOperations || may("orders", "orders_cancel"),
    canViewResults: may("finances"),
    canEditInventory: may("inventory_edit"),
    canManageStoreSettings,
    /** People who only look after the sales channels find nothing else there. */
    canOpenAdministration: canManageStoreSettings || (canViewSalesChannels && !restaurantMode),
    canEditStoreSettings: may("settings_manage"),
    canManagePayments: may("catalog_payments_manage"),
    canViewSalesChannels,
    canManageSalesChannels: may("marketplaces_manage") || profile?.role === "master",
    canManageCatalog: canManageStoreSettings || may("catalog_manage"),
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
