import type { Transaction } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { transactNow } from "../../core/backend/writeNow";
import type { TeamProfile } from "../../core/rules/profiles";
import type { CustomerRecord } from "../customerRecord";

/** What profiles ask the administrators for, and what each request says besides. Amounts are whole pesos. */
interface RequestFields {
  sale_date_change: {
    /** YYYY-MM-DD, and how it is shown. */
    requestedDate: string;
    requestedDateLabel: string;
  };
  cash_base_difference: {
    /** The turn that is to begin. Older requests don't name it. */
    turnId?: string;
    /** What the last closing left in the till, and what was counted there. */
    expectedBase: number;
    requestedBase: number;
    difference: number;
    /** What is missing; 0 where there is more than expected. */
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

/** What was done, for the administrators to look at later: each operation writes its own. */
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

/** What a profile asks the store's administrators for, and what was decided; or a trace of something that was done. */
export interface AuthorizationLog {
  id: string;
  storeId: string;
  /** A "discount" was asked for elsewhere: here is what somebody decided. */
  type: RequestType | "discount" | TraceType;
  /** An entry that only tells what was done is "completed" from the start. */
  status: "pending" | "approved" | "rejected" | "completed";
  profileId: string;
  profileName: string;
  description: string;
  date: string;
  requestedAt?: string;
  /** The administrator's name; empty for what was rejected, as the time is. */
  approvedBy?: string;
  approvedByProfileId?: string;
  approvedAt?: string;
  rejectedBy?: string;
  rejectedAt?: string;
  /** An approval counts once. */
  consumedAt?: string;
  consumedByProfileId?: string;
  consumedByProfileName?: string;
  /** Of the turn that began with the approved difference. */
  consumedByShiftId?: string;
  [field: string]: unknown;
}

interface NewRequest<Type extends RequestType> {
  /** Made once for each thing that is asked for: sent again after a lost answer, it is still one request. */
  id: string;
  storeId: string;
  type: Type;
  profile: Pick<TeamProfile, "id" | "name"> | null;
  description: string;
  fields: RequestFields[Type];
}

/** What an administrator's device hears of. */
export interface AuthorizationEvent {
  eventType: "admin_authorization_requested" | "discount_authorization_requested";
  authorizationId: string;
  sourceModule: "authorizations" | "pos";
  dedupeKey: string;
  /** Says who asks where no profile is open, as at a locked till. */
  requesterProfileId?: string;
}

/** What the device of whoever asked hears of. */
export interface AuthorizationDecision {
  eventType: "authorization_approved" | "authorization_rejected";
  authorizationId: string;
  requesterProfileId: string;
}

export interface RequestServices {
  onCloudRecordsWritten: (collection: "authorization_logs", records: AuthorizationLog[]) => void;
  onAuthorizationRequested: (event: AuthorizationEvent) => unknown;
}

/** Asks the store's administrators, who hear of it at once. Rejects when the cloud didn't take the request. */
export async function requestAuthorization<Type extends RequestType>(
  asked: NewRequest<Type>,
  services: RequestServices,
): Promise<AuthorizationLog> {
  const request = describeRequest(asked);
  const place = accountDoc("authorization_logs", request.id);
  const log = await transactNow(place, async (transaction) => {
    // Sent again after a lost answer, it may be there, and decided by now.
    const known = (await transaction.get(place)).data() as AuthorizationLog | undefined;
    if (!known) transaction.set(place, request);
    return known ?? request;
  });
  announceRequest(log, services);
  return log;
}

/** For a request that is written together with something else. */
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

/** Once the cloud has it. */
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
 * Uses an approval up, as part of what it was given for. Another window, or another device of the same person, may have
 * used it already: then the transaction fails, and nothing of it counts.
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

/** For an approval that stands for itself. Gives the fields that say who used it. */
export function spendApproval(id: string, use: object): Promise<object> {
  return transactNow(accountDoc("authorization_logs", id), (transaction) => consumeApproval(transaction, id, use));
}
