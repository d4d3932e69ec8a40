/*
 * Turns outbox operations and locally kept sales and orders into rows of one shape, then counts,
 * filters and judges those rows for sending again. buildSyncCenterItems makes the rows, and the
 * other functions mostly read what was fixed in them then, such as status, canRetry and
 * humanMessage. Rows must therefore be built anew when an operation or the connection changes.
 * Only the recovery of a refused product edit goes back to the operation, through rawRef. No state
 * is kept between calls.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { createSearchMatcher } from "../../core/rules/search";
import { asArray, firstText, toLowerText, toText } from "../../core/rules/text";
import type { OutboxOperation } from "../outboxTypes";
import { listPayloadRecords } from "../payloadRecords";
import { isRecoverableInventoryOutboxOperation } from "../recoverableInventoryEdit";
import { getOutboxOperationTitle } from "./operationTitle";
import {
  countAttempts,
  getReversalRiskSignals,
  getReversalSyncState,
  isReversalOperation,
  MAX_RETRIES,
  type SyncCenterRetryDecision,
} from "./reversalQueue";
import {
  getSyncModuleLabel,
  SYNC_CENTER_STATUS_LABELS,
  SYNC_ENTITY_MODULES,
  type SyncCenterStatus,
  type SyncCenterStatusFilter,
} from "./syncCenterLabels";

/**
 * Operations get "remote_changed" where a local record gets "conflict". Empty means that no known
 * risk was found.
 */
type SyncRiskCode = "" | "envios99" | "stock" | "payment" | "permission" | "remote_changed" | "conflict";

/** One thing that the device holds and the cloud hasn't confirmed, ready to be shown. */
export interface SyncCenterItem {
  /**
   * The mutation id for most operations; for a record its source and id, as in
   * "salesPending:newer".
   */
  id: string;
  storeId: string;
  module: string;
  moduleLabel: string;
  entityType: string;
  entityId: string;
  operation: string;
  title: string;
  subtitle: string;
  description: string;
  status: SyncCenterStatus;
  statusLabel: string;
  priority: "high" | "medium" | "normal";
  createdAt: string;
  updatedAt: string;
  attempts: number;
  lastError: string;
  /**
   * Settled when the row is built, with MAX_RETRIES as the limit. A recoverable product edit may
   * be sent again even when this is false.
   */
  canRetry: boolean;
  canCancel: false;
  requiresManualReview: boolean;
  riskCode: SyncRiskCode;
  /**
   * Doubles as the reason for a refused retry when canRetry is false.
   */
  humanMessage: string;
  /**
   * Decides how rawRef is read: getItemOperation casts on this value alone, so "outbox" must go
   * only with a real operation.
   */
  source: "outbox" | PendingRecordSource;
  /** The operation itself, or the record. It belongs to whoever gave it. */
  rawRef: object;
  /**
   * Already in lower case, with the empty parts left out.
   */
  searchText: string;
}

type PendingRecordSource = "salesPending" | "ordersPending" | "local";

/** Null for a record that waits without one. */
export function getItemOperation({ source, rawRef }: SyncCenterItem): OutboxOperation | null {
  return source === "outbox" ? (rawRef as OutboxOperation) : null;
}

interface OutboxItemOptions {
  isOnline?: boolean;
  /** Says in people's words why an operation isn't in the cloud. Empty where the error itself has to do. */
  explain?: (operation: OutboxOperation) => string;
}

interface SyncCenterSources extends OutboxItemOptions {
  outboxOperations?: readonly OutboxOperation[] | null;
  salesPending?: readonly object[] | null;
  ordersPending?: readonly object[] | null;
}

