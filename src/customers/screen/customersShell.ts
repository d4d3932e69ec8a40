import type { TeamProfile } from "../../core/rules/profiles";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { AuthorizationEvent, AuthorizationLog } from "../authorizations/authorizationLog";
import type { CustomerRecord } from "../customerRecord";

/** What the page of customers reads of the surrounding application, and asks of it. */
export interface CustomersShell {
  activeStoreId: string;
  storeName: string;
  /** All customers of the store, as they are stored. */
  activeCustomers: readonly CustomerRecord[];
  /**
   * Returns all customers once the device has them. Rejects while it has only some, since they would pass for the whole
   * store.
   */
  readAllCustomers: () => Promise<readonly CustomerRecord[]>;
  selectedProfile: TeamProfile;
  /** True for administrators. */
  isMaster: boolean;
  /** True for restaurants, whose guests mostly leave only a name. */
  restaurantMode: boolean;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
  /** Saves a customer on the device first. */
  onPersistCustomer: (customer: Partial<CustomerRecord>) => Promise<CustomerRecord>;
  /** Saves up to some hundreds at once: either all of them or none. */
  onPersistCustomers: (customers: readonly Partial<CustomerRecord>[]) => Promise<void>;
  /** Deletes a customer, and offers to undo that for some seconds. */
  queueDelete: (customer: CustomerRecord) => unknown;
  onCloudRecordsWritten: (collection: "authorization_logs", records: AuthorizationLog[]) => void;
  onAuthorizationRequested: (event: AuthorizationEvent) => unknown;
}
