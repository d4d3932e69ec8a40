import type { MercadoLibrePublicationLink } from "../../src/core/backend/mercadoLibreRecords";
import { isAdministratorProfile } from "../../src/core/rules/permissions";
import { confirmationPhrases } from "../../src/integrations/mercadoLibre/confirmationPhrases";
import { refuse, ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup, RunStep } from "../functionCall";
import { toPurchaseId } from "../mercadoLibre/arrivals";
import { askMarketplace, type MarketplaceLine, meetSeller } from "../mercadoLibre/askMarketplace";
import { beginAuthorization, connectSeller, takeAnswer } from "../mercadoLibre/authorization";
import {
  type Connection,
  chooseWarehouse,
  findConnection,
  findWarehouseConnection,
  forgetConnection,
  saveConnection,
  tellsStock,
} from "../mercadoLibre/connections";
import { describeLink, describeListing, describeStatus } from "../mercadoLibre/describeChannel";
import { hearPurchases } from "../mercadoLibre/hearPurchases";
import { checkStock } from "../mercadoLibre/linkedStock";
import { linkProduct, readMappingRows } from "../mercadoLibre/linkProduct";
import { findLink, forgetLink, listItemIds, listLinks, type ProductLink, renewLinks } from "../mercadoLibre/links";
import { noteMarketplaceMoney } from "../mercadoLibre/orderMoney";
import { tellStock } from "../mercadoLibre/tellStock";
import { type OpenedStore, openStore } from "../openStore";
import { readNumber, readText, requireConfirmation } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";
import { type Right, salesChannelKeeper, salesChannelVisitor } from "../rights/profileRights";
import type { Listing, SellerAccount } from "../services/marketplace";

const LONGEST_PAGE = 50;
/** The most links that one change handles. Each link reads its product and the product's components. */
const LINKS_AT_ONCE = 20;

/**
 * Manages the store's seller account on Mercado Libre. Tests choose how the marketplace reacts to stock, by
 * `mercadoLibreSyncProduct` and `mercadoLibreLinkListing`: "divergent", "blocked" or "pending".
 */
