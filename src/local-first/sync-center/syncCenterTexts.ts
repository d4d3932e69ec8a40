/*
 * Words the sync center for a store or for a restaurant. The functions for items and lists take
 * isRestaurant, look the item's module, operation or entity type up in the restaurant tables, and
 * fall back to the item's own text or the common label when nothing is found. Offline readiness
 * goes apart from that: one function rewords the detail by id and status, another replaces label
 * and detail for restaurants from the counts of local data. Nothing here keeps state or changes
 * what it is given; results are new strings or objects, or the item itself.
 */
import { toLowerText } from "../../core/rules/text";
import { OFFLINE_CHECKLIST_STEPS, ONLINE_ONLY_FEATURES } from "./offlineChecklist";
import type { LocalDataCounts, OfflineReadinessItem } from "./offlineReadiness";
import type { SyncCenterItem } from "./syncCenterItems";
import { getSyncModuleLabel } from "./syncCenterLabels";

export interface SyncCenterTexts {
  recovery: string;
  /** Products, customers, orders and sales, as they are counted, and as a backup holds them. */
  counts: readonly [string, string, string, string];
  /**
   * In the same order as counts, since both are read by position.
   */
  restored: readonly [string, string, string, string];
  restoredStore: string;
  search: string;
  stockRisk: string;
}

/**
 * The freeze reaches the outer object alone. The arrays inside are kept from change by their
 * readonly types.
 */
export const SYNC_CENTER_STORE_TEXTS: SyncCenterTexts = Object.freeze({
  recovery:
    "Si reinstalas Quorvi o borras los datos del navegador, Quorvi recupera desde la nube primero tienda y perfiles, luego inventario, clientes, pedidos, fiados, ventas recientes y ajustes por modulo.",
  counts: ["Inventario", "Clientes", "Pedidos", "Ventas"],
  restored: ["Productos", "Clientes", "Pedidos", "Ventas"],
  restoredStore: "Tienda Quorvi",
  search: "Buscar por venta, pedido, cliente, error...",
  stockRisk: "Stock",
} as const);

export const SYNC_CENTER_RESTAURANT_TEXTS: SyncCenterTexts = Object.freeze({
  recovery:
    "Si reinstalas Quorvi o borras los datos del navegador, Quorvi recupera desde la nube primero el restaurante y sus perfiles, luego menú e insumos, comensales, pedidos, cobros recientes y ajustes por módulo.",
  counts: ["Menú e insumos", "Comensales", "Pedidos", "Cobros"],
  restored: ["Menú e insumos", "Comensales", "Pedidos", "Cobros"],
  restoredStore: "Restaurante Quorvi",
  search: "Buscar por cobro, pedido, comensal, error...",
  stockRisk: "Existencias",
} as const);

/**
 * Partial makes each lookup possibly undefined, so the compiler reminds callers of a fallback.
 */
type Wording = Readonly<Partial<Record<string, string>>>;

/**
 * A module that isn't listed, such as suppliers, keeps its common label through
 * getModuleLabelForMode.
 */
const RESTAURANT_MODULE_LABELS: Wording = {
  sales: "Cobros",
  orders: "Pedidos",
  restaurants: "Operación restaurante",
  layaways: "Cuentas pendientes",
  customers: "Comensales",
  inventory: "Menú e insumos",
  catalog: "Menú online",
};

/**
 * Looked up through toLowerText, so the keys must be in lower case.
 */
const RESTAURANT_OPERATION_LABELS: Wording = {
  create: "Crear",
  update: "Actualizar",
  cancel: "Cancelar",
  delete: "Eliminar",
  payment: "Registrar pago",
  sync: "Sincronizar",
};

/**
 * Nouns in lower case, because getEntityLabelForMode puts them before an id.
 */
