/*
 * Turns recovery entries, backup sizes, the backup status and record counts into short Spanish
 * texts. The functions keep no state, and each has an answer for missing input instead of failing.
 */
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { firstText } from "../../core/rules/text";
import type { BackupStatus } from "../../local-first/backup/backupFile";
import type { LocalRecoveryEntry } from "../../local-first/recoveryHistory";

export function getRecoveryTitle({ record, recordId }: LocalRecoveryEntry): string {
  const { name, customerName, clientName, orderNumber, title } = record;
  // The order matters: an order with both a customerName and an orderNumber is listed under the
  // customer, and the record's id comes last.
  return firstText(name, customerName, clientName, orderNumber, title, recordId) || "Registro";
}

const KIB = 1_024;

/** Formats a size, such as "0 KB", "1 KB" or "1.5 MB". */
export function formatBackupSize(bytes = 0): string {
  if (!bytes) return "0 KB";
  // The unit is chosen from the bytes before rounding. 300 bytes round to 0 and are raised to "1
  // KB"; 2,621,440 bytes give "2.5 MB".
  return bytes < KIB * KIB ? `${Math.max(1, Math.round(bytes / KIB))} KB` : `${(bytes / KIB / KIB).toFixed(1)} MB`;
}

/** Describes the last backup that a person made. One that the device made itself is only used when there is none. */
export function describeLastBackup(status: BackupStatus | null): string {
  const time = formatDateAndTime(firstText(status?.lastManualBackupAt, status?.lastAutoBackupAt), "Sin backup");
  // A null status gives undefined here, which the default parameter turns into 0 bytes.
  return `Ultimo backup: ${time} - ${formatBackupSize(status?.lastBackupSize)}`;
}

const SHOP_COUNTS = { inventory: "Inventario", customers: "Clientes", orders: "Pedidos", sales: "Ventas" };
const RESTAURANT_COUNTS = { inventory: "Menú e insumos", customers: "Comensales", orders: "Pedidos", sales: "Cobros" };

export function describeBackupCounts(counts: Partial<Record<string, number>>, restaurantMode: boolean): string {
  // The label table decides which counts appear and in what order. Other keys in counts are
  // ignored.
  return Object.entries(restaurantMode ? RESTAURANT_COUNTS : SHOP_COUNTS)
    .map(([source, label]) => `${label} ${counts[source] ?? 0}`)
    .join(" - ");
}
