/*
 * Picks voids and reversals out of the outbox operations and works out what people may see and do
 * about each one. The state is never stored: getReversalSyncState derives it from the operation on
 * each call, and the label, the counts, the filter and the retry decision all rest on it. Only a
 * conflict needs more than the status, and there the risk signals, read from the payload and the
 * record before the void, help to decide. Nothing here changes an operation or a given list.
 */
import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toLowerText, toText } from "../../core/rules/text";
import type { OutboxOperation } from "../outboxTypes";

/** Sales, orders and movements that were voided without a connection, as people follow them until the cloud knows. */
export type ReversalSyncState = "pending" | "syncing" | "failed" | "manual_review" | "blocked" | "synced";

const REVERSAL_SYNC_FILTERS = Object.freeze({
  ALL: "all",
  PENDING: "pending",
  SYNCING: "syncing",
  FAILED: "failed",
  MANUAL_REVIEW: "manual_review",
  BLOCKED: "blocked",
  SYNCED: "synced",
} as const);

export type ReversalSyncFilter = (typeof REVERSAL_SYNC_FILTERS)[keyof typeof REVERSAL_SYNC_FILTERS];

/**
 * The type refuses an unknown value but doesn't notice a missing one, so a new state needs its
 * option added here by hand.
 */
export const REVERSAL_SYNC_FILTER_OPTIONS: readonly { value: ReversalSyncFilter; label: string }[] = [
  { value: "all", label: "Todos" },
  { value: "pending", label: "Pendientes" },
  { value: "syncing", label: "Sincronizando" },
  { value: "failed", label: "Fallidos" },
  { value: "manual_review", label: "Revision" },
  { value: "blocked", label: "Bloqueados" },
  { value: "synced", label: "Recientes" },
];

/**
 * The first two don't contain "reversal", so the suffix test in isReversalOperation would miss
 * them.
 */
const VOIDS_ON_DEVICE = ["sale_cancel_local", "order_cancel_local", "finance_reversal_local"];

/**
 * One mark is enough, whether it sits on the operation or in its payload. A payload whose subtype
 * is "sale_cancel_local" counts even without a type or a reversalId.
 */
export function isReversalOperation(operation: OutboxOperation): boolean {
  const payload = toFields(operation.payload);
  const subtype = firstText(payload.subtype, operation.subtype);
  return (
    payload.type === "reversal" ||
    operation.type === "reversal" ||
    Boolean(operation.reversalId) ||
    (subtype.endsWith("_local") && subtype.includes("reversal")) ||
    VOIDS_ON_DEVICE.includes(subtype)
  );
}

/**
 * Four statuses pass through as they are, and anything unknown or empty counts as pending. Only
 * "conflict" is split, into manual_review or blocked.
 */
export function getReversalSyncState(operation: OutboxOperation): ReversalSyncState {
  const status = toText(operation.status).trim();
  if (status === "synced" || status === "syncing" || status === "failed" || status === "blocked") return status;
  if (status !== "conflict") return "pending";
  // The flag on the operation must be asked for here, because getReversalRiskSignals looks only at
  // the one in the payload.
  const isForPerson = operation.requiresManualReview || toFields(operation.payload).requiresManualReview;
  // A conflict whose prior record has guideNumber "G-7" becomes manual_review; one without a flag
  // or such a sign becomes blocked.
  return isForPerson || getReversalRiskSignals(operation).envios99 ? "manual_review" : "blocked";
}

/** What the device can't undo by itself. */
interface ReversalRiskSignals {
  /**
   * Also true for a bare manual review mark, since that is among the words searched for.
   */
  envios99: boolean;
  stock: boolean;
  payment: boolean;
  remoteChanged: boolean;
  pendingEntity: boolean;
  /** All that speaks for a risk, in one text. */
  raw: string;
  /**
   * Empty when neither the prior record nor its shipping data holds one.
   */
  guideNumber: string;
  providerRef: string;
}

/**
 * Gathers scattered fields into one text and searches it for words, ignoring case. The signals
 * don't exclude each other: a lastError of "stock conflict" sets both stock and remoteChanged.
 */
