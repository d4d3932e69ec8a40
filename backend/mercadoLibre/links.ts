import type { MercadoLibreMappingRow, MercadoLibreStockStatus } from "../../src/core/backend/mercadoLibreRecords";
import type { Draft, RowReader } from "../draft";
import type { Listing, SellerAccount } from "../services/marketplace";
import { type StorePlace, toStoreKey } from "../storePlace";

/** A product whose stock the marketplace follows. */
export interface ProductLink extends SellerAccount {
  productId: string;
  /** One row for each variant, or a single row. */
  rows: MercadoLibreMappingRow[];
  /** True when the marketplace hasn't been told the current stock yet. */
  isWaiting: boolean;
  told: ToldStock;
}

/** The result of sending stock to the marketplace. */
export interface ToldStock {
  /** The shop's stock for each row. */
  stocks: number[];
  observed: number | null;
  full: number;
  /** The units that can be changed from here. Null when the marketplace allows no change. */
  editable: number | null;
  status: MercadoLibreStockStatus;
  /** Why the marketplace didn't accept the stock, as a text for people. */
  problem: string;
}

export const notToldYet: ToldStock = {
  stocks: [],
  observed: null,
  full: 0,
  editable: null,
  status: "pending",
  problem: "",
};

export const LINK_TABLE = "marketplace-links";
/** The table that says which product a listing belongs to. */
export const LINKED_ITEM_TABLE = "marketplace-linked-items";

interface LinkedItem {
  productId: string;
  /** The listing's title when it was linked. Missing in older rows. */
  title?: string;
}

const toKey = (place: StorePlace, id: string) => `${toStoreKey(place)}/${id}`;

/** Finds a product's link. One that belongs to another seller account than the store's current one is ignored. */
export function findLink(reader: RowReader, account: SellerAccount, productId: string): ProductLink | undefined {
  const link = reader.get<ProductLink>(LINK_TABLE, toKey(account, productId));
  return link?.sellerId === account.sellerId ? link : undefined;
}

export function findLinkOfItem(reader: RowReader, account: SellerAccount, itemId: string): ProductLink | undefined {
  const item = reader.get<LinkedItem>(LINKED_ITEM_TABLE, toKey(account, itemId));
  const link = item && findLink(reader, account, item.productId);
  return link?.rows.some((row) => row.itemId === itemId) ? link : undefined;
}

export const findItemTitle = (reader: RowReader, place: StorePlace, itemId: string): string | undefined =>
  reader.get<LinkedItem>(LINKED_ITEM_TABLE, toKey(place, itemId))?.title;

export function listLinks(reader: RowReader, { ownerUid, storeId, sellerId }: SellerAccount): ProductLink[] {
  return reader.find<ProductLink>(LINK_TABLE, { ownerUid, storeId, sellerId }).map(([, link]) => link);
}

export function findWaitingLink(
  reader: RowReader,
  { ownerUid, storeId, sellerId }: SellerAccount,
): ProductLink | undefined {
  const wanted = { ownerUid, storeId, sellerId, isWaiting: true };
  return reader.findPage<ProductLink>(LINK_TABLE, wanted, { limit: 1 })[0]?.[1];
}

export const listItemIds = ({ rows }: Pick<ProductLink, "rows">): string[] => [
  ...new Set(rows.map(({ itemId }) => itemId)),
];

export function saveLink(draft: Draft, link: ProductLink): void {
  draft.set(LINK_TABLE, toKey(link, link.productId), link);
}

/** Has the marketplace told the stock of all these products again. */
export function renewLinks(draft: Draft, seller: SellerAccount): void {
  for (const link of listLinks(draft, seller)) saveLink(draft, { ...link, isWaiting: true });
}

export function addLink(draft: Draft, link: ProductLink, listings: readonly Pick<Listing, "id" | "title">[]): void {
  forgetLink(draft, link, link.productId);
  saveLink(draft, link);
  for (const itemId of listItemIds(link)) {
    const title = listings.find(({ id }) => id === itemId)?.title;
    draft.set(LINKED_ITEM_TABLE, toKey(link, itemId), { productId: link.productId, title } satisfies LinkedItem);
  }
}

export function forgetLink(draft: Draft, place: StorePlace, productId: string): void {
  const link = draft.get<ProductLink>(LINK_TABLE, toKey(place, productId));
  if (!link) return;
  draft.delete(LINK_TABLE, toKey(place, productId));
  for (const itemId of listItemIds(link)) draft.delete(LINKED_ITEM_TABLE, toKey(place, itemId));
}
