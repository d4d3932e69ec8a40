import { hasSameContent } from "../../src/core/rules/fingerprint";
import type { Draft, RowChange, RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { Follower } from "../followWrites";
import type { Marketplace, SellerAccount } from "../services/marketplace";
import { type StorePlace, toStoreKey } from "../storePlace";
import type { MarketplaceLine } from "./askMarketplace";
import { CONNECTION_TABLE, type Connection, findOpenConnection, tellsStock } from "./connections";
import { hearPurchases } from "./hearPurchases";
import { KNOWN_SELLER_TABLE, type KnownSeller, noteSeller } from "./knownSellers";
import { findLink, findWaitingLink, LINK_TABLE, notToldYet, type ProductLink, saveLink } from "./links";
import { tellStock } from "./tellStock";

/**
 * Tells the shop and the marketplace what is new on the other side:
 *
 *     a till sells  → the product's link waits        ─┐
 *     a buyer buys  → the marketplace sends a notice  ─┼→ first all purchases, then the stock that is left
 *     the line, the account, or its stock is back     ─┘
 *
 * In the other order, the marketplace would get units to sell that a buyer has already taken. If the marketplace doesn't
 * answer, a Firebase project repeats its triggers. The local backend waits for the next news.
 */
export function createNewsExchange(marketplace: Marketplace): Follower[] {
  /** The stores whose news is being exchanged. True if there has been more since. */
  const running = new Map<string, boolean>();
  const exchange = async (change: RunChange, { ownerUid, storeId }: StorePlace) => {
    const place = { ownerUid, storeId };
    const key = toStoreKey(place);
    if (running.has(key)) return void running.set(key, true);
    try {
      do {
        running.set(key, false);
        await exchangeNews({ change, marketplace }, place);
      } while (running.get(key));
    } finally {
      running.delete(key);
    }
  };
  return [CONNECTION_TABLE, LINK_TABLE, KNOWN_SELLER_TABLE].map((table) => ({
    table,
    isWork: table === CONNECTION_TABLE,
    problem: "Shop and marketplace don't hear of each other",
    follow: (change, followed) => (isNews(followed) ? exchange(change, followed.after as StorePlace) : undefined),
  }));
}

function isNews({ table, before, after }: RowChange): boolean {
  if (!after) return false;
  if (table === LINK_TABLE) return (after as ProductLink).isWaiting;
  if (table === KNOWN_SELLER_TABLE)
    return before !== undefined && isSellerNews(before as KnownSeller, after as KnownSeller);
  // That stock was sent is no news.
  return !hasSameContent(before, { ...after, lastSyncAt: (before as Connection | undefined)?.lastSyncAt });
}

/** A marketplace that didn't answer is asked again, until it does. */
const isSellerNews = (before: KnownSeller, after: KnownSeller): boolean =>
  before.noticeId !== after.noticeId || (after.isSilent && !before.isSilent);

/** Exchanges everything that is new in a store and in its seller account. */
export async function exchangeNews(line: MarketplaceLine, place: StorePlace): Promise<void> {
  const account = await line.change((draft) => findOpenConnection(draft, place));
  if (!account) return;
  await hearPurchases(line, account);
  for (;;) {
    const link = await line.change((draft) => findNextLink(draft, account));
    if (!link) return;
    await tellStock(line, link).catch((error) => {
      if (error instanceof ServiceError && error.status === "UNAVAILABLE") throw error;
      console.warn("A product's stock was set aside:", error);
      return line.change((draft) => setAside(draft, link));
    });
  }
}

function findNextLink(draft: Draft, account: SellerAccount): ProductLink | undefined {
  const connection = findOpenConnection(draft, account);
  if (!connection || !tellsStock(connection)) return undefined;
  const link = findWaitingLink(draft, connection);
  // Everything has moved to the present warehouse.
  if (!link) noteSeller(draft, connection, { leftWarehouseIds: [] });
  return link;
}

/** Lets the other products go on when the stock of one can't be read. */
function setAside(draft: Draft, link: ProductLink): void {
  const current = findLink(draft, link, link.productId);
  const told = { ...notToldYet, status: "blocked" as const, problem: "no pudimos leer su stock en la tienda" };
  if (current) saveLink(draft, { ...current, isWaiting: false, told });
}