export function getReversalRiskSignals(operation: OutboxOperation): ReversalRiskSignals {
  const payload = toFields(operation.payload);
  const prior = getPriorRecord(operation);
  // The payload's shipping is used only when the prior record has null or none; an empty object
  // there still wins.
  const shipping = toFields(prior.shipping ?? payload.shipping);
  const envios99 = toFields(shipping.envios99);
  const { reasonCode, reason } = toFields(operation);
  // Flags are turned into words because the patterns below see only text. Empty and false values
  // are dropped first, so an unset flag adds nothing.
  const raw = [
    ...[operation.lastError, reasonCode, reason, payload.reasonCode, payload.reason, payload.subtype],
    ...[payload.hasExternalGuide && "guide", payload.requiresManualReview && "manual_review"],
    ...[prior.guideNumber, prior.providerRef],
    ...[prior.cancelManualRequired && "manual-required", prior.guide_cancel_manual_required && "manual-required"],
    ...[envios99.guideNumber, envios99.providerRef, shipping.guideNumber, shipping.providerRef],
    ...[prior.paymentProvider, prior.paymentGateway, prior.mercadoPagoPaymentId, toFields(prior.payment).provider],
  ]
    .map((evidence) => (evidence ? toText(evidence) : ""))
    .filter(Boolean)
    .join(" ");
  const guideNumber = firstText(prior.guideNumber, envios99.guideNumber, shipping.guideNumber);
  const providerRef = firstText(prior.providerRef, envios99.providerRef, shipping.providerRef);
  // A guide number or reference counts by its presence, as a value like "G-7" matches none of the
  // words. In the same way affectsStock is enough without any word about stock.
  return {
    envios99:
      guideNumber !== "" ||
      providerRef !== "" ||
      /99envios|guia|guide|pre-guia|preenvio|providerref|manual_review|manual-required/i.test(raw),
    stock: Boolean(payload.affectsStock) || /stock|inventario|delta/i.test(raw),
    payment: /mercado|payment|pago externo|external payment/i.test(raw),
    remoteChanged: /remote|remoto|conflict|cambio/i.test(raw),
    pendingEntity: /pending_entity|todavia no esta sincronizada|entidad local/i.test(raw),
    raw,
    guideNumber,
    providerRef,
  };
}

/** The sale, the order or the movement as it was before it was voided. */
function getPriorRecord({ payload }: OutboxOperation): Record<string, unknown> {
  const { originalRecord, original } = toFields(payload);
  return toFields(originalRecord ?? original);
}

/**
 * Typed by state, so a new state doesn't compile until it has a label.
 */
const LABELS: Record<ReversalSyncState, string> = {
  pending: "Anulacion pendiente de subir",
  syncing: "Sincronizando anulacion",
  failed: "No se pudo sincronizar",
  manual_review: "Requiere revision manual",
  blocked: "Bloqueado por seguridad",
  synced: "Sincronizado correctamente",
};

export const getReversalStatusLabel = (operation: OutboxOperation): string => LABELS[getReversalSyncState(operation)];

/**
 * total is always active plus synced, so failed, blocked and reviewed reversals count as active
 * too.
 */
interface ReversalQueueSummary {
  total: number;
  pending: number;
  syncing: number;
  failed: number;
  manualReview: number;
  blocked: number;
  synced: number;
  /** All that aren't in the cloud. */
  active: number;
}

export function summarizeReversalQueue(
  operations: readonly OutboxOperation[] | null | undefined,
): ReversalQueueSummary {
  // Other operations are dropped first, so the whole outbox can be passed in. With one synced, one
  // failed and one blocked reversal, total is 3 and active is 2.
  const states = filterReversalOperations(operations).map(getReversalSyncState);
  const count = (wanted: ReversalSyncState) => states.filter((state) => state === wanted).length;
  const synced = count("synced");
  return {
    total: states.length,
    pending: count("pending"),
    syncing: count("syncing"),
    failed: count("failed"),
    manualReview: count("manual_review"),
    blocked: count("blocked"),
    synced,
    active: states.length - synced,
  };
}

