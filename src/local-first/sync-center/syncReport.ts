/*
 * Turns items of the sync center into plain objects and CSV that can be handed to support.
 * describeItem is the one place where an item becomes a row, with identifiers masked and free text
 * redacted, and both the full report and the technical one are made from such rows. The support
 * diagnostic is the full report with another type and a note in front. The CSV is written from a
 * finished report, so it works on rows that have already been through describeItem.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { writeCsv } from "../../core/rules/csv";
import { asArray, firstText, toText } from "../../core/rules/text";
import { classifySyncErrorCategory, maskReportEmail, maskReportIdentifier, redactReportText } from "./reportRedaction";
import { type SyncCenterItem, summarizeSyncCenterItems } from "./syncCenterItems";

/** Reports for support of what waits on the device. They only read, and hold nothing of what customers bought or paid. */
export interface ReportContext {
  /**
   * Loosely typed on purpose of use: the builder picks single fields through toFields and accepts
   * more than one name for some, such as storeId or id.
   */
  storeInfo?: object;
  userInfo?: object;
  appInfo?: { appVersion?: string; appBuildId?: string; userAgent?: string; online?: boolean };
  debugSummary?: object | null;
  /** Reads what the inventory noted of an edit that didn't arrive. Null for anything else. */
  readDiagnostic: (value: unknown) => object | null;
}

interface ReportRequest extends ReportContext {
  items: readonly SyncCenterItem[];
  /**
   * Taken as given when present. Otherwise each call uses the current time, in ISO form.
   */
  generatedAt?: string;
  reportType?: string;
  notes?: readonly string[];
}

/**
 * Derived from the builder, so a field added there reaches the CSV and the summary without a
 * second declaration.
 */
export type LocalPendingSyncReport = ReturnType<typeof buildLocalPendingSyncReport>;
type LocalSyncReportItem = ReturnType<typeof describeItem>;

export function buildLocalPendingSyncReport(request: ReportRequest) {
  const { items, appInfo = {}, debugSummary, generatedAt = new Date().toISOString() } = request;
  const summary = summarizeSyncCenterItems(items);
  const store = toFields(request.storeInfo);
  const user = toFields(request.userInfo);
  const byStatus: Record<string, number> = {};
  // Counts the statuses as they are, so conflict and blocked stay apart here, while counts.blocked
  // in the report adds the two together.
  for (const { status } of items) byStatus[status] = (byStatus[status] ?? 0) + 1;
  return {
    app: "Quorvi",
    reportType: request.reportType ?? "local_pending_sync_report",
    generatedAt,
    storeInfo: {
      storeId: maskReportIdentifier(firstText(store.storeId, store.id)),
      name: redactReportText(firstText(store.name, store.storeName), 90),
    },
    userInfo: {
      uid: maskReportIdentifier(user.uid),
      email: maskReportEmail(user.email),
      profileId: maskReportIdentifier(user.profileId),
      profileRole: redactReportText(firstText(user.profileRole, user.role), 60),
    },
    appInfo: {
      appVersion: toText(appInfo.appVersion),
      appBuildId: toText(appInfo.appBuildId),
      online: appInfo.online === true,
      userAgent: redactReportText(appInfo.userAgent, 160),
    },
    counts: {
      total: summary.total,
      pending: summary.pending,
      syncing: summary.syncing,
      failed: summary.failed,
      blocked: summary.blocked + summary.conflicts,
      manualReview: summary.manualReview,
      syncedRecent: summary.synced,
      localOnly: summary.localOnly,
      active: summary.active,
    },
    byModule: summary.byModule,
    byStatus,
    items: items.map((item) => describeItem(item, request.readDiagnostic)),
    debugSummary: debugSummary ? describeDebugSummary(toFields(debugSummary)) : null,
    notes: asArray(request.notes).map((note) => redactReportText(note, 160)),
  };
}

const SUPPORT_NOTE =
  "Reporte local de solo lectura para soporte. No incluye payloads crudos, tokens, contrasenas ni secretos.";

