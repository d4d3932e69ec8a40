import type { MercadoLibreMappingRow } from "../../src/core/backend/mercadoLibreRecords";
import { isStoreInUse } from "../../src/core/rules/storeStatus";
import { isProductHiddenInChannel } from "../../src/goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { findVariantByKey, getSelectableVariants } from "../../src/goods/model/selectableVariants";
import { getLineAvailableStock } from "../../src/goods/stock/lineAvailability";
import type { Draft } from "../draft";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { listOrderedGoods } from "../stock/orderedGoods";
import type { Connection } from "./connections";
import { type ProductLink, saveLink, type ToldStock } from "./links";
import {
  changePlace,
  findListing,
  findPlace,
  type Listing,
  type ListingPlace,
  takesStock,
} from "./marketplace/listings";

/** How the marketplace can react to new stock, other than with "synced". Tests choose one of them. */
const stockOutcomes = ["divergent", "blocked", "pending"] as const;
export type StockOutcome = (typeof stockOutcomes)[number];

export const readStockOutcome = (text: string): StockOutcome | undefined =>
  stockOutcomes.find((outcome) => outcome === text);

/** The most units that a listing can have. */
const MOST_UNITS = 99_999;

const LOST_VARIANT = "las variables del producto cambiaron, relaciónalas otra vez";

const ARCHIVED = "la tienda está archivada";

const HIDDEN = "está oculto en Mercado Libre, muéstralo otra vez en Inventario";

const REFUSALS: Partial<Record<Listing["status"], string>> = {
  under_review: "la publicación está en revisión",
  closed: "la publicación está cerrada",
};

/** Sends the shop's current stock to the marketplace. */
export function tellStock(
  draft: Draft,
  connection: Connection,
  link: ProductLink,
  outcome?: StockOutcome,
): ProductLink {
  const told = joinRows(
    readShopStock(draft, link).map(({ row, stock, problem }) => {
      const { listing, place, refusal } = openPlace(draft, row, outcome);
      if (!listing || !place || refusal) return { ...observe(place, connection, stock), editable: null, refusal };
      const editable = Math.max(0, stock - place.full);
      // One unit less than was sent, as if somebody were just buying it. If there are none, one more, as if a buyer had
      // given it up.
      const kept = outcome === "divergent" ? Math.abs(editable - 1) : editable;
      const changed = { ...place, units: { ...place.units, [connection.warehouseId]: kept } };
      changePlace(draft, listing, changed);
      const observed = { ...observe(changed, connection, stock), refusal: problem };
      return outcome === "pending" ? { ...observed, observed: null } : observed;
    }),
  );
  const known = { ...link, told, isWaiting: false };
  saveLink(draft, known);
  return known;
}

/**
 * Removes the units from a warehouse when the shop's stock moves to another one. Otherwise they would be sold twice.
 */
export function withdrawStock(draft: Draft, { rows }: ProductLink, warehouseId: string): void {
  for (const row of rows) {
    const { listing, place, refusal } = openPlace(draft, row);
    if (!listing || !place || refusal) continue;
    changePlace(draft, listing, { ...place, units: { ...place.units, [warehouseId]: 0 } });
  }
}

/**
 * Reads what the marketplace has and changes nothing there. If the shop's stock has changed since it was last sent, the
 * link goes on waiting.
 */
export function checkStock(draft: Draft, connection: Connection, link: ProductLink): void {
  const told = joinRows(
    readShopStock(draft, link).map(({ row, stock, problem }) => {
      const { place, refusal } = openPlace(draft, row);
      return { ...observe(place, connection, stock), ...(refusal && { editable: null }), refusal: refusal || problem };
    }),
  );
  saveLink(draft, { ...link, told, isWaiting: hasOtherStock(draft, link) });
}

interface RowStock {
  desired: number;
  observed: number | null;
  full: number;
  editable: number | null;
  refusal: string;
}

function observe(place: ListingPlace | undefined, { warehouseId }: Connection, desired: number): RowStock {
  const editable = place?.units[warehouseId] ?? 0;
  const full = place?.full ?? 0;
  return { desired, observed: editable + full, full, editable, refusal: "" };
}

function openPlace(draft: Draft, { itemId, variationId }: MercadoLibreMappingRow, outcome?: StockOutcome) {
  const listing = findListing(draft, itemId);
  const place = listing && findPlace(listing, variationId);
  if (!listing || !place) return { refusal: "la publicación ya no existe" };
  const isRefused = outcome === "blocked" || !takesStock(listing);
  return { listing, place, refusal: isRefused ? (REFUSALS[listing.status] ?? "la publicación está bloqueada") : "" };
}

function joinRows(rows: RowStock[]): ToldStock {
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

interface ShopStock {
  row: MercadoLibreMappingRow;
  /** Whole units that the shop can sell. */
  stock: number;
  /** Why there is no stock until somebody takes action, as a text for people. */
  problem: string;
}

/** Reads the shop's stock for each row. It is 0 for a product that was deleted or moved to another store. */
function readShopStock(draft: Draft, { ownerUid, storeId, productId, rows }: ProductLink): ShopStock[] {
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
