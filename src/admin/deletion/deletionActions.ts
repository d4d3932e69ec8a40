import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { deleteAccountWithBackup } from "./deleteAccount";
import { deleteProfileWithRecords } from "./deleteProfile";
import { deleteStoreCompletely } from "./deleteStore";
import type { DeletionServices } from "./deletionServices";
import { formatStore } from "./formatStore";

/**
 * Creates the actions that delete something permanently. Each asks for confirmation first and names what is deleted.
 * Then the cloud deletes it, and after that this device. A failure is reported, and repeating the action deletes the
 * rest.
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