export const mercadoLibreFunctions: FunctionGroup = {
  mercadoLibreStartConnection(request, call) {
    call.requireService("marketplace");
    const opened = openStore(request, call, [salesChannelKeeper]);
    return { ok: true, authorizationUrl: beginAuthorization(call, opened) };
  },

  /** Connects the seller who came back, for whoever has begun the connection. */
  mercadoLibreFinishConnection: {
    async inSteps(request, step) {
      const { marketplace, place, answer } = await step((call) => {
        const marketplace = call.requireService("marketplace");
        const { ownerUid, storeId, answer } = takeAnswer(call, readText(request, "attemptId"));
        const { place } = openStore({ ownerUid, storeId }, call, [salesChannelKeeper]);
        return { marketplace, place, answer };
      });
      const sellerId = await marketplace.takePermission(place, new URLSearchParams(answer));
      if (!sellerId) throw refuse("Mercado Libre no le dio permiso a Quorvi.");
      const seller = { sellerId, ...(await marketplace.describeSeller({ ...place, sellerId })) };
      return step((call) => {
        connectSeller(call.draft, place, seller);
        return { ok: true };
      });
    },
  },

  mercadoLibreGetStatus(request, call) {
    call.requireService("marketplace");
    const { place, account } = openStore(request, call, [salesChannelVisitor]);
    return { ...describeStatus(call, account, findConnection(call.draft, place)) };
  },

  /** Here `storeId` is the id of the warehouse, by which the connected store is found. */
  mercadoLibreSetManagedWarehouse: {
    async inSteps(request, step) {
      const warehouseId = readText(request, "storeId");
      const find = (call: FunctionCall) => {
        const connection = findWarehouseConnection(call.draft, readText(request, "ownerUid"), warehouseId);
        if (connection && call.actsForStore(connection, [salesChannelKeeper])) return connection;
        throw storeAccessRefused();
      };
      await hearSales(step, find);
      return step((call) => {
        const connection = find(call);
        if (warehouseId === connection.warehouseId) return { ok: true };
        chooseWarehouse(call.draft, connection, warehouseId);
        renewLinks(call.draft, connection);
        return { ok: true };
      });
    },
  },

  /** Disconnects the account. Its links are remembered for when the same account is connected again. */
  mercadoLibreDisconnect: {
    async inSteps(request, step) {
      const open = (call: FunctionCall) => openStore(request, call, [salesChannelKeeper]).place;
      const { line, opened } = await openLine(step, (call) => {
        const place = open(call);
        requireConfirmation(request, confirmationPhrases.disconnect);
        return findConnection(call.draft, place);
      });
      if (opened) await leaveSeller(line, opened);
      return step((call) => {
        forgetConnection(call.draft, open(call));
        return { ok: true };
      });
    },
  },

  mercadoLibreListSellerListings: {
    async inSteps(request, step) {
      const open = (call: FunctionCall) => openConnected(request, call, salesChannelKeeper).connection;
      const { line, opened: connection } = await openLine(step, open);
      const offset = Math.max(0, Math.floor(readNumber(request, "offset")));
      const limit = Math.min(LONGEST_PAGE, Math.max(1, Math.floor(readNumber(request, "limit"))));
      const part = { status: readText(request, "status"), offset, limit };
      const { listings, total } = await askMarketplace(line, connection, (marketplace) =>
        marketplace.listListings(connection, part),
      );
      return step((call) => ({
        ok: true,
        listings: describeListings(call, open(call), listings),
        paging: { offset, limit, total },
      }));
    },
  },

  mercadoLibreGetSellerListingsByIds: {
    async inSteps(request, step) {
      const open = (call: FunctionCall) => openConnected(request, call, salesChannelKeeper).connection;
      const { line, opened: connection } = await openLine(step, open);
      const itemIds = Array.isArray(request.itemIds) ? request.itemIds.slice(0, LONGEST_PAGE) : [];
      const named = itemIds.filter((id) => typeof id === "string" && id !== "");
      const listings = await askMarketplace(line, connection, (marketplace) =>
        marketplace.findListings(connection, named),
      );
      return step((call) => ({ ok: true, listings: describeListings(call, open(call), listings) }));
    },
  },

  mercadoLibreLinkListing: {
    async inSteps(request, step) {
      const open = (call: FunctionCall) => openConnected(request, call, salesChannelKeeper);
      const { line, opened: connection } = await hearSales(step, (call) => open(call).connection);
      const itemIds = listItemIds({ rows: readMappingRows(request) });
      const listings = await askMarketplace(line, connection, (marketplace) =>
        marketplace.findListings(connection, itemIds),
      );
      const link = await step((call) => {
        const { account, connection } = open(call);
        return linkProduct(call.draft, account, connection, { request, listings });
      });
      // The product is linked now. Stock that doesn't get through is sent again by itself.
      await tellStock(line, link).catch(console.warn);
      const publication = await step((call) => describeCurrentLink(call, link));
      const partial = publication.stockSyncStatus !== "synced";
      return { ok: true, publication, partial, ...(partial && { message: PARTLY_LINKED }) };
    },
  },

  mercadoLibreUnlinkListing: {
    async inSteps(request, step) {
      const open = (call: FunctionCall) => openStore(request, call, [salesChannelKeeper]).place;
      await hearSales(step, (call) => {
        const place = open(call);
        requireConfirmation(request, confirmationPhrases.unlink);
        return findConnection(call.draft, place);
      });
      return step((call) => {
        forgetLink(call.draft, open(call), readText(request, "productId"));
        return { ok: true };
      });
    },
  },

  mercadoLibreSyncProduct: {
    async inSteps(request, step) {
      const { line, opened: link } = await openLine(step, (call) => {
        const { connection } = openConnected(request, call, salesChannelKeeper);
        const productId = readText(request, "productId");
        const link = productId ? findLink(call.draft, connection, productId) : undefined;
        if (!link) throw new ServiceError("NOT_FOUND", "Este producto ya no está vinculado con Mercado Libre.");
        requireTellingStock(connection);
        return link;
      });
      await tellStock(line, link);
      return step((call) => ({ ok: true, result: { ...describeCurrentLink(call, link) } }));
    },
  },

  mercadoLibreSyncAll: {
    async inSteps(request, step) {
      const open = (call: FunctionCall) => {
        const { connection } = openConnected(request, call, salesChannelKeeper);
        requireTellingStock(connection);
        return connection;
      };
      const { line, opened } = await openLine(step, open);
      await meetSeller(line, opened);
      return step((call) => {
        renewLinks(call.draft, open(call));
        return { ok: true };
      });
    },
  },

  /** Only compares the stock, so anybody who can see the channel may ask for it. */
  mercadoLibreRefreshAllStatus: {
    async inSteps(request, step) {
      const open = (call: FunctionCall) => openConnected(request, call, salesChannelVisitor).connection;
      const { line, opened } = await openLine(step, open);
      await meetSeller(line, opened);
      const links = await step((call) => listLinks(call.draft, open(call)));
      for (let start = 0; start < links.length; start += LINKS_AT_ONCE) {
        const compared = links.slice(start, start + LINKS_AT_ONCE);
        const itemIds = compared.flatMap(listItemIds);
        const listings = await askMarketplace(line, opened, (marketplace) => marketplace.findListings(opened, itemIds));
        await step((call) => {
          const connection = open(call);
          for (const { productId } of compared) {
            const link = findLink(call.draft, connection, productId);
            // Stock that still has to be sent needn't be compared.
            if (link && !link.isWaiting) checkStock(call.draft, { connection, link, listings });
          }
        });
      }
      return { ok: true };
    },
  },

  mercadoLibreSetSyncPaused(request, call) {
    call.requireService("marketplace");
    const { connection } = openConnected(request, call, salesChannelKeeper);
    const syncPaused = request.paused === true;
    if (syncPaused) requireConfirmation(request, confirmationPhrases.pause);
    saveConnection(call.draft, { ...connection, syncPaused });
    return { ok: true };
  },

  /** Saves what the marketplace says about an order's money, which turns the order into a sale once it is paid out. */
  mercadoLibreRefreshOrder: {
    async inSteps(request, step) {
      const { line, opened } = await openLine(step, (call) => {
        const { place, order } = openOrder(request, call);
        // The store may have left the account since.
        const { sellerId = "" } = findConnection(call.draft, place) ?? {};
        return { account: { ...place, sellerId }, purchaseId: toPurchaseId(order.id) };
      });
      const charges = await askMarketplace(line, opened.account, (marketplace) =>
        marketplace.findCharges(opened.account, opened.purchaseId),
      );
      return step((call) => {
        const { account, order } = openOrder(request, call);
        return { ok: true, ...noteMarketplaceMoney(account, order, charges, call.now) };
      });
    },
  },
};