/** Newest first. A record that an operation speaks for, or that was given up with one, has no line of its own. */
export function buildSyncCenterItems(sources: SyncCenterSources): SyncCenterItem[] {
  // Operations come first, because which records still need a line depends on them.
  const operations = toList(sources.outboxOperations);
  // They get no line themselves but are still needed, to hide the records that were given up with
  // them.
  const discarded = operations.filter(({ status }) => status === "discarded");
  const outboxItems = operations
    .filter(({ status }) => status !== "discarded")
    .map((operation) => buildOutboxSyncCenterItem(operation, sources));
  // Holds keys like "sale:sold" for operations of any status but discarded. Rows without an entity
  // id are skipped, or the key "sale:" would hide each sale that has no id.
  const covered = new Set(
    outboxItems.filter(({ entityId }) => entityId).map(({ entityType, entityId }) => `${entityType}:${entityId}`),
  );
  // Live operations hide a record by type and id alone; discarded ones must also pass the check on
  // the mutation id in coversRecord.
  const isLeft = (kind: "sale" | "order", record: Fields) =>
    !covered.has(`${kind}:${toText(record.id).trim()}`) &&
    !discarded.some((operation) => coversRecord(operation, kind, record));
  const sales = toList(sources.salesPending)
    .map(toFields)
    .filter((sale) => isLeft("sale", sale));
  // An order can also wait under its layaway: with layawayId "credit" it is hidden by the key
  // "layaway:credit".
  const orders = toList(sources.ordersPending)
    .map(toFields)
    .filter((order) => isLeft("order", order) && !covered.has(`layaway:${toText(order.layawayId).trim()}`));
  const items = [
    ...outboxItems,
    ...sales.map((sale) => buildLocalRecordSyncCenterItem(sale, SALE)),
    ...orders.map((order) => buildLocalRecordSyncCenterItem(order, ORDER)),
  ];
  // A row without a readable date counts as time 0 and goes last, where NaN would make the order
  // unreliable.
  const getTime = ({ updatedAt, createdAt }: SyncCenterItem) => Date.parse(updatedAt || createdAt) || 0;
  // The array was made just above, so sorting in place touches no caller's list. Equal times keep
  // the order operations, sales, orders.
  return items.sort((one, other) => getTime(other) - getTime(one));
}

/**
 * The entityType must equal the kind given to isLeft, and the source becomes the start of the
 * row's id.
 */
const SALE = { source: "salesPending", module: "sales", entityType: "sale" } as const;
const ORDER = { source: "ordersPending", module: "orders", entityType: "order" } as const;

/** Of a discarded operation only the ids of its records are left. */
function coversRecord(discarded: OutboxOperation, kind: "sale" | "order", record: Fields): boolean {
  // A record that carries another mutation id was last written by a different change, so it stays
  // visible even when the ids agree. Without a mutation id the record is judged by its id alone.
  const mutationId = firstText(toFields(record.localFirst).clientMutationId, record.clientMutationId);
  if (mutationId && mutationId !== discarded.clientMutationId) return false;
  const { entityType, entityId, payload } = discarded;
  // The operation's own id isn't enough, since the payload can name further records, such as a
  // sale "gone" under an operation for "x".
  const named = [{ entityType, id: entityId }, ...listPayloadRecords(toFields(payload))];
  // An empty id is no match, or a nameless operation would hide a record without an id.
  return named.some(({ entityType: type, id }) => type === kind && id !== "" && id === toText(record.id).trim());
}

/**
 * Works out module, status, risk and message separately and then combines them. canRetry needs all
 * three: a waiting or failed status, a risk that doesn't call for a person, and fewer attempts
 * than MAX_RETRIES.
 */
export function buildOutboxSyncCenterItem(
  operation: OutboxOperation,
  { isOnline = true, explain }: OutboxItemOptions = {},
): SyncCenterItem {
  const payload = toFields(operation.payload);
  // The operation goes before its payload here, while getSyncCenterItemModule asks the payload
  // first.
  const entityType = firstText(operation.entityType, payload.entityType);
  const entityId = firstText(operation.entityId, payload.entityId);
  const operationType = firstText(operation.operationType, payload.operation);
  const clientMutationId = toText(operation.clientMutationId).trim();
  const lastError = toText(operation.lastError).trim();
  const module = getSyncCenterItemModule(operation);
  const moduleLabel = getSyncModuleLabel(module);
  const status = getSyncCenterItemStatus(operation, isOnline);
  const risk = getOutboxOperationRisk(operation);
  const attempts = countAttempts(operation);
  const title = getOutboxOperationTitle(operation);
  // The explanation, when there is one, replaces the raw error in the message only; lastError
  // keeps the error itself.
  const message = describeOutboxItem(operation, status, explain?.(operation) || lastError);
  const { createdAt: olderCreatedAt, updatedAt: olderUpdatedAt } = toFields(operation);
  const createdAt = firstText(operation.createdAtLocal, olderCreatedAt, payload.localAppliedAt);
  // A product edit in conflict has no risk that calls for a person by itself, so its own mark has
  // to be carried over to the row.
  const isMarkedEdit = Boolean(operation.requiresManualReview) && isRecoverableInventoryOutboxOperation(operation);
  const searched = [title, entityId, operation.idempotencyKey, clientMutationId, lastError, module, entityType];
  // Without a mutation id and an entity id, a random number keeps nameless rows apart.
  return {
    id: clientMutationId || `${entityType}:${toText(operation.entityId).trim() || Math.random()}`,
    storeId: toText(operation.storeId).trim(),
    module,
    moduleLabel,
    entityType,
    entityId,
    operation: operationType,
    title,
    subtitle: `${moduleLabel} · ${operationType || "sync"}`,
    description: message,
    humanMessage: message,
    status,
    statusLabel: SYNC_CENTER_STATUS_LABELS[status],
    priority: risk.priority,
    riskCode: risk.code,
    createdAt,
    updatedAt: firstText(operation.updatedAtLocal, olderUpdatedAt, createdAt),
    attempts,
    lastError,
    canRetry: ["pending", "offline_waiting", "failed"].includes(status) && !risk.isForPerson && attempts < MAX_RETRIES,
    canCancel: false,
    requiresManualReview: isMarkedEdit || risk.isForPerson || status === "manual_review",
    source: "outbox",
    rawRef: operation,
    searchText: joinSearched([...searched, operationType]),
  };
}

