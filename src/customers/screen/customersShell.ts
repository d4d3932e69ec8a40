import type { TeamProfile } from "../../core/rules/profiles";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { AuthorizationEvent, AuthorizationLog } from "../authorizations/authorizationLog";
import type { CustomerRecord } from "../customerRecord";

/** What the steps on the page of customers read, and what they ask of the application around it. */
export interface CustomersShell {
  activeStoreId: string;
  storeName: string;
  /** All of the store's, as they are stored. */
  activeCustomers: readonly CustomerRecord[];
  /** The same, once the device has them all. Rejects while it has only some: they would pass for the whole store. */
  readAllCustomers: () => Promise<readonly CustomerRecord[]>;
  selectedProfile: TeamProfile;
  /** The profile counts as an administrator. */
  isMaster: boolean;
  /** Then they are diners, of whom most leave only their name. */
  restaurantMode: boolean;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
  /** On the device first. */
  onPersistCustomer: (customer: Partial<CustomerRecord>) => Promise<CustomerRecord>;
  /** Some hundreds at once: all of them, or none. */
  onPersistCustomers: (customers: readonly Partial<CustomerRecord>[]) => Promise<void>;
  /** Gives some seconds to have the customer back. */
  queueDelete: (customer: CustomerRecord) => unknown;
  onCloudRecordsWritten: (collection: "authorization_logs", records: AuthorizationLog[]) => void;
  onAuthorizationRequested: (event: AuthorizationEvent) => unknown;
}