const RESTAURANT_ENTITIES: Wording = {
  sale: "cobro",
  order: "pedido",
  restaurant_order: "pedido restaurante",
  layaway: "cuenta pendiente",
  customer: "comensal",
  product: "ítem de menú o insumo",
  cart: "cuenta",
};

/**
 * Each pair is the two arguments of String.replace. The patterns are tied to the start and end at
 * a word boundary: "Venta 1042" becomes "Cobro 1042", while "Ventas" or a "venta" later in the
 * title stays.
 */
const RESTAURANT_TITLES: Partial<Record<string, readonly [RegExp, string]>> = {
  sale: [/^Venta\b/i, "Cobro"],
  layaway: [/^Fiado\b/i, "Cuenta pendiente"],
  customer: [/^Cliente\b/i, "Comensal"],
  product: [/^Producto\b/i, "Ítem de menú o insumo"],
  restaurant_order: [/^\S+ restaurante\b/i, "Pedido restaurante"],
};

export function getItemTitleForMode({ entityType, title }: SyncCenterItem, isRestaurant: boolean): string {
  // False for a store and undefined for an entity type without a pair: both leave the title as it
  // is.
  const wording = isRestaurant && RESTAURANT_TITLES[toLowerText(entityType)];
  return wording ? title.replace(...wording) : title;
}

export function getModuleLabelForMode(module: string, isRestaurant: boolean): string {
  // The || serves two cases at once: a store, where the left side is false, and a restaurant
  // module without wording of its own.
  return (isRestaurant && RESTAURANT_MODULE_LABELS[module]) || getSyncModuleLabel(module);
}

export function getOperationLabelForMode(operation: string, isRestaurant: boolean): string {
  // An unknown operation is shown by its raw name. An empty one stays empty, which is why
  // getItemSubtitleForMode has its own last word.
  return (isRestaurant && RESTAURANT_OPERATION_LABELS[toLowerText(operation)]) || operation;
}

export function getItemSubtitleForMode({ module, operation, subtitle }: SyncCenterItem, isRestaurant: boolean): string {
  if (!isRestaurant) return subtitle;
  // Built anew from module and operation, not translated from the stored subtitle: "sales" and
  // "create" give "Cobros · Crear".
  return `${getModuleLabelForMode(module, true)} · ${getOperationLabelForMode(operation, true) || "Sincronizar"}`;
}

export function getEntityLabelForMode({ entityType, entityId }: SyncCenterItem, isRestaurant: boolean): string {
  // For entity type "sale" and id "sale-1" a restaurant reads "cobro sale-1" and a store "sale
  // sale-1". The trim below removes the space left by an empty id.
  const noun = (isRestaurant && RESTAURANT_ENTITIES[toLowerText(entityType)]) || entityType || "local";
  return `${noun} ${entityId}`.trim();
}

/**
 * Menu is listed with and without its accent, so that either spelling can be found.
 */
const RESTAURANT_SEARCH: Wording = {
  sales: "cobro cobros cuenta cuentas",
  orders: "pedido pedidos",
  restaurants: "pedido pedidos mesa cocina restaurante",
  layaways: "cuenta pendiente cuentas pendientes",
  customers: "comensal comensales",
  inventory: "menú menu insumo insumos existencias",
  catalog: "menú menu carta online",
};

/** What people of a restaurant would look for, besides the row's own words. */
export function addRestaurantSearch({ searchText, module, riskCode }: SyncCenterItem): string {
  // Depends on the risk and not on the module, so a sale held up by stock is found by these words
  // too.
  const stock = riskCode === "stock" ? "existencia existencias" : "";
  // Without the ?? a module that isn't listed would put the word "undefined" into the search text.
  return `${searchText} ${RESTAURANT_SEARCH[module] ?? ""} ${stock}`;
}

/**
 * Keyed by the id of the step. Steps that aren't listed keep their label.
 */
const RESTAURANT_STEPS: Wording = {
  pos: "Probar caja, menú e insumos y comensales",
  orders: "Probar pedidos, cocina, finanzas y pendientes",
};

