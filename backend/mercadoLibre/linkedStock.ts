import type { MercadoLibreMappingRow } from "../../src/core/backend/mercadoLibreRecords";
import { isStoreInUse } from "../../src/core/rules/storeStatus";
import { isProductHiddenInChannel } from "../../src/goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { findVariantByKey, getSelectableVariants } from "../../src/goods/model/selectableVariants";
import { getLineAvailableStock } from "../../src/goods/stock/lineAvailability";
import type { Draft } from "../draft";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { Listing, ListingPlace } from "../services/marketplace";
import { listOrderedGoods } from "../stock/orderedGoods";
import type { Connection } from "./connections";
import { type ProductLink, saveLink, type ToldStock } from "./links";
import { findPlace, takesStock } from "./listings";

/** The most units that a listing can have. */
const MOST_UNITS = 99_999;

const LOST_VARIANT = "las variables del producto cambiaron, relaciónalas otra vez";

const ARCHIVED = "la tienda está archivada";

const HIDDEN = "está oculto en Mercado Libre, muéstralo otra vez en Inventario";

const REFUSALS: Record<string, string | undefined> = {
  under_review: "la publicación está en revisión",
  closed: "la publicación está cerrada",
};

export const BLOCKED = "la publicación está bloqueada";

/**
 * Reads what the marketplace has and changes nothing there. If the shop's stock has changed since it was last sent, the
 * link goes on waiting.
 */
export function checkStock(
  draft: Draft,
  { connection, link, listings }: { connection: Connection; link: ProductLink; listings: readonly Listing[] },
): void {
  const told = joinRows(
    readShopStock(draft, link).map(({ row, stock, problem }) => {
      const { place, refusal } = openPlace(listings, row);
      return { ...observe(place, connection, stock), ...(refusal && { editable: null }), refusal: refusal || problem };
    }),
  );
  saveLink(draft, { ...link, told, isWaiting: hasOtherStock(draft, link) });
}

export interface RowStock {
  desired: number;
  observed: number | null;
  full: number;
  editable: number | null;
  refusal: string;
}

export function observe(place: ListingPlace | undefined, { warehouseId }: Connection, desired: number): RowStock {
  const editable = place?.units[warehouseId] ?? 0;
  const full = place?.full ?? 0;
  return { desired, observed: editable + full, full, editable, refusal: "" };
}

export function openPlace(listings: readonly Listing[], { itemId, variationId }: MercadoLibreMappingRow) {
  const listing = listings.find(({ id }) => id === itemId);
  const place = listing && findPlace(listing, variationId);
  if (!listing || !place) return { refusal: "la publicación ya no existe" };
  return { place, refusal: takesStock(listing) ? "" : (REFUSALS[listing.status] ?? BLOCKED) };
}

export function joinRows(rows: RowStock[]): ToldStock {
  const sum = (read: (row: RowStock) => number) => rows.reduce((total, row) => total + read(row), 0);
  const problem = rows.find(({ refusal }) => refusal)?.refusal ?? "";
  const isUnconfirmed = rows.some(({ observed }) => observed === null);
  const isSame = rows.every(({ desired, observed }) => desired === observed);
  return {
    stocks: rows.map(({ desired }) => desired),
    observed: isUnconfirmed ? null : sum(({ observed }) => observed ?? 0),
    full: sum(({ full }) => full),
    editable: rows.every(({ editable }) => editable === null) ? null : sum(({ editable }) => editable ?? 0),
    status: problem ? "blocked" : isUnconfirmed ? "pending" : isSame ? "synced" : "divergent",
    problem,
  };
}

export interface ShopStock {
  row: MercadoLibreMappingRow;
  /** Whole units that the shop can sell. */
  stock: number;
  /** Why there is no stock until somebody takes action, as a text for people. */
  problem: string;
}

/** Reads the shop's stock for each row. It is 0 for a product that was deleted or moved to another store. */
export function readShopStock(draft: Draft, { ownerUid, storeId, productId, rows }: ProductLink): ShopStock[] {
  const account = new PlainDocuments(draft, accountDataPath(ownerUid));
  const inventory = listOrderedGoods(account, storeId, [productId]);
  const product = inventory.find((each) => each.id === productId && each.storeId === storeId);
  const isHidden = product !== undefined && isProductHiddenInChannel(product, "mercadolibre");
  // Nobody works there who would send what is bought.
  const isArchived = !isStoreInUse({ ...account.get("stores", storeId), id: storeId });
  return rows.map((row) => {
    if (isArchived) return { row, stock: 0, problem: ARCHIVED };
    if (isHidden) return { row, stock: 0, problem: HIDDEN };
    if (product && !hasVariant(product, row)) return { row, stock: 0, problem: LOST_VARIANT };
    return { row, stock: countUnits(product, row, inventory), problem: "" };
  });
}

/**
 * Returns false when the product's variants have changed since it was linked and the row's own is gone. The units of
 * other variants don't count for it.
 */
function hasVariant(product: InventoryProduct, { quorviVariantId }: MercadoLibreMappingRow): boolean {
  if (quorviVariantId) return findVariantByKey(product, quorviVariantId) !== undefined;
  return getSelectableVariants(product).length === 0;
}

function countUnits(
  product: InventoryProduct | undefined,
  { quorviVariantId: variantId }: MercadoLibreMappingRow,
  inventory: readonly InventoryProduct[],
): number {
  if (!product || product.restaurantSoldOut) return 0;
  const stock = getLineAvailableStock(product, { productId: product.id, variantId }, inventory);
  return Math.min(MOST_UNITS, Math.max(0, Math.floor(stock)));
}

/** Counts how many units of a linked product the shop can sell now. */
export const countShopStock = (draft: Draft, link: ProductLink): number =>
  readShopStock(draft, link).reduce((sum, { stock }) => sum + stock, 0);

/** Returns true when the shop's stock differs from what the marketplace was told. */
export const hasOtherStock = (draft: Draft, link: ProductLink): boolean =>
  readShopStock(draft, link).some(({ stock }, index) => stock !== link.told.stocks[index]);
