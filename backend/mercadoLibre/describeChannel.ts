import type {
  MercadoLibreConnectionStatus,
  MercadoLibreIssue,
  MercadoLibreListing,
  MercadoLibrePublicationLink,
} from "../../src/core/backend/mercadoLibreRecords";
import type { FunctionCall } from "../functionCall";
import type { PlainDocuments } from "../plainDocuments";
import { type Connection, isReachable, listWarehouses } from "./connections";
import { listSaleIssues } from "./issues";
import { countShopStock } from "./linkedStock";
import { findLinkOfItem, listItemIds, listLinks, type ProductLink } from "./links";
import { countListing, countPlace, findListing, type Listing } from "./marketplace/listings";
import { getItemPath, getPicturePath } from "./marketplace/paths";
import { findSeller } from "./marketplace/sellers";

/** Describes the state of the connection to the application. */
export function describeStatus(
  call: FunctionCall,
  account: PlainDocuments,
  connection: Connection | undefined,
): MercadoLibreConnectionStatus {
  if (!connection) return disconnected;
  const { sellerId, lastSyncAt, syncPaused, warehouseId } = connection;
  const warehouses = listWarehouses(call.draft, connection);
  const links = listLinks(call.draft, connection);
  return {
    ok: true,
    connection: {
      status: "connected",
      sellerNickname: findSeller(call.draft, sellerId)?.nickname ?? "",
      lastSyncAt,
      syncPaused,
      requiresWarehouseSelection: warehouses.length > 1,
      managedWarehouse: { storeId: warehouseId },
      stockWarehouses: warehouses.map(({ id, description }) => ({ storeId: id, networkNodeId: id, description })),
    },
    publications: links.map((link) => describeLink(call, link)),
    issues: [
      ...listConnectionIssues(call, connection),
      ...listSaleIssues(call.draft, account, connection),
      ...links.flatMap((link) => describeProblem(call, link)),
    ],
  };
}

const disconnected: MercadoLibreConnectionStatus = {
  ok: true,
  connection: {
    status: "disconnected",
    sellerNickname: "",
    lastSyncAt: "",
    syncPaused: false,
    requiresWarehouseSelection: false,
    managedWarehouse: { storeId: "" },
    stockWarehouses: [],
  },
  publications: [],
  issues: [],
};

export function describeLink(call: FunctionCall, link: ProductLink): MercadoLibrePublicationLink {
  const { productId, rows, told, isWaiting } = link;
  const [itemId = ""] = listItemIds({ rows });
  return {
    id: productId,
    productId,
    itemId,
    permalink: call.toAddress(getItemPath(itemId)),
    desiredStockQuantity: isWaiting
      ? countShopStock(call.draft, link)
      : told.stocks.reduce((sum, stock) => sum + stock, 0),
    observedStockQuantity: told.observed,
    fullStockQuantity: told.full,
    sellerManagedStockQuantity: told.editable,
    stockSyncStatus: isWaiting ? "pending" : told.status,
  };
}

function listConnectionIssues({ draft }: FunctionCall, connection: Connection): MercadoLibreIssue[] {
  const issues = [
    !isReachable(draft, connection) && {
      id: "unreachable",
      message: "Mercado Libre no responde. Las ventas y el stock se ponen al día apenas vuelva.",
    },
    !connection.warehouseId && {
      id: "warehouse",
      message: "Elige el depósito que administra Quorvi. Hasta entonces no enviamos stock.",
    },
  ];
  return issues.filter((issue) => issue !== false);
}

function describeProblem({ draft }: FunctionCall, { productId, rows, told }: ProductLink): MercadoLibreIssue[] {
  if (!told.problem) return [];
  const title = findListing(draft, rows[0]?.itemId ?? "")?.title ?? "un producto";
  return [{ id: `stock-${productId}`, message: `El stock de ${title} no se actualiza: ${told.problem}.` }];
}

export function describeListing(call: FunctionCall, connection: Connection, listing: Listing): MercadoLibreListing {
  const { id, title, status, price, soldQuantity, places, hasVariations } = listing;
  const toPictureAddress = (picture: string) => picture && call.toAddress(getPicturePath(picture));
  const link = findLinkOfItem(call.draft, connection, id);
  const variations = hasVariations ? places : [];
  return {
    id,
    title,
    status,
    price,
    soldQuantity,
    availableQuantity: countListing(listing),
    sellerSkus: places.map(({ sku }) => sku).filter(Boolean),
    thumbnail: toPictureAddress(listing.picture),
    permalink: call.toAddress(getItemPath(id)),
    variationCount: variations.length,
    variations: variations.map((place) => ({
      id: place.variationId,
      name: place.name,
      sellerSku: place.sku,
      thumbnail: toPictureAddress(place.picture),
      availableQuantity: countPlace(place),
    })),
    linked: link !== undefined,
    linkedProductId: link?.productId ?? "",
    linkedItemIds: link ? listItemIds(link) : [],
  };
}