/** Whether something may be sent again now, and else why not. */
export interface SyncCenterRetryDecision {
  allowed: boolean;
  /**
   * Empty when allowed, otherwise a sentence ready to be shown.
   */
  reason: string;
}

export const MAX_RETRIES = 5;

/**
 * An empty problem text is what grants the retry, so each refusal in findRetryProblem must return
 * words.
 */
export function getReversalRetryDecision(
  operation: OutboxOperation,
  { isOnline = true, maxAttempts = MAX_RETRIES } = {},
): SyncCenterRetryDecision {
  const reason = findRetryProblem(operation, isOnline, maxAttempts);
  return { allowed: reason === "", reason };
}

/**
 * The first problem found is the one shown. Being offline comes first, so even a synced reversal
 * then answers with the missing connection.
 */
function findRetryProblem(operation: OutboxOperation, isOnline: boolean, maxAttempts: number): string {
  const state = getReversalSyncState(operation);
  if (!isOnline) return "Sin conexion. Quorvi conserva el reverso local.";
  if (state === "synced") return "Este reverso ya esta sincronizado.";
  if (state === "manual_review") return "Requiere revision manual antes de reintentar.";
  if (state === "blocked") return "Esta bloqueado por seguridad.";
  // The limit itself is already too many: with 5, four attempts pass and five don't.
  return countAttempts(operation) >= maxAttempts ? "Supero el limite de reintentos seguros." : "";
}

/** Older operations counted them under another name. */
export function countAttempts(operation: OutboxOperation): number {
  // A retryCount of 0 also falls through to attempts, so 0 and 3 give 3. Text that isn't a number
  // gives 0.
  return Number(operation.retryCount || toFields(operation).attempts) || 0;
}

/**
 * A null list gives an empty one, and operations that aren't reversals are left out under "all" as
 * well.
 */
export function filterReversalOperations(
  operations: readonly OutboxOperation[] | null | undefined,
  state: ReversalSyncFilter = "all",
): OutboxOperation[] {
  return asArray(operations as OutboxOperation[] | null | undefined).filter(
    (operation) => isReversalOperation(operation) && (state === "all" || getReversalSyncState(operation) === state),
  );
}

/** Newest first. */
export function sortReversalOperations(operations: readonly OutboxOperation[] | null | undefined): OutboxOperation[] {
  // A missing or unreadable date would give NaN and upset the sorting; as 0 it goes to the end.
  const getTime = (operation: OutboxOperation) => Date.parse(getReversalTime(operation)) || 0;
  // Sorts a copy, so the caller's list keeps its order. It doesn't filter, so that is up to the
  // caller.
  return asArray(operations as OutboxOperation[] | null | undefined).toSorted(
    (one, other) => getTime(other) - getTime(one),
  );
}

export function getReversalTime({ updatedAtLocal, createdAtLocal, payload }: OutboxOperation): string {
  return firstText(updatedAtLocal, createdAtLocal, toFields(payload).localAppliedAt);
}

const ENTITY_LABELS: Record<string, string> = { sale: "Venta", order: "Pedido", finance: "Finanzas" };

export function getReversalEntityLabel({ payload, entityType }: OutboxOperation): string {
  // The keys above are lower case, hence the lowered lookup. An unknown type still gets a general
  // name.
  return ENTITY_LABELS[toLowerText(firstText(toFields(payload).entityType, entityType))] ?? "Reverso";
}

/** The number by which people know what was voided. */
export function getReversalReference(operation: OutboxOperation): string {
  // Numbers from the record before the void go first, and technical ids are the last resort. With
  // only invoiceNumber "QV-2" there, the answer is "QV-2".
  const { orderNumber, invoiceNumber, saleNumber } = getPriorRecord(operation);
  const payload = toFields(operation.payload);
  const { entityId, clientMutationId } = operation;
  return firstText(
    ...[orderNumber, invoiceNumber, saleNumber],
    ...[payload.orderNumber, payload.entityId, entityId, clientMutationId],
  );
}
