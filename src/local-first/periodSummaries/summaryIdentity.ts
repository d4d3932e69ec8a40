import { firstText, toText } from "../../core/rules/text";

/** How the summaries tell whose a record is, when it counts and whether they know it already. */
export type SummaryRecord = Record<string, unknown>;

export const LOCAL_SUMMARIES_STORE_NAME = "local_summaries";

export function getSummaryStoreId({ storeId }: SummaryRecord, fallbackStoreId = ""): string {
  return firstText(storeId, fallbackStoreId).trim();
}

export function getSummaryRecordDate({ date, operationalDate, createdAt, updatedAt }: SummaryRecord): unknown {
  return date || operationalDate || createdAt || updatedAt || new Date();
}

export function getSummaryEntityId(record: SummaryRecord, fallbackId = ""): string {
  const { id, clientMutationId, orderId, orderNumber } = record;
  return firstText(id, clientMutationId, orderId, orderNumber, fallbackId).trim();
}

const VERSION_FIELDS = [
  ...["updatedAt", "syncedAt", "date", "createdAt"],
  ...["status", "paymentStatus", "total", "amount"],
] as const;

/** Another text after any change that counts. A zero and an empty text are values too. */
export function getSummaryEntityVersion(record: SummaryRecord): string {
  const values = VERSION_FIELDS.map((field) => record[field]).filter((value) => value !== undefined && value !== null);
  // The cloud's own timestamps have no text of their own.
  return values
    .map((value) => (typeof value === "object" ? JSON.stringify(value) : toText(value)))
    .join("|")
    .trim();
}

export function buildSummaryTimeToken(): string {
  return new Date().toISOString().replace(/[^a-z0-9]/gi, "");
}

export function toSummaryNumber(value: unknown): number {
  const number = Number(value || 0);
  return Number.isFinite(number) ? number : 0;
}

export function normalizeSummaryModule(module: unknown): string {
  return toText(module).trim() || "finance";
}
