import type { CollectionRef, StoreCollection } from "../../core/rules/storeCollections";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";

type DeletedThing = "profile" | "store data" | "store" | "account";

/** What the application hands in to whoever deletes for good. */
export interface DeletionServices {
  /** The records that it holds, of every store. */
  getCollections(): Record<StoreCollection, readonly object[]>;
  /** Whoever is signed in. */
  getAccountUid(): string;
  /** To a device of the staff the cloud refuses most of this: half of it would be gone by then. */
  mayDelete(what: DeletedThing): boolean;
  canReachCloud(): boolean;
  /** Lets all that waits for the store go up. Then nothing more of it does until the work ends. */
  withSettledOutbox<Result>(storeId: string, work: () => Promise<Result>): Promise<Result>;
  /** Nothing of these stores is sent until the work ends, and nobody is told that they are gone. */
  withClosedStores<Result>(storeIds: readonly string[], work: () => Promise<Result>): Promise<Result>;
  /** Tells the store's other devices which collections lost something. */
  announceDeletion(storeId: string, collectionNames: readonly string[]): Promise<unknown>;
  onRecordsDeleted(storeId: string, refs: readonly CollectionRef[]): void;
  onProfileRemoved(profileId: string): void;
  onStoreFormatted(storeId: string): void;
  /** The next store is empty when the account has no other. */
  onStoreDeleted(nextStoreId: string, deletedStoreId: string): void;
  /** Signs out, and leaves nothing of the account in sight. */
  onAccountDeleted(): Promise<void>;
  showNotification: ShowNotification;
  setConfirmDialog(request: ConfirmRequest): void;
}

const OFFLINE = "Sin conexión a internet. Lo borrado volvería desde la nube: conéctate e inténtalo de nuevo.";
const NOT_ALLOWED = "Este perfil no tiene permiso para borrar esto.";

/** Nobody is asked about what can't be done now, or isn't theirs to do. */
export function askToDelete(services: DeletionServices, what: DeletedThing, request: ConfirmRequest): void {
  if (canDeleteNow(services, what)) services.setConfirmDialog(request);
}

/** Says why not. */
export function canDeleteNow(services: DeletionServices, what: DeletedThing): boolean {
  const problem = !services.mayDelete(what) ? NOT_ALLOWED : !services.canReachCloud() ? OFFLINE : "";
  if (problem) services.showNotification(problem, "error");
  return problem === "";
}
