/**
 * One business operation: the documents that it writes and the stock that it moves. The cloud keeps all of it or nothing,
 * and once for each key, however often it is sent.
 */
export interface InventoryMutationRequest {
  ownerUid: string;
  storeId: string;
  profileId: string;
  /** What was done, such as "pos-sale-create". */
  source: string;
  idempotencyKey: string;
  /** When the stock moved, by the cloud's clock. Without it, when the cloud hears of it. A difference can have its own. */
  happenedAt?: string;
  /** The buyer's catalog order that this sells. */
  buyerOrder?: SoldBuyerOrder;
  promotionCampaignId: string;
  promotionChannel: "catalog" | "pos";
  promotionPaymentMethod: string;
  inventoryDeltas: readonly object[];
  writes: readonly InventoryMutationWrite[];
}

/** A buyer's order can be sold once. Whoever comes second has the whole operation refused. */
export interface SoldBuyerOrder {
  id: string;
  /** The operation gives back what the catalog held for the buyer, and takes its own: that must be held still. */
  isReserved: boolean;
  /** True if the order was put aside in a saved cart. That cart can be sold whatever became of the order. */
  isPutAside?: boolean;
}

export interface InventoryMutationWrite {
  collectionName: string;
  id: string;
  mode: "set" | "update" | "delete";
  data?: object;
  merge: boolean;
  /** What the document must still hold; otherwise the whole operation is refused. */
  precondition?: { fieldEquals: Readonly<Record<string, unknown>> };
}
