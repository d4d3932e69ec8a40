import { hasSameContent } from "../../src/core/rules/fingerprint";
import type { Draft, RowReader } from "../draft";
import type { SellerAccount, SellerDescription } from "../services/marketplace";
import { toStoreKey } from "../storePlace";

/**
 * What is known of a store's seller account, so that screens needn't ask the marketplace. It is kept when the store
 * leaves the account, since the store may come back.
 */
export interface KnownSeller extends SellerAccount, SellerDescription {
  /** When the store first connected the account. What was bought before is none of the shop's. */
  connectedAt: string;
  /** The marketplace's time until which all purchases have arrived. */
  heardUntil: string;
  /** The id of the last notice that something is new. */
  noticeId: string;
  /** True if the marketplace didn't answer the last time, or refused to. */
  isSilent: boolean;
  /** Warehouses that held the shop's stock before, as long as some of it may still be for sale there. */
  leftWarehouseIds: string[];
}

export const KNOWN_SELLER_TABLE = "marketplace-known-sellers";

const toKey = (account: SellerAccount) => `${toStoreKey(account)}/${account.sellerId}`;

export const findKnownSeller = (reader: RowReader, account: SellerAccount): KnownSeller | undefined =>
  reader.get<KnownSeller>(KNOWN_SELLER_TABLE, toKey(account));

/** Remembers what the marketplace has just said of a seller. */
export function keepSeller(draft: Draft, account: SellerAccount, description: SellerDescription): KnownSeller {
  const { now } = draft;
  const { ownerUid, storeId, sellerId } = account;
  const unknown = { connectedAt: now, heardUntil: now, noticeId: "", leftWarehouseIds: [] };
  const known = findKnownSeller(draft, account) ?? unknown;
  const seller = { ...known, ownerUid, storeId, sellerId, ...description, isSilent: false };
  draft.set(KNOWN_SELLER_TABLE, toKey(account), seller);
  return seller;
}

/** Changes what is known of a seller. Returns false if that is nothing new, or if the seller isn't known yet. */
export function noteSeller(draft: Draft, account: SellerAccount, changes: Partial<KnownSeller>): boolean {
  const known = findKnownSeller(draft, account);
  const seller = { ...known, ...changes };
  if (!known || hasSameContent(known, seller)) return false;
  draft.set(KNOWN_SELLER_TABLE, toKey(account), seller);
  return true;
}
