import type { StoreRecord } from "../../core/rules/accountRecords";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { Ranking } from "../salesRanking";

/** What a catalog is made of: the same for what is published, and for telling whether that is still current. */
export interface PublicationInput extends Ranking {
  /** The account's owner. */
  uid: string;
  store: StoreRecord;
  /** Everything in the store's inventory: component groups say how much there is of other products. */
  inventoryItems: readonly InventoryProduct[];
}

/** What the person who waits is told. */
export interface PublishProgressEvent {
  phase: "index" | "watermark" | "upload" | "complete";
  completed?: number;
  total?: number;
  /** 0 to 100. */
  percent: number;
  message: string;
}

export interface PublishObserver {
  onProgress?: (event: PublishProgressEvent) => void;
  /** Nobody waits for this publication any longer: it ends before its next file. */
  signal?: AbortSignal;
}

/** What the small documents say of a catalog, by which buyers' pages find it. */
export type IndexDocStatus = "preparing" | "ready" | "published" | "blocked";
