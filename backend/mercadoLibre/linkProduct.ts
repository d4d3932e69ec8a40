import type { MercadoLibreMappingRow } from "../../src/core/backend/mercadoLibreRecords";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../src/goods/model/selectableVariants";
import type { Draft } from "../draft";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText, requireRecords } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import type { Listing } from "../services/marketplace";
import { isComponentGroup } from "../stock/products";
import type { Connection } from "./connections";
import { addLink, findLink, findLinkOfItem, forgetLink, listItemIds, notToldYet, type ProductLink } from "./links";
import { findPlace } from "./listings";

/** Reads which variant of the shop has which place on the marketplace. */
export const readMappingRows = (request: PlainRecord): MercadoLibreMappingRow[] =>
  requireRecords(request, "mappingRows").map((row) => ({
    quorviVariantId: readText(row, "quorviVariantId"),
    itemId: readText(row, "itemId"),
    variationId: readText(row, "variationId"),
  }));

/**
 * Links a product, so that the marketplace follows its stock from now on. Refuses if a variant or a variation would be
 * left without a counterpart.
 */
export function linkProduct(
  draft: Draft,
  account: PlainDocuments,
  connection: Connection,
  { request, listings }: { request: PlainRecord; listings: readonly Listing[] },
): ProductLink {
  const [productId, replacedId] = [readText(request, "productId"), readText(request, "replaceProductId")];
  const rows = readMappingRows(request);
  const product = productId ? account.get("inventory", productId) : undefined;
  if (!product || product.storeId !== connection.storeId || isComponentGroup(product)) {
    throw new ServiceError("NOT_FOUND", "Este producto ya no está en el inventario de la tienda.");
  }
  if (productId !== replacedId && findLink(draft, connection, productId)) {
    throw refuse("Este producto ya está vinculado con otra publicación.");
  }
  requireAllVariants(product as unknown as InventoryProduct, rows);
  requireAllVariations(draft, connection, { productId, replacedId, rows, listings });
  if (replacedId) forgetLink(draft, connection, replacedId);
  const { ownerUid, storeId, sellerId } = connection;
  const link: ProductLink = { ownerUid, storeId, sellerId, productId, rows, isWaiting: true, told: notToldYet };
  addLink(draft, link, listings);
  return link;
}

function requireAllVariants(product: InventoryProduct, rows: readonly MercadoLibreMappingRow[]): void {
  const variantIds = getSelectableVariants(product).map(getVariantKey);
  const wanted = variantIds.length > 0 ? variantIds : [""];
  const isWhole =
    rows.length === wanted.length && wanted.every((id) => rows.some(({ quorviVariantId }) => quorviVariantId === id));
  if (!isWhole) throw refuse("Las variables del producto cambiaron. Ábrelo otra vez y relaciónalas de nuevo.");
}

interface WantedLink extends Pick<ProductLink, "productId" | "rows"> {
  /** The product whose link this one replaces. Empty if there is none. */
  replacedId: string;
  listings: readonly Listing[];
}

function requireAllVariations(
  draft: Draft,
  connection: Connection,
  { productId, replacedId, rows, listings }: WantedLink,
): void {
  const places = new Set(rows.map(({ itemId, variationId }) => `${itemId}/${variationId}`));
  if (places.size < rows.length) throw refuse("Cada variable necesita su propia variante de Mercado Libre.");
  for (const itemId of listItemIds({ rows })) {
    const listing = listings.find(({ id }) => id === itemId);
    const taken = rows.filter((row) => row.itemId === itemId);
    if (!listing || taken.some((row) => !findPlace(listing, row.variationId))) {
      throw new ServiceError("NOT_FOUND", "Esta publicación ya no está en tu cuenta de Mercado Libre.");
    }
    if (listing.status === "closed") throw refuse(`La publicación "${listing.title}" está cerrada.`);
    const linkedId = findLinkOfItem(draft, connection, itemId)?.productId;
    if (linkedId && linkedId !== productId && linkedId !== replacedId) {
      throw refuse(`La publicación "${listing.title}" ya está vinculada con otro producto.`);
    }
    if (taken.length < listing.places.length) throw refuse("Relaciona todas las variantes de la publicación.");
  }
}
