import { type PermissionId, permissionCatalog } from "../../core/rules/permissions";
import { restaurantLabels, shopLabels } from "../layout/tabEntries";
import type { AccessFlags } from "./accessFlags";
import type { TabId } from "./tabIds";

/** Pages come and go with the store, its settings and the profile. Those not named here are always there. */
export function isTabAvailable(tab: TabId, flags: AccessFlags): boolean {
  const { restaurantMode, isMatrixAdmin, canViewOrders, inventoryEnabled, internalChatAvailable } = flags;
  if (flags.sellerMode) return ["pos", "support"].includes(tab) || (tab === "internalChat" && internalChatAvailable);
  const isAvailable: Partial<Record<TabId, boolean>> = {
    restaurantHome: restaurantMode,
    orders: restaurantMode || canViewOrders,
    customOrders: canViewOrders && flags.customOrdersEnabled,
    inventory: inventoryEnabled,
    trends: isMatrixAdmin && inventoryEnabled,
    suppliers: flags.suppliersAvailable,
    imports: flags.importsAvailable,
    internalChat: internalChatAvailable,
    finances: flags.canViewResults,
    fiados: flags.fiadosEnabled && isMatrixAdmin,
    admin: flags.canOpenAdministration,
    developer: isMatrixAdmin,
  };
  return isAvailable[tab] ?? true;
}

/**
 * Whatever leads to a page asks this first. Undefined where the page opens for this profile; else why it doesn't, and who can
 * open it, for the person who asked. A button to such a page isn't shown at all.
 */
export function findTabRefusal(tab: TabId, flags: AccessFlags): string | undefined {
  // Other people only read that a restaurant's operations are closed to them.
  const isOpen = tab === "orders" && flags.restaurantMode ? flags.canUseOperations : isTabAvailable(tab, flags);
  if (isOpen) return undefined;
  if (!isTabAvailable(tab, { ...flags, ...ADMINISTRATOR })) return describeMissingModule(tab, flags);
  const key = tab === "orders" && flags.restaurantMode ? "restaurant_orders_view" : keys[tab];
  const permission = permissionCatalog.find(({ id }) => id === key);
  const others = permission ? `, o a quien tenga el permiso "${permission.label}"` : "";
  return `${describeProfile(tab, flags)} Pídeselo a un administrador${others}.`;
}

export const mayOpenTab = (tab: TabId, flags: AccessFlags) => findTabRefusal(tab, flags) === undefined;

/** The rights of somebody who may open every page of the store. */
const ADMINISTRATOR = {
  sellerMode: false,
  isMatrixAdmin: true,
  canViewOrders: true,
  canViewResults: true,
  canOpenAdministration: true,
} satisfies Partial<AccessFlags>;

/** The permission that opens a page also to those who are no administrators. */
const keys: Partial<Record<TabId, PermissionId>> = {
  orders: "orders",
  customOrders: "orders",
  finances: "finances",
  admin: "settings_manage",
};

function nameTab(tab: TabId, { restaurantMode }: AccessFlags): string {
  const labels: typeof restaurantLabels = restaurantMode ? { ...shopLabels, ...restaurantLabels } : shopLabels;
  return labels[tab]?.[0] ?? "esta página";
}

function describeProfile(tab: TabId, flags: AccessFlags): string {
  const { sellerMode, restaurantMode } = flags;
  if (sellerMode) {
    return restaurantMode
      ? "El perfil Mesero solo puede usar Tomar pedido y Menú digital."
      : "El perfil Vendedor solo puede usar Carrito y Catalogo.";
  }
  if (tab === "orders" && restaurantMode) {
    return "Este perfil no tiene permiso para abrir la operación del restaurante.";
  }
  return `Este perfil no puede abrir ${nameTab(tab, flags)}.`;
}

/** The names that the store's settings use for pages, where they differ. */
const modules: Partial<Record<TabId, string>> = {
  customOrders: "Pedidos por encargo",
  trends: "Inventario",
  internalChat: "Chats internos",
};
const restaurantModules: typeof modules = { internalChat: "Chat del equipo" };

/** The store does without the page, whoever asks. */
function describeMissingModule(tab: TabId, flags: AccessFlags): string {
  const page = nameTab(tab, flags);
  if (flags.restaurantMode && ["imports", "customOrders", "fiados"].includes(tab)) {
    return `Un restaurante trabaja sin ${page}.`;
  }
  const name = (flags.restaurantMode ? restaurantModules[tab] : undefined) ?? modules[tab] ?? page;
  const advice =
    tab === "suppliers"
      ? "Activa Proveedores desde las opciones de tu tipo de negocio."
      : `Activa ${name} desde Administracion > Modulos para usar este modulo.`;
  return flags.canEditStoreSettings ? advice : `${advice} Lo hace un administrador.`;
}
