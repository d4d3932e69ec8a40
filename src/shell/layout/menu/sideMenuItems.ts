/*
 * Builds the side menu's entries from the access flags, the store, the profile and the pending
 * counts. Sellers get a short fixed list; for others a restaurant or shop list pairs each page
 * with a condition, and the pages that pass are described by describeTab. The order of the lists
 * is the default order, which orderMenuItems later changes to the person's own.
 */
import { hasProfilePermission } from "../../../core/rules/permissions";
import type { NavTab, TabId } from "../../settings/tabIds";
import { describeTab, type MenuInput, restaurantLabels, shopLabels } from "../tabEntries";

interface SideMenuInput extends MenuInput {
  /** The person signed in is one of Quorvi's makers. */
  isDeveloper: boolean;
}

/**
 * The extra part is spread over the described entry, so it can add a badge or a colour but not
 * change the name.
 */
type Entry = [id: TabId, isShown: boolean, extra?: Pick<NavTab, "badge" | "className">];

/**
 * The later keys win over shopLabels: "Carrito" becomes "Ventas" here, while sellers keep
 * "Carrito" because their branch uses shopLabels directly.
 */
const shopMenuLabels = {
  ...shopLabels,
  pos: ["Ventas", "Sales"],
  customOrders: ["Estado de encargos", "Custom order status"],
} as const;

/** The pages that this profile finds in the side menu, in the order in which nobody has changed anything yet. */
export function buildSideMenuItems(input: SideMenuInput): NavTab[] {
  const { restaurantMode, sellerMode } = input.flags;
  // Returns before the lists, so a seller's menu depends on the store's catalog setting and has no
  // badges or administration.
  if (sellerMode) {
    const labels = restaurantMode ? restaurantLabels : shopLabels;
    const ids = input.store?.catalogEnabled === true ? (["pos", "catalog"] as const) : (["pos"] as const);
    return ids.map((id) => describeTab(id, labels, input));
  }
  const entries = restaurantMode ? listRestaurantEntries(input) : listShopEntries(input);
  const labels = restaurantMode ? restaurantLabels : shopMenuLabels;
  // A hidden page yields an empty array, which flatMap removes.
  return entries.flatMap(([id, isShown, extra]) => (isShown ? [{ ...describeTab(id, labels, input), ...extra }] : []));
}

function listRestaurantEntries(input: SideMenuInput): Entry[] {
  const { flags, store, profile, pending } = input;
  return [
    ["restaurantHome", true],
    ["pos", flags.canCreateOrders],
    ["orders", flags.canUseOperations, { badge: pending.orders }],
    ["inventory", flags.inventoryEnabled],
    ["suppliers", flags.suppliersAvailable],
    ["catalog", store?.catalogEnabled === true && flags.canManageCatalog],
    ["crm", flags.isMatrixAdmin || hasProfilePermission(profile, "customers_edit")],
    ["finances", flags.canViewResults],
    ...listAdministrationEntries(input),
  ];
}

function listShopEntries(input: SideMenuInput): Entry[] {
  const { flags, store, pending } = input;
  // With 0 credits due the className is undefined and SideMenuItem falls back to its muted colour;
  // from 1 on, the entry turns red and its icon pulses.
  const { dueCredits } = pending;
  return [
    ["pos", true],
    ["orders", flags.canViewOrders, { badge: pending.orders }],
    ["customOrders", flags.canViewOrders && flags.customOrdersEnabled, { badge: pending.customOrders }],
    ["inventory", flags.inventoryEnabled],
    ["suppliers", flags.suppliersAvailable],
    ["imports", flags.importsAvailable],
    ["catalog", store?.catalogEnabled === true && flags.canManageCatalog],
    ["finances", flags.canViewResults, { className: "text-good" }],
    [
      "fiados",
      flags.fiadosEnabled && flags.isMatrixAdmin,
      { badge: dueCredits, className: dueCredits ? "text-bad motion-safe:[&>svg]:animate-pulse" : undefined },
    ],
    ...listAdministrationEntries(input),
  ];
}

/**
 * Closes both lists. Someone who may open the administration without managing the store's settings
 * gets a badge of 0, so no number of requests shows.
 */
function listAdministrationEntries({ flags, pending, isDeveloper }: SideMenuInput): Entry[] {
  return [
    ["admin", flags.canOpenAdministration, { badge: flags.canManageStoreSettings ? pending.adminRequests : 0 }],
    ["developer", isDeveloper && flags.isMatrixAdmin],
  ];
}
