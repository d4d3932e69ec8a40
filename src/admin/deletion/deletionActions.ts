import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { deleteAccountWithBackup } from "./deleteAccount";
import { deleteProfileWithRecords } from "./deleteProfile";
import { deleteStoreCompletely } from "./deleteStore";
import type { DeletionServices } from "./deletionServices";
import { formatStore } from "./formatStore";

/**
 * All that deletes for good. Each asks first, by name; then the cloud deletes, and after it this device forgets. What fails
 * halfway is said, and whoever asks again deletes the rest.
 */
export function createDeletionActions(services: DeletionServices) {
  return {
    deleteProfileWithRecords: (profile: TeamProfile, restaurantMode?: boolean) =>
      deleteProfileWithRecords(services, profile, restaurantMode),
    formatStore: (store: StoreRecord, restaurantMode?: boolean) => formatStore(services, store, restaurantMode),
    deleteStoreCompletely: (store: StoreRecord, restaurantMode?: boolean) =>
      deleteStoreCompletely(services, store, restaurantMode),
    deleteAccountWithBackup: () => deleteAccountWithBackup(services),
  };
}

export type DeletionActions = ReturnType<typeof createDeletionActions>;
