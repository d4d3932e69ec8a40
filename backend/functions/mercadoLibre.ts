import type { MercadoLibrePublicationLink } from "../../src/core/backend/mercadoLibreRecords";
import { isAdministratorProfile } from "../../src/core/rules/permissions";
import { confirmationPhrases } from "../../src/integrations/mercadoLibre/confirmationPhrases";
import { refuse, ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { findPurchaseOfOrder } from "../mercadoLibre/arrivals";
import { beginAuthorization } from "../mercadoLibre/authorization";
import {
  type Connection,
  findConnection,
  findWarehouseConnection,
  forgetConnection,
  isReachable,
  saveConnection,
  tellsStock,
} from "../mercadoLibre/connections";
import { describeLink, describeListing, describeStatus } from "../mercadoLibre/describeChannel";
import { checkStock, readStockOutcome, tellStock, withdrawStock } from "../mercadoLibre/linkedStock";
import { linkProduct } from "../mercadoLibre/linkProduct";
import { findLink, forgetLink, listLinks, type ProductLink, renewLinks, saveLink } from "../mercadoLibre/links";
import { findListing, listListings } from "../mercadoLibre/marketplace/listings";
import { findUntoldPurchase } from "../mercadoLibre/marketplace/purchases";
import { noteMarketplaceMoney } from "../mercadoLibre/orderMoney";
import { type OpenedStore, openStore } from "../openStore";
import { readNumber, readText, requireConfirmation } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";
import { type Right, salesChannelKeeper, salesChannelVisitor } from "../rights/profileRights";

const LONGEST_PAGE = 50;
/** The most links that one change handles. Each link reads its product, the product's components and its listings. */
const LINKS_AT_ONCE = 20;

/**
 * Manages the store's seller account on Mercado Libre. Tests choose how the marketplace reacts to stock, by
 * `mercadoLibreSyncProduct` and `mercadoLibreLinkListing`: "divergent", "blocked" or "pending".
 */
export const mercadoLibreFunctions: FunctionGroup = {
  mercadoLibreStartConnection(request, call) {
    const opened = openStore(request, call, [salesChannelKeeper]);
    return { ok: true, authorizationUrl: beginAuthorization(call, opened) };
  },

  mercadoLibreGetStatus(request, call) {
    const { place, account } = openStore(request, call, [salesChannelVisitor]);
    return { ...describeStatus(call, account, findConnection(call.draft, place)) };
  },

  /** Here `storeId` is the id of the warehouse, by which the connected store is found. */
  mercadoLibreSetManagedWarehouse(request, call) {
    const warehouseId = readText(request, "storeId");
    const connection = findWarehouseConnection(call.draft, readText(request, "ownerUid"), warehouseId);
    if (!connection || !call.actsForStore(connection, [salesChannelKeeper])) throw storeAccessRefused();
    requireSalesTold(call, connection);
    const formerId = connection.warehouseId;
    if (warehouseId === formerId) return { ok: true };
    for (const link of listLinks(call.draft, connection)) {
      if (formerId) withdrawStock(call.draft, link, formerId);
      saveLink(call.draft, { ...link, isWaiting: true });
    }
    saveConnection(call.draft, { ...connection, warehouseId });
    return { ok: true };
  },

  /** Disconnects the account. Its links are remembered for when the same account is connected again. */
  mercadoLibreDisconnect(request, call) {
    const { place } = openStore(request, call, [salesChannelKeeper]);
    requireConfirmation(request, confirmationPhrases.disconnect);
    requireSalesTold(call, findConnection(call.draft, place));
    forgetConnection(call.draft, place);
    return { ok: true };
  },

  mercadoLibreListSellerListings(request, call) {
    const { connection } = openMarketplace(request, call, salesChannelKeeper);
    const found = listListings(call.draft, connection.sellerId, readText(request, "status"));
    const offset = Math.max(0, Math.floor(readNumber(request, "offset")));
    const limit = Math.min(LONGEST_PAGE, Math.max(1, Math.floor(readNumber(request, "limit"))));
    const listings = found.slice(offset, offset + limit).map((listing) => describeListing(call, connection, listing));
    return { ok: true, listings, paging: { offset, limit, total: found.length } };
  },

  mercadoLibreGetSellerListingsByIds(request, call) {
    const { connection } = openMarketplace(request, call, salesChannelKeeper);
    const itemIds = Array.isArray(request.itemIds) ? request.itemIds.slice(0, LONGEST_PAGE) : [];
    const listings = itemIds
      .flatMap((id) => (typeof id === "string" && id ? (findListing(call.draft, id) ?? []) : []))
      .filter(({ sellerId }) => sellerId === connection.sellerId)
      .map((listing) => describeListing(call, connection, listing));
    return { ok: true, listings };
  },

  mercadoLibreLinkListing(request, call) {
    const { account, connection } = openMarketplace(request, call, salesChannelKeeper);
    requireSalesTold(call, connection);
    const publication = tellLink(call, connection, linkProduct(call.draft, account, connection, request));
    const partial = publication.stockSyncStatus !== "synced";
    return { ok: true, publication, partial, ...(partial && { message: PARTLY_LINKED }) };
  },

  mercadoLibreUnlinkListing(request, call) {
    const { place } = openStore(request, call, [salesChannelKeeper]);
    requireConfirmation(request, confirmationPhrases.unlink);
    requireSalesTold(call, findConnection(call.draft, place));
    forgetLink(call.draft, place, readText(request, "productId"));
    return { ok: true };
  },

  mercadoLibreSyncProduct(request, call) {
    const { connection } = openMarketplace(request, call, salesChannelKeeper);
    const productId = readText(request, "productId");
    const link = productId ? findLink(call.draft, connection, productId) : undefined;
    if (!link) throw new ServiceError("NOT_FOUND", "Este producto ya no está vinculado con Mercado Libre.");
    requireTellingStock(connection);
    return { ok: true, result: { ...tellLink(call, connection, link) } };
  },

  mercadoLibreSyncAll(request, call) {
    const { connection } = openMarketplace(request, call, salesChannelKeeper);
    requireTellingStock(connection);
    renewLinks(call.draft, connection);
    return { ok: true };
  },

  /** Only compares the stock, so anybody who can see the channel may ask for it. */
  mercadoLibreRefreshAllStatus: {
    async inSteps(request, step) {
      const open = (call: FunctionCall) => openMarketplace(request, call, salesChannelVisitor).connection;
      const productIds = await step((call) => listLinks(call.draft, open(call)).map(({ productId }) => productId));
      for (let start = 0; start < productIds.length; start += LINKS_AT_ONCE) {
        await step((call) => {
          const connection = open(call);
          for (const productId of productIds.slice(start, start + LINKS_AT_ONCE)) {
            const link = findLink(call.draft, connection, productId);
            // Stock that still has to be sent needn't be compared.
            if (link && !link.isWaiting) checkStock(call.draft, connection, link);
          }
        });
      }
      return { ok: true };
    },
  },

  mercadoLibreSetSyncPaused(request, call) {
    const { place } = openStore(request, call, [salesChannelKeeper]);
    const connection = requireConnection(call, place);
    const syncPaused = request.paused === true;
    if (syncPaused) requireConfirmation(request, confirmationPhrases.pause);
    saveConnection(call.draft, { ...connection, syncPaused });
    return { ok: true };
  },

  /**
   * Saves what the marketplace says about an order's money, which turns the order into a sale. For an order that the
   * local marketplace doesn't know, the first answer estimates the payout, and the next one knows it.
   */
  mercadoLibreRefreshOrder(request, call) {
    const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
    if (!call.actsForStore(place, [isAdministratorProfile])) throw storeAccessRefused();
    const account = call.accountDocuments(place.ownerUid);
    const orderId = readText(request, "orderId");
    const stored = orderId ? account.get("orders", orderId) : undefined;
    const known = isRecord(stored?.marketplace) ? stored.marketplace : {};
    if (!stored || stored.storeId !== place.storeId || known.provider !== "mercadolibre") {
      throw new ServiceError("NOT_FOUND", "Este pedido no existe en Mercado Libre.");
    }
    const purchase = findPurchaseOfOrder(call.draft, orderId);
    const isPaidOut = purchase ? purchase.isPaidOut : readText(known, "netReceivableSource") !== "";
    return { ok: true, ...noteMarketplaceMoney(account, { ...stored, id: orderId }, { isPaidOut, now: call.now }) };
  },
};

const PARTLY_LINKED = "La publicación quedó vinculada, pero Mercado Libre aún no confirma el stock.";

function requireConnection(call: FunctionCall, place: OpenedStore["place"]): Connection {
  const connection = findConnection(call.draft, place);
  if (connection) return connection;
  throw refuse("Esta tienda no está conectada con Mercado Libre.");
}

/** Opens the store's connection for a request that the marketplace itself has to answer. */
function openMarketplace(
  request: PlainRecord,
  call: FunctionCall,
  right: Right,
): OpenedStore & { connection: Connection } {
  const opened = openStore(request, call, [right]);
  const connection = requireConnection(call, opened.place);
  requireReachable(call, connection);
  return { ...opened, connection };
}

function requireReachable({ draft }: FunctionCall, connection: Connection): void {
  if (isReachable(draft, connection)) return;
  throw new ServiceError("UNAVAILABLE", "Mercado Libre no responde en este momento. Intenta de nuevo en unos minutos.");
}

/**
 * Refuses while sales are still arriving. What was sold until now has to leave the stock of the products that are
 * linked now: later nobody could say whose stock it was.
 */
function requireSalesTold(call: FunctionCall, connection: Connection | undefined): void {
  if (!connection) return;
  requireReachable(call, connection);
  if (!findUntoldPurchase(call.draft, connection.sellerId)) return;
  throw new ServiceError("UNAVAILABLE", "Están llegando ventas de Mercado Libre. Intenta de nuevo en un momento.");
}

function requireTellingStock(connection: Connection): void {
  if (tellsStock(connection)) return;
  throw refuse(
    connection.syncPaused
      ? "El stock está pausado. Reanúdalo para enviarlo a Mercado Libre."
      : "Elige primero el depósito que administra Quorvi.",
  );
}

/**
 * Sends a product's stock at once if that is allowed and no buyer has taken any of it meanwhile. Otherwise the stock
 * waits.
 */
function tellLink(call: FunctionCall, connection: Connection, link: ProductLink): MercadoLibrePublicationLink {
  const { draft } = call;
  if (!tellsStock(connection) || findUntoldPurchase(draft, connection.sellerId)) {
    const waiting = { ...link, isWaiting: true };
    saveLink(draft, waiting);
    return describeLink(call, waiting);
  }
  const told = tellStock(draft, connection, link, readStockOutcome(call.wantedOutcome));
  saveConnection(draft, { ...connection, lastSyncAt: call.now });
  return describeLink(call, told);
}
