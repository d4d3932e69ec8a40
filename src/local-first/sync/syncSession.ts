import type { StoreCollection } from "../../core/rules/storeCollections";
import type { LocalSyncModule } from "./moduleMarkers";

/**
 * For whom a pass sends, and what it may touch of the application around it. Taken once, when the pass begins: while the
 * cloud answers, somebody may open another store or sign out.
 */
export interface SyncSession {
  /** Whose data it writes. */
  ownerUid: string;
  storeId: string;
  profileId: string;
  /** The device was let in by the owner and has no account of its own. */
  isInvitedDevice: boolean;
  /** What the pages know of the store's records. */
  listRecords<Row extends object>(collection: StoreCollection): readonly Row[];
  /** Shows the records as the device holds them now. What the pages know newer stays. */
  showRecords(collection: StoreCollection, records: readonly object[]): void;
  /** Takes records off the pages that neither the cloud nor the device has any more. */
  dropRecords(collection: StoreCollection, ids: readonly string[]): void;
  /** The store's other devices are told when the pass ends. */
  noteCloudChange(modules: readonly LocalSyncModule[], reason: string): void;
}
