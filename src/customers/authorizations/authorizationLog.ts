import type { Transaction } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { transactNow } from "../../core/backend/writeNow";
import type { TeamProfile } from "../../core/rules/profiles";
import type { CustomerRecord } from "../customerRecord";

/** What each kind of request holds beyond its common fields. Amounts are whole pesos. */
interface RequestFields {
  sale_date_change: {
    /** The date as YYYY-MM-DD, and as it is shown. */
    requestedDate: string;
    requestedDateLabel: string;
  };
  cash_base_difference: {
    /** The turn that is waiting to begin. Older requests don't name it. */
    turnId?: string;
    /** What the asker had counted last. A colleague may have begun with it since: `difference` is from what they left. */
    expectedBase: number;
    /** What the asker has found in the drawer. */
    requestedBase: number;
    difference: number;
    /** The missing amount; 0 when there is more than expected. */
    deductionAmount: number;
  };
  customer_update: {
    customerId: string;
    customerName: string;
    originalCustomer: Partial<CustomerRecord>;
    requestedCustomer: Partial<CustomerRecord>;
  };
  sale_adjustment: { saleId: string; requestedAction: "edit" | "delete"; originalSale: object };
  pin_reset: { profileRole: string; securityMode: string; requestedBy: string; requestedByName: string };
}

export type RequestType = keyof RequestFields;

/**
 * Records of something that was done, for the administrators to look at later. Each operation writes its own fields.
 */
type TraceType =
  | "sale_cancellation"
  | "order_cancellation"
  | "layaway_order_edit"
  | "order_only_edit"
  | "sale_edit"
  | "customers_restore"
  | "orders_bulk_delete_safe"
  | "shipping_quote_99envios"
  | "shipping_manual_external_guide";

/** A request to the store's administrators with their decision, or a record of something that was done. */
export interface AuthorizationLog {
  id: string;
  storeId: string;
  /** Entries of type "discount" hold the decision on a request that is stored elsewhere. */
  type: RequestType | "discount" | TraceType;
  /** Records of something that was done are "completed" from the start. */
  status: "pending" | "approved" | "rejected" | "completed";
  profileId: string;
  profileName: string;
  description: string;
  date: string;
  requestedAt?: string;
  /** The administrator's name. Empty for rejected requests, like the time. */
  approvedBy?: string;
  approvedByProfileId?: string;
  approvedAt?: string;
  rejectedBy?: string;
  rejectedAt?: string;
  /** When the approval was used. It can be used only once. */
  consumedAt?: string;
  consumedByProfileId?: string;
  consumedByProfileName?: string;
  /** The turn that began with the approved difference. */
  consumedByShiftId?: string;
  [field: string]: unknown;
}

interface NewRequest<Type extends RequestType> {
  /** Made once for each request, so that sending it again after a lost answer doesn't create a second one. */
  id: string;
  storeId: string;
  type: Type;
  profile: Pick<TeamProfile, "id" | "name"> | null;
  description: string;
  fields: RequestFields[Type];
}

/** What administrators' devices are told of a new request. */
export interface AuthorizationEvent {
  eventType: "admin_authorization_requested" | "discount_authorization_requested";
  authorizationId: string;
  sourceModule: "authorizations" | "pos";
  dedupeKey: string;
  /** Identifies who is asking when no profile is open, as at a locked till. */
  requesterProfileId?: string;
}

/** What the requester's device is told of the decision. */
export interface AuthorizationDecision {
  eventType: "authorization_approved" | "authorization_rejected";
  authorizationId: string;
  requesterProfileId: string;
}

export interface RequestServices {
  onCloudRecordsWritten: (collection: "authorization_logs", records: AuthorizationLog[]) => void;
  onAuthorizationRequested: (event: AuthorizationEvent) => unknown;
}

/** Sends a request to the store's administrators, who are notified at once. Rejects when the cloud didn't accept it. */
export async function requestAuthorization<Type extends RequestType>(
  asked: NewRequest<Type>,
  services: RequestServices,
): Promise<AuthorizationLog> {
  const request = describeRequest(asked);
  const place = accountDoc("authorization_logs", request.id);
  const log = await transactNow(place, async (transaction) => {
    // After a lost answer the request may exist already, and may even be decided.
    const known = (await transaction.get(place)).data() as AuthorizationLog | undefined;
    if (!known) transaction.set(place, request);
    return known ?? request;
  });
  announceRequest(log, services);
  return log;
}

/** Builds the request alone, for callers that write it together with something else. */
export function describeRequest<Type extends RequestType>(asked: NewRequest<Type>): AuthorizationLog {
  const { id, storeId, type, profile, description, fields } = asked;
  const now = getCloudTime();
  return {
    ...fields,
    id,
    storeId,
    type,
    status: "pending",
    description,
    profileId: profile?.id ?? "",
    profileName: profile?.name ?? "",
    date: now,
    requestedAt: now,
    updatedAt: now,
  };
}

/** Notifies the administrators. Call it once the cloud has the request. */
export function announceRequest(log: AuthorizationLog, services: RequestServices): void {
  const { id, storeId, type, profileId } = log;
  services.onCloudRecordsWritten("authorization_logs", [log]);
  services.onAuthorizationRequested({
    eventType: "admin_authorization_requested",
    authorizationId: id,
    sourceModule: "authorizations",
    dedupeKey: ["admin_authorization_requested", storeId, type, id].join(":"),
    requesterProfileId: profileId || undefined,
  });
}

/**
 * Marks an approval as used, in the transaction of whatever it was given for. If another window or device of the same
 * person has used it already, the transaction fails as a whole.
 */
export async function consumeApproval(transaction: Transaction, id: string, use: object): Promise<object> {
  const place = accountDoc("authorization_logs", id);
  const log = (await transaction.get(place)).data();
  if (log?.status !== "approved" || log.consumedAt) throw new Error("authorization-already-used");
  const now = getCloudTime();
  const consumed = { ...use, consumedAt: now, updatedAt: now };
  transaction.update(place, consumed);
  return consumed;
}

/** Marks an approval as used in a transaction of its own. Returns the fields that say who used it. */
export function spendApproval(id: string, use: object): Promise<object> {
  return transactNow(accountDoc("authorization_logs", id), (transaction) => consumeApproval(transaction, id, use));
}