/**
 * The order matters: a voided sale belongs to the reversals, not to the sales, and a catalog or
 * chat subtype goes before the entity type.
 */
function getSyncCenterItemModule(operation: OutboxOperation): string {
  if (isReversalOperation(operation)) return "reversals";
  const payload = toFields(operation.payload);
  const subtype = toLowerText(firstText(payload.subtype, operation.subtype));
  const entityType = toLowerText(firstText(payload.entityType, operation.entityType));
  if (subtype.includes("catalog")) return "catalog";
  if (subtype.includes("chat") || entityType === "message") return "chats";
  // A type missing from the table serves as its own module, as with "import", and an empty one
  // becomes "local".
  return SYNC_ENTITY_MODULES[entityType] ?? (entityType || "local");
}

/**
 * Takes only manual_review and blocked from the reversal state, which the outbox status would show
 * as a plain conflict.
 */
function getSyncCenterItemStatus(operation: OutboxOperation, isOnline = true): SyncCenterStatus {
  const reversalState = isReversalOperation(operation) ? getReversalSyncState(operation) : "";
  if (reversalState === "manual_review" || reversalState === "blocked") return reversalState;
  const { status } = operation;
  if (status === "syncing" || status === "synced" || status === "failed" || status === "conflict") return status;
  // Being offline changes only what is pending; a failed operation stays failed, with its error.
  return status === "pending" && !isOnline ? "offline_waiting" : "pending";
}

interface OutboxRisk {
  code: SyncRiskCode;
  priority: SyncCenterItem["priority"];
  /** Sending it again alone doesn't help. */
  isForPerson: boolean;
}

/**
 * Needs no person, so a failed operation with a stock error can still be retried.
 */
const STOCK_RISK: OutboxRisk = { code: "stock", priority: "medium", isForPerson: false };

/**
 * The first match wins, so the order of the checks ranks the risks.
 */
function getOutboxOperationRisk(operation: OutboxOperation): OutboxRisk {
  // The signals of a reversal go first, as they also see its shipping and payment data. A reversal
  // without any of these three is judged by its error text like the rest.
  if (isReversalOperation(operation)) {
    const signals = getReversalRiskSignals(operation);
    if (signals.envios99) return { code: "envios99", priority: "high", isForPerson: true };
    if (signals.stock) return STOCK_RISK;
    if (signals.payment) return { code: "payment", priority: "high", isForPerson: true };
  }
  const { lastError, error, reasonCode } = toFields(operation);
  // Joined into one text so that a single search covers the error and its reason codes.
  const evidence = [lastError, error, reasonCode, toFields(operation.payload).reasonCode].map(toText).join(" ");
  // Asked before the others, so an error like "stock conflict" is a stock matter that needs no
  // person.
  if (/stock|inventory/i.test(evidence)) return STOCK_RISK;
  // Parts of words count too: "permission-denied" and "unauthenticated" both match.
  if (/permission|denied|auth/i.test(evidence)) return { code: "permission", priority: "high", isForPerson: true };
  if (/conflict|remoto|remote/i.test(evidence))
    return { code: "remote_changed", priority: "medium", isForPerson: true };
  // An error with no known word, such as "timeout", leaves the way open for a plain retry.
  return { code: "", priority: "normal", isForPerson: false };
}

