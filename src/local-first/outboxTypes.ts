export type OutboxEntityType =
  | "sale"
  | "order"
  | "finance"
  | "customer"
  | "layaway"
  | "shift"
  | "product"
  | "supplier"
  | "supplier_purchase"
  | "supplier_payable"
  | "supplier_payment"
  | "import"
  | "import_item"
  | "import_cost"
  | "import_quote"
  | "import_document"
  | "import_receipt"
  | "import_activity_log"
  | "cart"
  | "category"
  | "settings"
  | "restaurant_order"
  | "internal_chat"
  | "support_chat";

export type OutboxOperationType =
  "create" | "restore" | "update" | "delete" | "upsert" | "cancel" | "deliver" | "payment" | "reverse" | "print";

export type OutboxStatus =
  | "pending"
  /** A pass has taken it. One that was cut short leaves it so, and the next takes it again. */
  | "syncing"
  /** The cloud holds it. It stays, so that the same change can't be sent twice. */
  | "synced"
  | "failed"
  /** The cloud refused it for a reason that another attempt alone doesn't cure. */
  | "conflict"
  /** A person gave it up, for good. */
  | "discarded";

/** One change that the cloud has to learn, with all that is needed to repeat it there. */
export interface OutboxOperation {
  clientMutationId: string;
  /** The account that the store belongs to: another owner's can have the same id. Earlier versions didn't note it. */
  ownerUid?: string;
  storeId: string;
  profileId: string;
  userId: string;
  entityType: OutboxEntityType;
  operationType: OutboxOperationType;
  entityId: string;
  payload: Record<string, unknown>;
  /** Operations that this one waits for. */
  dependencies: string[];
  idempotencyKey: string;
  status: OutboxStatus;
  retryCount: number;
  lastError: string;
  createdAtLocal: string;
  updatedAtLocal: string;
  /** Its place among the others, as a time that never goes back with the clock. Earlier versions went by the time of creation. */
  turnAt?: number;
  syncedAtLocal?: string;
  /** What the handler tells of a success. */
  remoteResult?: unknown;
  /** What it tells of a conflict or a failure. */
  providerResult?: unknown;
  requiresManualReview?: boolean;
  /** A person has let a sale pass that was refused for want of stock: it takes what is there. */
  acceptsShortage?: boolean;
  /** A person has let the rest of a sale go up of which the cloud has a part. */
  sendsMissingPart?: boolean;
  manualReviewAt?: string;
  manualReviewByProfileId?: string;
  manualReviewByProfileName?: string;
  discardedAtLocal?: string;
  /** Only a void made without a connection has these three. */
  type?: string;
  subtype?: string;
  reversalId?: string;
  /** The operation was lost, and made again from the records that were still pending. */
  recoveredFromPendingCache?: boolean;
  recoveryVersion?: number;
  recoveredAtLocal?: string;
}

export interface OutboxOperationInput {
  /** Made once for a change, and kept through every attempt to save it. */
  clientMutationId?: string;
  storeId: string;
  profileId?: string;
  userId?: string;
  entityType?: OutboxEntityType;
  operationType?: OutboxOperationType;
  entityId?: string;
  payload?: Record<string, unknown>;
  dependencies?: string[];
  idempotencyKey?: string;
  /** Further fields of the operation, which win over those above. */
  metadata?: object;
}

/** The `localFirst` member of a business record: what became of its last change on this device. */
export interface LocalFirstRecordState {
  pendingSync?: boolean;
  status?: "pending" | "syncing" | "synced" | "failed" | "conflict" | "local_only" | "local_undo";
  operation?: string;
  clientMutationId?: string;
  /** On a product in the cloud: the changes before that one. A device that missed the answer to its own finds it here. */
  earlierMutationIds?: string[];
  /** On a product in the cloud: who made the last change, for the history of its stock. */
  profileId?: string;
  /** And when, by the cloud's clock: it can get there later. */
  changedAt?: string;
  idempotencyKey?: string;
  reversalId?: string;
  createdAtLocal?: string;
  updatedAtLocal?: string;
  syncedAt?: string;
  conflictReason?: string;
  conflicts?: unknown[];
  /** Came back from a backup. */
  restored?: boolean;
}
