/*
 * Turns the status, size and dates of a stored original into the Spanish texts of the history
 * list.
 */
import { createDateStyle } from "../../../core/rules/dateTexts";
import { toAmount } from "../../../core/rules/recordAmounts";
import { toLowerText } from "../../../core/rules/text";
import { toTimestampMs } from "../../../core/rules/timestamps";
import type { InvoiceScannerSource } from "../scanRequests";

const STATUS_LABELS: Readonly<Partial<Record<string, string>>> = {
  active: "Conservado",
  deleted: "Eliminado por el usuario",
  expired: "Retencion vencida",
};

export function getOriginalStatus(source: Pick<InvoiceScannerSource, "status">): { isActive: boolean; label: string } {
  // Case and outer spaces don't matter. A status without a label counts as inactive, so its row
  // offers no deletion.
  const status = toLowerText(source.status).trim();
  return { isActive: status === "active", label: STATUS_LABELS[status] ?? "No disponible" };
}

const KIBIBYTE = 1_024;
const MEBIBYTE = KIBIBYTE * KIBIBYTE;
const sizeStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 1 });

export function formatOriginalSize(bytes: number): string {
  const size = toAmount(bytes);
  // For example, 1,023 bytes give "1023 B", 1,536 give "1,5 KB" and 1,048,576 give "1 MB".
  if (size < KIBIBYTE) return `${Math.round(size)} B`;
  return size < MEBIBYTE ? `${sizeStyle.format(size / KIBIBYTE)} KB` : `${sizeStyle.format(size / MEBIBYTE)} MB`;
}

const dayStyle = createDateStyle({ dateStyle: "short" });

export function formatOriginalDay(moment: unknown): string {
  const time = toTimestampMs(moment);
  // The check is for undefined, so a time of 0 is still formatted as a day.
  return time === undefined ? "Sin fecha" : dayStyle.format(time);
}