/**
 * From the most specific text to the most general: a marked product edit, the waiting states, the
 * error, and at last the label of the status.
 */
function describeOutboxItem(operation: OutboxOperation, status: SyncCenterStatus, error: string): string {
  // Here lastError is a code and not a sentence, so it must be caught before it could be shown as
  // the message.
  if (operation.lastError === "manual_review" && isRecoverableInventoryOutboxOperation(operation)) {
    return "Marcado para revisión. Reintentar comprobará el stock en la nube antes de aplicar este pendiente.";
  }
  if (status === "offline_waiting") return "Esperando conexion para subir.";
  if (status === "manual_review") return "Requiere revision manual antes de continuar.";
  return error || SYNC_CENTER_STATUS_LABELS[status];
}

interface LocalRecordOptions {
  source?: PendingRecordSource;
  module?: string;
  entityType?: string;
}

/** A sale or an order that no operation speaks for. */
export function buildLocalRecordSyncCenterItem(
  record: object,
  { source = "local", module = "local", entityType = "" }: LocalRecordOptions = {},
): SyncCenterItem {
  const fields = toFields(record);
  const { clientName, customerName, status: recordStatus } = fields;
  const localFirst = toFields(fields.localFirst);
  const entityId = toText(fields.id).trim();
  // Numbers that people know go first, then the name, then the id. With none of them the title
  // ends in "local".
  const reference = firstText(fields.orderNumber, fields.invoiceNumber, fields.name, fields.id);
  const moduleLabel = getSyncModuleLabel(module);
  // The only mark of the record that changes its status, priority, risk and message; any other
  // leaves it at local_only.
  const isConflict = localFirst.status === "conflict";
  const status = isConflict ? "conflict" : "local_only";
  const createdAt = firstText(fields.createdAt, fields.createdAtLocal, fields.date);
  return {
    id: `${source}:${entityId || reference}`,
    storeId: toText(fields.storeId).trim(),
    module,
    moduleLabel,
    entityType,
    entityId,
    operation: firstText(localFirst.operation, recordStatus, "local"),
    title: `${moduleLabel} ${reference ? `#${reference}` : "local"}`,
    subtitle: "Guardado en este dispositivo",
    description: "Existe en cache local y se conserva aunque no haya internet.",
    status,
    statusLabel: SYNC_CENTER_STATUS_LABELS[status],
    priority: isConflict ? "medium" : "normal",
    createdAt,
    updatedAt: firstText(fields.updatedAt, fields.updatedAtLocal, createdAt),
    attempts: 0,
    lastError: firstText(localFirst.lastError, localFirst.conflictReason),
    canRetry: false,
    canCancel: false,
    requiresManualReview: isConflict,
    riskCode: isConflict ? "conflict" : "",
    humanMessage: isConflict ? "Requiere revision antes de sincronizar." : "Guardado localmente.",
    source,
    rawRef: record,
    searchText: joinSearched([reference, customerName, clientName, recordStatus, localFirst.operation, module]),
  };
}

/**
 * Dropping the empty texts avoids runs of spaces in the searched text.
 */
const joinSearched = (texts: readonly unknown[]) => texts.map(toLowerText).filter(Boolean).join(" ");

export interface SyncCenterSummary {
  total: number;
  /**
   * Includes the rows that wait for a connection.
   */
  pending: number;
  syncing: number;
  synced: number;
  failed: number;
  blocked: number;
  conflicts: number;
  manualReview: number;
  localOnly: number;
  /** All that the cloud hasn't confirmed. */
  active: number;
  /**
   * Counts synced rows too, so its numbers add up to total.
   */
  byModule: Record<string, number>;
  /**
   * Despite the name it looks at each row that isn't synced, failed ones included. Empty when none
   * has a readable date.
   */
  oldestPendingAt: string;
}

