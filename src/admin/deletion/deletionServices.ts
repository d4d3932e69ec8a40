import type { CollectionRef, StoreCollection } from "../../core/rules/storeCollections";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";

type DeletedThing = "profile" | "store data" | "store" | "account";

/** What the shell provides for permanent deletions. */
export interface DeletionServices {
  /** Returns the loaded records of every store. */
  getCollections(): Record<StoreCollection, readonly object[]>;
  /** Returns the uid of the signed-in account. */
  getAccountUid(): string;
  /**
   * Returns true when this device may delete such a thing. The cloud refuses most of this to the staff's devices, but
   * only after a part would already be deleted.
   */
  mayDelete(what: DeletedThing): boolean;
  canReachCloud(): boolean;
  /** Sends all queued changes of the store, then runs `work`. Nothing more is sent for the store until that ends. */
  withSettledOutbox<Result>(storeId: string, work: () => Promise<Result>): Promise<Result>;
  /** Runs `work` without sending anything for these stores, and without the notice that they no longer exist. */
  withClosedStores<Result>(storeIds: readonly string[], work: () => Promise<Result>): Promise<Result>;
  /** Informs the store's other devices about the collections from which records were deleted. */
  announceDeletion(storeId: string, collectionNames: readonly string[]): Promise<unknown>;
  onRecordsDeleted(storeId: string, refs: readonly CollectionRef[]): void;
  onProfileRemoved(profileId: string): void;
  onStoreFormatted(storeId: string): void;
  /** Called after a store was deleted. `nextStoreId` is empty when the account has no other store. */
  onStoreDeleted(nextStoreId: string, deletedStoreId: string): void;
  /** Signs the account out and removes its data from the screen. */
  onAccountDeleted(): Promise<void>;
  showNotification: ShowNotification;
  setConfirmDialog(request: ConfirmRequest): void;
}

const OFFLINE = "Sin conexión a internet. Lo borrado volvería desde la nube: conéctate e inténtalo de nuevo.";
const NOT_ALLOWED = "Este perfil no tiene permiso para borrar esto.";

/** Opens the confirmation dialog, unless the deletion isn't possible now or isn't allowed. */
export function askToDelete(services: DeletionServices, what: DeletedThing, request: ConfirmRequest): void {
  if (canDeleteNow(services, what)) services.setConfirmDialog(request);
}

/** Returns false when the deletion isn't possible, after telling the person why. */
export function canDeleteNow(services: DeletionServices, what: DeletedThing): boolean {
  const problem = !services.mayDelete(what) ? NOT_ALLOWED : !services.canReachCloud() ? OFFLINE : "";
  if (problem) services.showNotification(problem, "error");
  return problem === "";
}
