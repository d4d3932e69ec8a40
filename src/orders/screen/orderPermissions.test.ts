import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { getOrderPermissions } from "./orderPermissions";

test.each<{ profile: Partial<TeamProfile>; isMatrixAdmin?: boolean; may: string[] }>([
  { profile: {}, may: [] },
  { profile: { permissions: ["orders"] }, may: ["canManageOrders"] },
  { profile: { permissions: ["orders_cancel"] }, may: ["canManageOrders", "canVoidSales"] },
  { profile: { permissions: ["catalog_payments_manage"] }, may: ["canManageCatalogPayments"] },
  { profile: { role: "seller", permissions: ["catalog_payments_manage"] }, may: [] },
  {
    profile: {},
    isMatrixAdmin: true,
    may: ["canViewOrderProfit", "canEditOrdersInCart", "canManageCatalogPayments"],
  },
  {
    profile: { isOwner: true },
    isMatrixAdmin: true,
    may: ["canManageOrders", "canVoidSales", "canViewOrderProfit", "canEditOrdersInCart", "canManageCatalogPayments"],
  },
])("$profile may $may", ({ profile, isMatrixAdmin = false, may }) => {
  const permissions = getOrderPermissions(
    { id: "p1", storeId: "s1", name: "Ana", role: "sales", ...profile },
    { isMatrixAdmin, hasCart: true },
  );
  const held = Object.entries(permissions).filter(([, isHeld]) => isHeld);
  expect(held.map(([name]) => name)).toEqual(may);
});
