import {
  hasProfilePermission,
  isAdministratorProfile,
  mayTakeTableOrders,
  type PermissionHolder,
} from "../../core/rules/permissions";
import { isGeneralCustomer } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductById } from "../../goods/stock/findProduct";
import type { CartLine } from "../../sales/records/cartLine";
import type { PosSaleState } from "./posSaleState";
import type { PosSettings } from "./posShell";

interface PersonAtTill {
  sellerMode: boolean;
  selectedProfile: PermissionHolder | null;
}

export function mayApproveDiscounts({ sellerMode, selectedProfile }: PersonAtTill): boolean {
  return (
    !sellerMode && (selectedProfile?.role === "master" || hasProfilePermission(selectedProfile, "discounts_approve"))
  );
}

/**
 * Whether orders are changed in the cart. Other people change some fields in the order's own dialog, and so do stores
 * without an inventory, which have no cart.
 */
export function mayEditOrdersInCart({
  inventoryEnabled,
  selectedProfile,
}: Pick<PosSettings, "inventoryEnabled" | "selectedProfile">): boolean {
  return inventoryEnabled && isAdministratorProfile(selectedProfile);
}

/** Whether the profile may choose a sale's day. Others ask an administrator for each day. */
export function mayChangeSaleDate({
  sellerMode,
  selectedProfile,
}: Pick<PosSettings, "sellerMode" | "selectedProfile">): boolean {
  return !sellerMode && (selectedProfile?.role === "master" || hasProfilePermission(selectedProfile, "sales_backdate"));
}

type ServiceSettings = Pick<
  PosSettings,
  "restaurantMode" | "tableServiceEnabled" | "counterServiceEnabled" | "sellerMode" | "selectedProfile"
>;

/** The ways in which a restaurant's cashier can serve guests, and the chosen one. A shop has none. */
export function getPosService(settings: ServiceSettings, serviceMode: PosSaleState["serviceMode"]) {
  const { restaurantMode, tableServiceEnabled, counterServiceEnabled, sellerMode, selectedProfile } = settings;
  const isTable = serviceMode === "table";
  const tableOrderAllowed =
    restaurantMode && isTable && tableServiceEnabled && (sellerMode || mayTakeTableOrders(selectedProfile));
  const counterSaleAllowed = restaurantMode && !isTable && counterServiceEnabled && !sellerMode;
  const serviceBlocked = restaurantMode && !tableOrderAllowed && !counterSaleAllowed;
  return {
    tableOrderAllowed,
    counterSaleAllowed,
    serviceBlocked,
    blockedReason: serviceBlocked
      ? explainBlockedService(isTable, isTable ? tableServiceEnabled : counterServiceEnabled)
      : "",
  };
}

function explainBlockedService(isTable: boolean, isEnabled: boolean): string {
  if (isTable) {
    return isEnabled
      ? "Este perfil no tiene permiso para crear comandas de mesa."
      : "Servicio a mesa no está configurado para este restaurante.";
  }
  return isEnabled
    ? "Este perfil de mesero debe trabajar mediante Servicio a mesa."
    : "El servicio de mostrador no está configurado para este restaurante.";
}

/** An earlier sale that is changed, or something that was agreed on with whoever pays it: no table orders that. */
export const isChargedNow = ({
  editingLayaway,
  loadedCatalogOrder,
  loadedDiscountRequestId,
}: Pick<PosSaleState, "editingLayaway" | "loadedCatalogOrder" | "loadedDiscountRequestId">): boolean =>
  editingLayaway !== null || loadedCatalogOrder !== null || loadedDiscountRequestId !== "";

/** A waiter serves tables. Anybody else stays with what they chose, as long as the restaurant offers it. */
export function chooseServiceMode(
  { sellerMode, tableServiceEnabled, counterServiceEnabled }: ServiceSettings,
  current: PosSaleState["serviceMode"],
): PosSaleState["serviceMode"] {
  if (sellerMode) return "table";
  const isOffered = current === "table" ? tableServiceEnabled : counterServiceEnabled;
  if (isOffered) return current;
  return tableServiceEnabled ? "table" : "counter";
}

function findGeneralCustomer(customers: readonly CustomerRecord[]): CustomerRecord {
  return customers.find(isGeneralCustomer) ?? { id: "general", name: "General", isGeneralCustomer: true };
}

/** The sale's customer: nobody in particular, unless a name was typed and nobody has been chosen for it yet. */
export function getSaleCustomer(
  { selectedCustomer, customerSearch }: Pick<PosSaleState, "selectedCustomer" | "customerSearch">,
  customers: readonly CustomerRecord[],
): CustomerRecord | null {
  return selectedCustomer ?? (customerSearch.trim() ? null : findGeneralCustomer(customers));
}

/** Whether a new name was typed that belongs to no customer of the shop yet. */
export function isTypingCustomer({
  quickCustomerOpen,
  quickCustomer,
}: Pick<PosSaleState, "quickCustomerOpen" | "quickCustomer">): boolean {
  return quickCustomerOpen && Object.values(quickCustomer).some((text) => text.trim());
}

/** Something in the cart has to be made first, and may be paid in part until then. */
export function holdsMadeToOrder(
  cart: readonly CartLine[],
  { restaurantMode, customOrdersEnabled }: Pick<PosSettings, "restaurantMode" | "customOrdersEnabled">,
): boolean {
  return !restaurantMode && customOrdersEnabled && cart.some(({ madeToOrder }) => madeToOrder);
}

/** A row of the cart as it is shown: what it doesn't remember, above all its pictures, comes from its product. */
export function getDisplayLine(line: CartLine, inventory: readonly InventoryProduct[]): CartLine {
  const product = findProductById(inventory, line.productId || line.id);
  if (!product) return line;
  return {
    ...product,
    ...line,
    image: line.image || product.image,
    images: line.images?.length ? line.images : product.images,
  };
}
