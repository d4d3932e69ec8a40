import { hasProfilePermission, mayAsStaff, type PermissionId } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { mayApproveDiscounts } from "../../pos/sale/posDerived";

interface OrdersPageAccess {
  isMatrixAdmin: boolean;
  /** Stores without an inventory have none. */
  hasCart: boolean;
}

/** What the active profile may do with the orders it sees. */
export function getOrderPermissions(profile: TeamProfile, { isMatrixAdmin, hasCart }: OrdersPageAccess) {
  const isOwner = profile.isOwner === true;
  const may = (permission: PermissionId) => hasProfilePermission(profile, permission);
  return {
    canManageOrders: may("orders_cancel") || may("orders"),
    /** Whether the profile may void completed sales too. Others have to ask for it, as at the till. */
    canVoidSales:
      mayAsStaff(profile, "orders_cancel") ||
      mayApproveDiscounts({ selectedProfile: profile, sellerMode: profile.role === "seller" }),
    canViewOrderProfit: isOwner || isMatrixAdmin,
    canEditOrdersInCart: isMatrixAdmin && hasCart,
    canManageCatalogPayments: isMatrixAdmin || mayAsStaff(profile, "catalog_payments_manage"),
  };
}

export type OrderPermissions = ReturnType<typeof getOrderPermissions>;