export function listChecklistSteps(isRestaurant: boolean) {
  // Makes new objects, so the shared list of steps stays the same for both modes.
  return OFFLINE_CHECKLIST_STEPS.map(({ id, label }) => ({
    id,
    label: (isRestaurant && RESTAURANT_STEPS[id]) || label,
  }));
}

export function listOnlineFeatures(isRestaurant: boolean): string[] {
  // Compares the whole text, since a feature has no id. If its wording changes in
  // ONLINE_ONLY_FEATURES, it must change here too, or restaurants get the store's words.
  const isCatalog = (feature: string) => isRestaurant && feature === "Publicacion de catalogo online";
  return ONLINE_ONLY_FEATURES.map((feature) => (isCatalog(feature) ? "Publicación del menú online" : feature));
}

type ReadinessDetails = Partial<Record<OfflineReadinessItem["status"], string>>;

/**
 * An id may have words for some statuses only. For the others describeReadinessItem keeps the
 * detail that the item came with.
 */
const READINESS_DETAILS: Partial<Record<string, ReadinessDetails>> = {
  "service-worker": { ok: "Quorvi abre también sin internet." },
  boot: { warning: "Conéctate una vez para guardar la tienda y el perfil en este dispositivo." },
  inventory: { warning: "Sin inventario guardado en este dispositivo." },
  customers: { warning: "Sin clientes guardados, o tienda nueva." },
  "orders-sales": { warning: "Sin pedidos ni ventas guardados en este dispositivo." },
  outbox: { ok: "No hay nada por enviar a la nube." },
  "critical-routes": {
    ok: "Las páginas que más usas están guardadas.",
    warning: "Faltan páginas por guardar.",
    info: "Prepara Quorvi para trabajar sin conexión.",
  },
};

/** The report speaks to support too. On the page it says the same in a shopkeeper's words. */
export const describeReadinessItem = (item: OfflineReadinessItem): OfflineReadinessItem => ({
  ...item,
  detail: READINESS_DETAILS[item.id]?.[item.status] ?? item.detail,
});

/**
 * A count that is missing is taken as 0, and so leads to the text for nothing stored. The status
 * of the item isn't recalculated.
 */
export function relabelReadinessItemForRestaurant(
  item: OfflineReadinessItem,
  { inventory = 0, customers = 0, orders = 0, sales = 0 }: LocalDataCounts,
): OfflineReadinessItem {
  // The item is spread first, so that the new label and detail win over its own while id and
  // status remain.
  const relabel = (label: string, isThere: boolean, detail: string, missing: string) => ({
    ...item,
    label,
    detail: isThere ? detail : missing,
  });
  switch (item.id) {
    // There is no count for this one, so its status decides.
    case "boot":
      return relabel(
        "Restaurante y permisos",
        item.status === "ok",
        "Inicio local del restaurante confirmado.",
        "Conéctate una vez para guardar el restaurante y el perfil en este dispositivo.",
      );
    case "inventory":
      return relabel(
        "Menú e insumos",
        inventory > 0,
        `${inventory} registro(s) de menú e insumos disponibles localmente.`,
        "Sin menú ni insumos guardados en este dispositivo.",
      );
    case "customers":
      return relabel(
        "Comensales",
        customers > 0,
        `${customers} comensal(es) disponibles localmente.`,
        "Sin comensales guardados o restaurante nuevo.",
      );
    // One line for both: no orders and 3 sales give "3 pedido(s) o cobro(s)", and the text for
    // nothing stored needs both to be 0.
    case "orders-sales":
      return relabel(
        "Pedidos y cobros",
        orders + sales > 0,
        `${orders + sales} pedido(s) o cobro(s) disponibles localmente.`,
        "El historial offline estará disponible después de guardar pedidos o cobros en este dispositivo.",
      );
    // Any other item is returned itself, not a copy.
    default:
      return item;
  }
}
