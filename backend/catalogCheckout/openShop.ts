import type { CatalogStoreSettings } from "../../src/catalog/snapshot/snapshotRecord";
import { buildCatalogStoreSettings } from "../../src/catalog/snapshot/storeSettings";
import type { StoreRecord } from "../../src/core/rules/accountRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { isRestaurantModeEnabled, readRawRestaurantSettings } from "../../src/core/rules/restaurantMode";
import { isCatalogBlocked, isStoreInUse } from "../../src/core/rules/storeStatus";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { normalizeRestaurantSettings } from "../../src/restaurant/settings/restaurantSettings";
import { isStoreDeleted } from "../deletion/deletedStores";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readRecords, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { findCatalogStore } from "../publishedStores";
import { readKitchen } from "../stock/orderedGoods";
import { countInMoneyOf } from "../storeMoney";
import type { StorePlace } from "../storePlace";
import { endOverduePayments } from "./gatewayPayments";
import { refuseOrder } from "./refusals";

/** A store that is taking orders from its catalog. */
export interface OpenShop {
  call: FunctionCall;
  place: StorePlace;
  catalogId: string;
  root: PlainDocuments;
  account: PlainDocuments;
  store: StoreRecord;
  settings: CatalogStoreSettings;
  isRestaurant: boolean;
  /**
   * Returns the products that the buyer wants and the store's components, as they were when the call began. They are
   * read only once, since each kind of payment is priced with them.
   */
  listProducts: () => readonly InventoryProduct[];
  now: string;
}

/** Opens the store by its current record, since what buyers' pages show may be from yesterday. */
export function openShop(call: FunctionCall, request: PlainRecord): OpenShop {
  const catalogId = readText(request, "catalogId");
  const place = findCatalogStore(call, catalogId);
  const { ownerUid, storeId } = place;
  const account = call.accountDocuments(ownerUid);
  const record = isStoreDeleted(call.draft, place) ? undefined : account.get("stores", storeId);
  if (!record) throw refuseOrder("closed", "Esta tienda ya no existe.");
  const store: StoreRecord = { ...record, id: storeId };
  countInMoneyOf(store);
  const settings = buildCatalogStoreSettings(store);
  const closedReason = findClosedReason(store, settings, call.rootDocuments.get("public_catalogs", catalogId));
  if (closedReason) throw refuseOrder("closed", closedReason);
  endOverduePayments(call.draft, place);
  const isRestaurant = isRestaurantModeEnabled(store);
  const ids = readRecords(request, "items").map((item) => readText(item, "productId"));
  let products: readonly InventoryProduct[] | undefined;
  const listProducts = () => {
    products ??= readKitchen({ account, storeId, restaurant: readRawRestaurantSettings(store) }, ids).inventory;
    return products;
  };
  const root = call.rootDocuments;
  return { call, place, catalogId, root, account, store, settings, isRestaurant, listProducts, now: call.now };
}

function findClosedReason(store: StoreRecord, settings: CatalogStoreSettings, catalog: PlainRecord = {}): string {
  const isGone = !isStoreInUse(store) || store.catalogEnabled === false;
  if (isGone || isCatalogBlocked(toFields(store)) || isCatalogBlocked(catalog))
    return "Este catálogo no está disponible.";
  if (settings.catalogPaused) return "Este catálogo está en pausa y no recibe pedidos por ahora.";
  if (!settings.allowPublicOrders) return "Este catálogo no recibe pedidos en línea.";
  const { enabled, onlineOrdering } = normalizeRestaurantSettings(store);
  return enabled && onlineOrdering.status === "paused" ? onlineOrdering.pauseMessage : "";
}