export function buildLocalSyncSupportDiagnostic(request: ReportRequest): LocalPendingSyncReport {
  // The fixed note comes first and the caller's notes follow, each redacted later with the others.
  const notes = [SUPPORT_NOTE, ...(request.notes ?? [])];
  // The request is spread first, so its own notes and reportType can't replace the ones set here.
  return buildLocalPendingSyncReport({ ...request, notes, reportType: "local_sync_support_diagnostic" });
}

/**
 * Where a payload may hold the record, in order of preference: the first name with a value wins.
 */
const SUBJECTS = ["originalRecord", "order", "sale", "record", "entity"];

/**
 * Builds the row field by field and spreads neither the item nor its raw operation, so the payload
 * doesn't come along. A field added here must be masked or redacted here too, because the CSV and
 * the summary write what they find.
 */
function describeItem(item: SyncCenterItem, readDiagnostic: ReportContext["readDiagnostic"]) {
  const raw = toFields(item.rawRef);
  const payload = toFields(raw.payload);
  // Falls back to the operation itself. With { sale: { invoiceNumber: "1042" } } the subject is
  // the sale; with { customer } none of the names match, the subject is the operation, and the
  // reference ends as "customer".
  const subject = toFields(SUBJECTS.map((name) => payload[name]).find(Boolean) ?? raw);
  // The shipping guide may be noted on the record or one level deeper under shipping. The record's
  // own fields are tried first, and this is the last resort for both guide numbers.
  const guide = toFields(toFields(subject.shipping).envios99);
  const { module, moduleLabel, entityType, operation, status, statusLabel, priority, createdAt, updatedAt } = item;
  return {
    id: maskReportIdentifier(item.id),
    storeId: maskReportIdentifier(item.storeId),
    module: module || "local",
    moduleLabel,
    entityType: entityType || "local",
    entityId: maskReportIdentifier(item.entityId),
    operation: operation || "local",
    status,
    statusLabel,
    priority,
    createdAt,
    updatedAt,
    attempts: item.attempts,
    riskCode: item.riskCode,
    requiresManualReview: item.requiresManualReview,
    reference: describeReference(subject, item),
    guideNumber: maskReportIdentifier(firstText(subject.guideNumber, subject.numeroGuia, guide.guideNumber)),
    providerRef: maskReportIdentifier(firstText(subject.providerRef, subject.numeroPreenvio, guide.providerRef)),
    idempotencyKey: maskReportIdentifier(raw.idempotencyKey),
    clientMutationId: maskReportIdentifier(firstText(raw.clientMutationId, item.id)),
    humanMessage: redactReportText(item.humanMessage || item.description),
    lastError: redactReportText(item.lastError),
    syncDiagnostics: readDiagnostic(toFields(raw.providerResult).syncDiagnostics),
    source: item.source,
  };
}

/** The number on its document. A record without one is titled with a name, often a customer's: that stays in the shop. */
function describeReference(subject: Fields, { entityType }: SyncCenterItem): string {
  // Tried in this order, then the entity type and at last "local", so the reference is never taken
  // from the item's title.
  const { orderNumber, invoiceNumber, saleNumber, receiptNumber } = subject;
  return redactReportText(firstText(orderNumber, invoiceNumber, saleNumber, receiptNumber, entityType, "local"), 90);
}

/**
 * The only counters copied from the debug summary. A name that it lacks is reported as 0, so the
 * report has the same fields each time.
 */
const DEBUG_COUNTERS = [
  ...["totalEstimatedReads", "totalWrites", "totalCacheHits", "totalCacheMisses", "totalCacheStale"],
  ...["totalRemoteSyncs", "totalManualRefreshes", "syncCenterItems", "syncCenterPending", "syncCenterFailed"],
  ...["syncCenterManualReview", "syncCenterBlocked"],
];
/**
 * Counted from the front of the list, so the order of recentEvents decides which ones are kept.
 */
const REPORTED_EVENTS = 15;

/**
 * Missing, null and non-numeric values become 0, and a numeric text such as "12" becomes 12.
 */
const toCount = (value: unknown) => Number(value) || 0;
const countEach = (counts: Fields) => Object.fromEntries(Object.entries(counts).map(([name, n]) => [name, toCount(n)]));

