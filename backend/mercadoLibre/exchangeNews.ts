import { asInCloud } from "../asInCloud";
import type { Database } from "../database";
import { isStoreDeleted } from "../deletion/deletedStores";
import type { Draft, RowChange, RowReader } from "../draft";
import type { Follower } from "../followWrites";
import { type StorePlace, toStoreKey } from "../storePlace";
import { receivePurchase, setAsidePurchase } from "./arrivals";
import {
  CONNECTION_TABLE,
  type Connection,
  findConnection,
  isReachable,
  saveConnection,
  tellsStock,
} from "./connections";
import { tellStock } from "./linkedStock";
import { findWaitingLink, LINK_TABLE, notToldYet, type ProductLink, saveLink } from "./links";
import { findUntoldPurchase, PURCHASE_TABLE, type Purchase } from "./marketplace/purchases";
import { SELLER_TABLE } from "./marketplace/sellers";

/**
 * Tells the shop and the marketplace what is new on the other side. The news is stored in rows, and exchanged as soon
 * as the connection works:
 *
 *     a till sells  → the product's link waits   ─┐
 *     a buyer buys  → the purchase is news       ─┼→ first all purchases, then the stock that is left
 *     the line, the account, or its stock is back ┘
 *
 * In the other order, the marketplace would get units to sell that a buyer has already taken.
 */
export function createNewsExchange(database: Database, signal: AbortSignal): Follower[] {
  const running = new Set<string>();
  const exchange = async (place: StorePlace) => {
    const key = toStoreKey(place);
    if (running.has(key)) return;
    running.add(key);
    try {
      while (!signal.aborted && findNews(database, place)) await exchangeOne(database, place);
    } finally {
      running.delete(key);
    }
  };
  return [CONNECTION_TABLE, LINK_TABLE, PURCHASE_TABLE, SELLER_TABLE].map((table) => ({
    table,
    isWork: table === CONNECTION_TABLE,
    problem: "Shop and marketplace don't hear of each other",
    follow: (_change, followed) => Promise.all(listConcerned(database, followed).map(exchange)),
  }));
}

function listConcerned(reader: RowReader, { table, key, after }: RowChange): StorePlace[] {
  if (!after) return [];
  if (table === LINK_TABLE || table === CONNECTION_TABLE) return [after as StorePlace];
  if (table !== PURCHASE_TABLE && table !== SELLER_TABLE) return [];
  const sellerId = table === SELLER_TABLE ? key : (after as Purchase).sellerId;
  return reader.find<Connection>(CONNECTION_TABLE, { sellerId }).map(([, connection]) => connection);
}

type News = { connection: Connection } & ({ purchase: Purchase } | { link: ProductLink });

function findNews(reader: RowReader, place: StorePlace): News | undefined {
  const connection = findConnection(reader, place);
  // The stock that disappears while a store is deleted isn't reported: its listings stay as they are.
  if (!connection || !isReachable(reader, connection) || isStoreDeleted(reader, place)) return undefined;
  const purchase = findUntoldPurchase(reader, connection.sellerId);
  if (purchase) return { connection, purchase };
  const link = tellsStock(connection) ? findWaitingLink(reader, connection) : undefined;
  return link && { connection, link };
}

/** Exchanges one piece of news. If that fails, it is set aside, so that the others don't have to wait. */
async function exchangeOne(database: Database, place: StorePlace): Promise<void> {
  const change = (decide: (draft: Draft, news: News) => void) =>
    database.change(
      asInCloud((draft) => {
        const news = findNews(draft, place);
        if (news) decide(draft, news);
      }),
    );
  try {
    await change(tell);
  } catch (error) {
    console.warn("The marketplace's news, or the shop's, were set aside:", error);
    await change(setAside);
  }
}

function tell(draft: Draft, news: News): void {
  const { connection } = news;
  if ("purchase" in news) receivePurchase(draft, connection, news.purchase);
  else {
    tellStock(draft, connection, news.link);
    saveConnection(draft, { ...connection, lastSyncAt: draft.now });
  }
}

function setAside(draft: Draft, news: News): void {
  if ("purchase" in news) setAsidePurchase(draft, news.connection, news.purchase);
  else {
    const told = { ...notToldYet, status: "blocked" as const, problem: "no pudimos leer su stock en la tienda" };
    saveLink(draft, { ...news.link, isWaiting: false, told });
  }
}
