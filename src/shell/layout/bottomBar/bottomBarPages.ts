/*
 * Works out which pages a profile may place in the bottom bar. The restaurant flag picks one of
 * two tables of page ids, along with the matching labels; unavailable rows drop out and the rest
 * are described and given their dot. The order of the rows is the order in the picker, whereas the
 * bar's own order comes from the chosen ids.
 */
import { hasProfilePermission } from "../../../core/rules/permissions";
import type { NavTab, TabId } from "../../settings/tabIds";
import { describeTab, type MenuInput, restaurantLabels, shopLabels } from "../tabEntries";

type Page = [id: TabId, isAvailable: boolean];

/** Every page that the bottom bar can hold for this profile, with a dot where something waits. */
export function listBottomBarPages(input: MenuInput): NavTab[] {
  const { restaurantMode } = input.flags;
  const pages = restaurantMode ? listRestaurantPages(input) : listShopPages(input);
  const labels = restaurantMode ? restaurantLabels : shopLabels;
  return pages.flatMap(([id, isAvailable]) =>
    isAvailable ? [{ ...describeTab(id, labels, input), hasPendingDot: hasPendingDot(id, input) }] : [],
  );
}

/**
 * Point of sale and support are always available here, so a shop's list is never empty. The
 * catalog needs an explicit true, so a missing store leaves it out.
 */
function listShopPages({ flags, store }: MenuInput): Page[] {
  return [
    ["orders", flags.canViewOrders],
    ["inventory", flags.inventoryEnabled],
    ["suppliers", flags.suppliersAvailable],
    ["imports", flags.importsAvailable],
    ["pos", true],
    ["finances", flags.canViewResults],
    ["internalChat", flags.internalChatAvailable],
    ["fiados", flags.fiadosEnabled && flags.isMatrixAdmin],
    ["catalog", store?.catalogEnabled === true],
    ["customOrders", flags.canViewOrders && flags.customOrdersEnabled],
    ["support", true],
  ];
}

function listRestaurantPages({ flags, store, profile }: MenuInput): Page[] {
  return [
    ["restaurantHome", !flags.sellerMode],
    ["pos", flags.canCreateOrders],
    ["orders", flags.canUseOperations],
    ["inventory", flags.inventoryEnabled],
    ["suppliers", flags.suppliersAvailable],
    ["finances", flags.canViewResults],
    ["internalChat", flags.internalChatAvailable],
    ["catalog", store?.catalogEnabled === true],
    ["crm", flags.isMatrixAdmin || hasProfilePermission(profile, "customers_edit")],
    ["support", true],
  ];
}

function hasPendingDot(id: TabId, { flags, store, pending }: MenuInput): boolean {
  // Only an explicit false turns the dots off; a missing store or setting leaves them on.
  if (store?.mobileNavPendingDotsEnabled === false) return false;
  // In a restaurant the point of sale never gets a dot: with 2 in the buyers' inbox a shop shows
  // one, but here the count is replaced by 0.
  const waiting: Partial<Record<TabId, number>> = {
    orders: pending.orders,
    customOrders: pending.customOrders,
    pos: flags.restaurantMode ? 0 : pending.buyersInbox,
    inventory: pending.lowStockProducts,
  };
  // A page without an entry gives undefined, which counts as no dot, just as 0 does.
  return Boolean(waiting[id]);
}