function describeDebugSummary(summary: Fields) {
  // Cut before the conversion, so events past the limit aren't read at all. Below, a count of 0 is
  // kept as 0, and total is used only where count is missing.
  const events = asArray(summary.recentEvents).slice(0, REPORTED_EVENTS).map(toFields);
  return {
    ...countEach(Object.fromEntries(DEBUG_COUNTERS.map((name) => [name, summary[name]]))),
    outboxByModule: countEach(toFields(summary.outboxByModule)),
    outboxOldestPendingAt: toText(summary.outboxOldestPendingAt),
    recentEvents: events.map(({ at, type, module, operation, status, count, total, storeId }) => ({
      at: toText(at),
      type: toText(type),
      module: toText(module),
      operation: toText(operation),
      status: toText(status),
      count: toCount(count ?? total),
      storeId: maskReportIdentifier(storeId),
    })),
  };
}

/**
 * Has no place for store or user information, so a caller can't pass it along by type.
 */
type TechnicalOptions = Pick<ReportContext, "appInfo" | "readDiagnostic"> & { generatedAt?: string };

/** Why one change isn't in the cloud, for whoever can mend it. */
export function buildSyncFailureTechnicalReport(item: SyncCenterItem, options: TechnicalOptions) {
  // appInfo gets no default here: online is null when unknown, whereas the full report says false
  // for everything but true.
  const { appInfo, readDiagnostic, generatedAt = new Date().toISOString() } = options;
  // Reuses the masked row, then leaves out its store, reference and texts. The error appears only
  // as a category, found from the item's full text, since the row's version is redacted and cut
  // and may have lost the deciding words.
  const row = describeItem(item, readDiagnostic);
  const { module, entityType, entityId, clientMutationId, idempotencyKey, source, createdAt, syncDiagnostics } = row;
  const { status, riskCode, attempts, updatedAt, requiresManualReview } = row;
  return {
    schemaVersion: 1,
    app: "Quorvi",
    reportType: "local_sync_failure_technical",
    generatedAt,
    appBuildId: redactReportText(appInfo?.appBuildId, 40),
    appVersion: redactReportText(appInfo?.appVersion, 40),
    online: appInfo?.online ?? null,
    operation: {
      module,
      entityType,
      entityId,
      operationType: row.operation,
      clientMutationId,
      idempotencyKey,
      source,
      createdAt,
    },
    outcome: {
      status,
      riskCode,
      attempts,
      updatedAt,
      requiresManualReview,
      errorCode: toText(toFields(syncDiagnostics).code),
      errorCategory: classifySyncErrorCategory(item.lastError),
    },
    dependenciesCount: asArray(toFields(item.rawRef).dependencies).length,
    syncDiagnostics,
    diagnosticAvailable: syncDiagnostics !== null,
  };
}

/**
 * Key and reader of a column stand together, so header and cells can't drift apart. The order of
 * the entries is the order of the columns.
 */
const COLUMNS: Record<string, (row: LocalSyncReportItem) => unknown> = {
  estado: ({ statusLabel }) => statusLabel,
  modulo: ({ moduleLabel }) => moduleLabel,
  entidad: ({ entityType }) => entityType,
  operacion: ({ operation }) => operation,
  // A change that was never updated is dated by its creation.
  fecha: ({ updatedAt, createdAt }) => updatedAt || createdAt,
  intentos: ({ attempts }) => attempts,
  riesgo: ({ riskCode }) => riskCode,
  mensaje: ({ humanMessage }) => humanMessage,
  referencia: ({ reference }) => reference,
  requiere_revision: ({ requiresManualReview }) => (requiresManualReview ? "si" : "no"),
  ultimo_error: ({ lastError }) => lastError,
};

export function buildLocalPendingSyncCsv({ items }: LocalPendingSyncReport): string {
  // Object.values runs in the same order as the Object.keys of the header. A report without items
  // gives the header alone.
  const rows = items.map((row) => Object.values(COLUMNS).map((read) => read(row)));
  // Cells are quoted only where they need it, such as an error with a comma or a line break.
  return writeCsv([Object.keys(COLUMNS), ...rows], { quotesAll: false });
}
