import type {
  MercadoLibreConnectionStatus,
  MercadoLibreIssue,
  MercadoLibreListing,
  MercadoLibrePublicationLink,
} from "../../src/core/backend/mercadoLibreRecords";
import type { FunctionCall } from "../functionCall";
import type { PlainDocuments } from "../plainDocuments";
import type { Listing } from "../services/marketplace";
import type { Connection } from "./connections";
import { listSaleIssues } from "./issues";
import { findKnownSeller } from "./knownSellers";
import { countShopStock } from "./linkedStock";
import { findItemTitle, findLinkOfItem, listItemIds, listLinks, type ProductLink } from "./links";
import { countListing, countPlace } from "./listings";

/** Describes the state of the connection to the application. */
export function describeStatus(
  call: FunctionCall,
  account: PlainDocuments,
  connection: Connection | undefined,
): MercadoLibreConnectionStatus {
  if (!connection) return disconnected;
  const { lastSyncAt, syncPaused, warehouseId } = connection;
  const { nickname = "", warehouses = [], isSilent = false } = findKnownSeller(call.draft, connection) ?? {};
  const links = listLinks(call.draft, connection);
  return {
    ok: true,
    connection: {
      status: "connected",
      sellerNickname: nickname,
      lastSyncAt,
      syncPaused,
      requiresWarehouseSelection: warehouses.length > 1,
      managedWarehouse: { storeId: warehouseId },
      stockWarehouses: warehouses.map(({ id, description }) => ({ storeId: id, networkNodeId: id, description })),
    },
    publications: links.map((link) => describeLink(call, link)),
    issues: [
      ...listConnectionIssues(connection, isSilent),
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
    permalink: call.requireService("marketplace").getListingUrl(itemId),
    desiredStockQuantity: isWaiting
      ? countShopStock(call.draft, link)
      : told.stocks.reduce((sum, stock) => sum + stock, 0),
    observedStockQuantity: told.observed,
    fullStockQuantity: told.full,
    sellerManagedStockQuantity: told.editable,
    stockSyncStatus: isWaiting ? "pending" : told.status,
  };
}

function listConnectionIssues({ warehouseId }: Connection, isSilent: boolean): MercadoLibreIssue[] {
  const issues = [
    isSilent && {
      id: "unreachable",
      message: "Mercado Libre no responde. Las ventas y el stock se ponen al día apenas vuelva.",
    },
    !warehouseId && {
      id: "warehouse",
      message: "Elige el depósito que administra Quorvi. Hasta entonces no enviamos stock.",
    },
  ];
  return issues.filter((issue) => issue !== false);
}

function describeProblem({ draft }: FunctionCall, link: ProductLink): MercadoLibreIssue[] {
  const { productId, rows, told } = link;
  if (!told.problem) return [];
  const title = findItemTitle(draft, link, rows[0]?.itemId ?? "") ?? "un producto";
  return [{ id: `stock-${productId}`, message: `El stock de ${title} no se actualiza: ${told.problem}.` }];
}

export function describeListing(call: FunctionCall, connection: Connection, listing: Listing): MercadoLibreListing {
  const { id, title, status, price, soldQuantity, places, hasVariations } = listing;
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
    thumbnail: listing.picture,
    permalink: call.requireService("marketplace").getListingUrl(id),
    variationCount: variations.length,
    variations: variations.map((place) => ({
      id: place.variationId,
      name: place.name,
      sellerSku: place.sku,
      thumbnail: place.picture,
      availableQuantity: countPlace(place),
    })),
    linked: link !== undefined,
    linkedProductId: link?.productId ?? "",
    linkedItemIds: link ? listItemIds(link) : [],
  };
}