export function summarizeSyncCenterItems(items: readonly SyncCenterItem[] | null | undefined): SyncCenterSummary {
  const all = toList(items);
  // synced is derived from this as the rest, so active and synced always add up to total.
  const active = all.filter(({ status }) => status !== "synced");
  const count = (...statuses: SyncCenterStatus[]) => all.filter(({ status }) => statuses.includes(status)).length;
  const byModule: Record<string, number> = {};
  for (const { module } of all) byModule[module] = (byModule[module] ?? 0) + 1;
  // Creation goes before the last update here, the reverse of the list's sorting, since this is
  // about how long something has waited. Unreadable dates are removed so that the comparison below
  // never meets NaN.
  const times = active.map(({ createdAt, updatedAt }) => createdAt || updatedAt).filter((time) => Date.parse(time));
  return {
    total: all.length,
    pending: count("pending", "offline_waiting"),
    syncing: count("syncing"),
    synced: all.length - active.length,
    failed: count("failed"),
    blocked: count("blocked"),
    conflicts: count("conflict"),
    manualReview: count("manual_review"),
    localOnly: count("local_only"),
    active: active.length,
    byModule,
    oldestPendingAt: times.reduce(
      (oldest, time) => (!oldest || Date.parse(time) < Date.parse(oldest) ? time : oldest),
      "",
    ),
  };
}

interface SyncCenterFilters {
  status?: SyncCenterStatusFilter;
  module?: string;
  search?: string;
}

export function filterSyncCenterItems(
  items: readonly SyncCenterItem[] | null | undefined,
  { status = "all", module = "all", search = "" }: SyncCenterFilters = {},
): SyncCenterItem[] {
  // Has to match how summarizeSyncCenterItems counts pending, or the number shown and the rows
  // found would differ.
  const statuses = status === "pending" ? ["pending", "offline_waiting"] : [status];
  // Built once and then used for each row.
  const isFound = createSearchMatcher(search.trim());
  return toList(items).filter(
    (item) =>
      (status === "all" || statuses.includes(item.status)) &&
      (module === "all" || item.module === module) &&
      isFound(item.searchText),
  );
}

interface RetryOptions {
  isOnline?: boolean;
  maxAttempts?: number;
  /** A refused edit of a product may go again by itself. */
  allowInventoryRecovery?: boolean;
}

/**
 * The order of the checks decides both the answer and its reason. isOnline is the connection now,
 * which may differ from the one the row was built with.
 */
export function getSyncCenterRetryDecision(
  item: SyncCenterItem,
  { isOnline = true, maxAttempts = MAX_RETRIES, allowInventoryRecovery = true }: RetryOptions = {},
): SyncCenterRetryDecision {
  const refuse = (reason: string): SyncCenterRetryDecision => ({ allowed: false, reason });
  const allowed = { allowed: true, reason: "" };
  const operation = getItemOperation(item);
  if (!isOnline) return refuse("Sin conexion. Tus datos siguen guardados en este dispositivo.");
  // Must come before canRetry, which is false for an edit in conflict. Such an edit isn't held to
  // the attempt limit either.
  if (allowInventoryRecovery && operation && isRecoverableInventoryOutboxOperation(operation)) return allowed;
  if (!item.canRetry) return refuse(item.humanMessage || "Este pendiente no puede reintentarse todavia.");
  if (["synced", "blocked", "manual_review", "conflict"].includes(item.status)) {
    return refuse("Requiere revision antes de sincronizar.");
  }
  // For rows built here this bites only when maxAttempts is below MAX_RETRIES, as canRetry has
  // already refused the rest. With 3 attempts and a limit of 3 the answer is no.
  return item.attempts >= maxAttempts ? refuse("Supero el limite de reintentos seguros.") : allowed;
}

const MAX_RETRIED_ITEMS = 10;

/**
 * Takes the rows in the order given, so with a list from buildSyncCenterItems the newest go first.
 */
export function selectRetryableSyncCenterItems(
  items: readonly SyncCenterItem[] | null | undefined,
  { isOnline, maxAttempts, maxItems }: Omit<RetryOptions, "allowInventoryRecovery"> & { maxItems?: number } = {},
): SyncCenterItem[] {
  // Recovery is off because a refused product edit goes again one by one, not along with others.
  // Options left undefined still get the defaults of getSyncCenterRetryDecision.
  const options = { isOnline, maxAttempts, allowInventoryRecovery: false };
  // Filters before cutting, so refused rows don't use up places. A maxItems of 0 means ten, and -3
  // becomes 1.
  return toList(items)
    .filter((item) => getSyncCenterRetryDecision(item, options).allowed)
    .slice(0, Math.max(1, maxItems || MAX_RETRIED_ITEMS));
}

/**
 * Null and undefined become an empty list. The cast drops readonly only for the compiler, so the
 * result must be read and not changed in place.
 */
const toList = <Item>(items: readonly Item[] | null | undefined) => asArray(items as Item[] | null | undefined);
