import {
  hasProfilePermission,
  isAdministratorProfile,
  mayTakeTableOrders,
  type PermissionHolder,
  type PermissionId,
} from "../../core/rules/permissions";

/** What the operations board asks about whoever works with it. */
export type OperationCapability =
  | "cashier"
  | "kitchen"
  | "tablesView"
  | "delivery"
  | "update"
  | "serve"
  | "collect"
  | "cancel"
  | "reopen"
  | "reprint"
  | "correct"
  | "accounts"
  | "shifts";

/** An empty map allows everything: it is the answer of a cloud that doesn't limit anybody. */
export type RestaurantOperationCapabilities = Partial<Record<OperationCapability, boolean>>;

export function isOperationAllowed(
  capabilities: RestaurantOperationCapabilities | undefined,
  capability: OperationCapability,
): boolean {
  if (!capabilities || Object.keys(capabilities).length === 0) return true;
  return capabilities[capability] === true;
}

/** Whether somebody may take off an order what the kitchen has run out of. Those who charge would have guests pay for it. */
export const mayRemoveMissingDish = (capabilities: RestaurantOperationCapabilities | undefined): boolean =>
  isOperationAllowed(capabilities, "correct") || isOperationAllowed(capabilities, "accounts");

/** The one rule for the cloud, and for a device that hasn't reached it yet. */
export function getOperationCapabilities(
  profile: PermissionHolder | null | undefined,
): Required<RestaurantOperationCapabilities> {
  const isAdministrator = isAdministratorProfile(profile);
  const has = (...permissions: PermissionId[]) =>
    isAdministrator || permissions.some((id) => hasProfilePermission(profile, id));
  const prepares = has("restaurant_orders_prepare", "restaurant_orders_update");
  const worksAtTill = has(
    "restaurant_accounts_manage",
    "restaurant_shifts_manage",
    "restaurant_orders_dispatch",
    "restaurant_orders_update",
  );
  return {
    // A cook finds the kitchen, and not the till's page first.
    cashier: worksAtTill || (has("restaurant_orders_view") && !prepares),
    kitchen: prepares || has("restaurant_orders_view"),
    tablesView: has(
      "restaurant_tables_view",
      "restaurant_tables_view_all",
      "restaurant_tables_manage",
      "restaurant_orders_serve",
      "restaurant_accounts_manage",
    ),
    delivery: has("restaurant_orders_dispatch"),
    update: prepares,
    serve: has("restaurant_orders_serve", "restaurant_orders_update"),
    collect: has("restaurant_accounts_manage"),
    cancel: has("restaurant_orders_cancel"),
    reopen: has("restaurant_orders_reopen"),
    reprint: has("restaurant_orders_reprint"),
    correct: has("restaurant_orders_correct"),
    accounts: has("restaurant_accounts_manage"),
    shifts: has("restaurant_shifts_manage"),
  };
}

/** Whether the profile serves the tables, or takes their orders. */
export const mayListTables = (profile: PermissionHolder | null | undefined): boolean =>
  getOperationCapabilities(profile).tablesView || mayTakeTableOrders(profile);