const PARTLY_LINKED = "La publicación quedó vinculada, pero Mercado Libre aún no confirma el stock.";

/** Opens what a function is about, and a line on which it can ask the marketplace between two steps. */
async function openLine<Opened>(
  step: RunStep,
  open: (call: FunctionCall) => Opened,
): Promise<{ line: MarketplaceLine; opened: Opened }> {
  const { marketplace, opened } = await step((call) => {
    const marketplace = call.requireService("marketplace");
    return { marketplace, opened: open(call) };
  });
  return { line: { marketplace, change: (decide) => step(({ draft }) => decide(draft)) }, opened };
}

/**
 * Opens a line for a function that changes what is linked, and hears first of all sales. What was sold until now has to
 * leave the stock of the products that are linked now: later nobody could say whose stock it was.
 */
async function hearSales<Opened extends Connection | undefined>(step: RunStep, open: (call: FunctionCall) => Opened) {
  const { line, opened } = await openLine(step, open);
  if (opened) await hearPurchases(line, opened);
  return { line, opened };
}

/** Hears the last sales, and forgets the seller's permission. */
async function leaveSeller(line: MarketplaceLine, account: SellerAccount): Promise<void> {
  await hearPurchases(line, account).catch((error: unknown) => {
    // A seller who has taken the permission back at the marketplace can leave here, too.
    if (!(error instanceof ServiceError) || error.status === "UNAVAILABLE") throw error;
  });
  await askMarketplace(line, account, (marketplace) => marketplace.forgetPermission(account));
}

function openConnected(
  request: PlainRecord,
  call: FunctionCall,
  right: Right,
): OpenedStore & { connection: Connection } {
  const opened = openStore(request, call, [right]);
  const connection = findConnection(call.draft, opened.place);
  if (!connection) throw refuse("Esta tienda no está conectada con Mercado Libre.");
  return { ...opened, connection };
}

function openOrder(request: PlainRecord, call: FunctionCall) {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!call.actsForStore(place, [isAdministratorProfile])) throw storeAccessRefused();
  const account = call.accountDocuments(place.ownerUid);
  const id = readText(request, "orderId");
  const stored = id ? account.get("orders", id) : undefined;
  const known = isRecord(stored?.marketplace) ? stored.marketplace : {};
  if (!stored || stored.storeId !== place.storeId || known.provider !== "mercadolibre") {
    throw new ServiceError("NOT_FOUND", "Este pedido no existe en Mercado Libre.");
  }
  return { place, account, order: { ...stored, id } };
}

function requireTellingStock(connection: Connection): void {
  if (tellsStock(connection)) return;
  throw refuse(
    connection.syncPaused
      ? "El stock está pausado. Reanúdalo para enviarlo a Mercado Libre."
      : "Elige primero el depósito que administra Quorvi.",
  );
}

const describeListings = (call: FunctionCall, connection: Connection, listings: readonly Listing[]) =>
  listings.map((listing) => describeListing(call, connection, listing));

const describeCurrentLink = (call: FunctionCall, link: ProductLink): MercadoLibrePublicationLink =>
  describeLink(call, findLink(call.draft, link, link.productId) ?? link);
