import type { StoreRecord } from "../../core/rules/accountRecords";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { Ranking } from "../salesRanking";

/**
 * The records that a catalog is made of. They are the same for publishing it and for checking whether it is current.
 */
export interface PublicationInput extends Ranking {
  /** The id of the account's owner. */
  uid: string;
  store: StoreRecord;
  /** The store's whole inventory. It includes component groups, which determine the stock of other products. */
  inventoryItems: readonly InventoryProduct[];
}

/** What a waiting person is told about the progress. */
export interface PublishProgressEvent {
  phase: "index" | "watermark" | "upload" | "complete";
  completed?: number;
  total?: number;
  /** The progress from 0 to 100. */
  percent: number;
  message: string;
}

export interface PublishObserver {
  onProgress?: (event: PublishProgressEvent) => void;
  /** Aborted when nobody waits for this publication any more. It then ends before its next file. */
  signal?: AbortSignal;
}

/** The state of a catalog in its index documents, by which buyers' pages find it. */
export type IndexDocStatus = "preparing" | "ready" | "published" | "blocked";
