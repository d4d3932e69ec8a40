/*
 * Exports the supplier invoices of a period as a ZIP with an index. An export first prunes expired
 * invoices from the cloud, then selects the purchases, reads their files one after another, and
 * hands the archive to the device's file picker. Files that can't be found are left out and
 * counted in the final message, while errors in reading, packing or saving end the whole export
 * with one general notification.
 */
import { accountDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { updateNow } from "../../core/backend/writeNow";
import { saveBlobFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import { isVoid } from "../../core/rules/orderState";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { finishInSlices } from "../../core/runtime/slices";
import { buildStoredZip, packContent, type ZipEntry } from "../../core/runtime/storedZip";
import type { SupplierPurchaseRecord } from "../purchases";
import { beginSupplierChange, type SupplierShell } from "../supplierShell";
import { buildIndexFiles, buildIndexRow, type InvoiceIndexRow } from "./archiveEntries";
import {
  buildSupplierInvoicesZipName,
  type GivenPeriod,
  isExpiredInvoicePath,
  isPurchaseInInvoicePeriod,
  isWithinInvoiceRetention,
  normalizeInvoiceExportPeriod,
} from "./exportPeriod";
import { deleteSupplierInvoiceFile, readSupplierInvoiceFile } from "./storedInvoices";

/**
 * Saves all invoices of a period in one file, for the accountant. Tells the person how it went, and returns false when
 * no file was saved.
 */
export async function exportInvoices(shell: SupplierShell, given: GivenPeriod = {}): Promise<boolean> {
  // This stands before the `try`, so an error thrown here reaches the caller instead of becoming a
  // notification.
  const { storeId } = beginSupplierChange(shell);
  const period = normalizeInvoiceExportPeriod(given);
  const { storeName } = shell.readSituation();
  try {
    const purchases = await shell.readPurchases();
    await removeExpiredInvoices(shell, purchases);
    // The list was read before the pruning, so purchases whose invoice has just been deleted are
    // still in it with their old asset. The retention check keeps them out. A file that exists
    // only on the device, with a `localKey` but no path, is eligible too.
    const selected = purchases.filter(
      (purchase) =>
        (purchase.invoiceAsset?.path || purchase.invoiceAsset?.localKey) &&
        !isVoid(purchase) &&
        isWithinInvoiceRetention(purchase) &&
        isPurchaseInInvoicePeriod(purchase, period),
    );
    if (selected.length === 0) {
      shell.showNotification("No hay facturas de proveedores para ese periodo.", "error");
      return false;
    }
    const filename = buildSupplierInvoicesZipName({ ...period, storeName: storeName || storeId });
    const missing = await runWithBusyIndicator("Preparando ZIP de facturas...", async () => {
      const { entries, rows } = await readInvoices(selected);
      const blob = await finishInSlices(buildStoredZip([...entries, ...buildIndexFiles(rows)]));
      const { saved } = await saveBlobFileWithNativePicker({
        filename,
        blob,
        mimeType: "application/zip",
        notificationTitle: "Facturas exportadas",
        notificationBody: `${filename} se guardó en tu dispositivo.`,
      });
      // Without this error, a file that wasn't saved would still be announced as a success.
      if (!saved) throw new Error("supplier-invoices-not-saved");
      // Each file that was read has one row, so 12 selected purchases with 10 rows mean 2 missing
      // files.
      return selected.length - rows.length;
    });
    shell.showNotification(`ZIP de facturas generado.${describeMissing(missing)}`);
    return true;
  } catch (error) {
    console.error("The invoices could not be exported:", error);
    shell.showNotification("No se pudo preparar el ZIP de facturas.", "error");
    return false;
  }
}

function describeMissing(count: number): string {
  if (count === 0) return "";
  return ` Sin ${count === 1 ? "una factura" : `${count} facturas`}: su archivo no está en la nube ni en este dispositivo.`;
}

async function readInvoices(purchases: readonly SupplierPurchaseRecord[]) {
  const entries: ZipEntry[] = [];
  const rows: InvoiceIndexRow[] = [];
  const taken = new Set<string>();
  for (const purchase of purchases) {
    // The files are read in turn because each path depends on those already taken. Two purchases
    // that would both get "factura.pdf" in the same folder become "factura.pdf" and
    // "factura-2.pdf".
    const file = await readSupplierInvoiceFile(purchase.invoiceAsset ?? {});
    if (!file) continue;
    const row = buildIndexRow(purchase, taken);
    // Stored in lower case because `numberPath` looks paths up that way.
    taken.add(row.archivo.toLowerCase());
    rows.push(row);
    const bytes = new Uint8Array(await file.arrayBuffer());
    entries.push({ name: row.archivo, data: await finishInSlices(packContent(bytes)) });
  }
  // Purchases were selected, but none of their files could be found. An archive with nothing but
  // an index isn't saved.
  if (entries.length === 0) throw new Error("supplier-invoices-empty");
  return { entries, rows };
}

/**
 * Deletes invoices from the cloud that are older than two years, the time for which it keeps them. If one can't be
 * deleted now, the export goes on, and the next one tries again.
 */
async function removeExpiredInvoices(
  shell: SupplierShell,
  purchases: readonly SupplierPurchaseRecord[],
): Promise<void> {
  if (!shell.readSituation().canReachCloud) return;
  const expired = purchases.filter(
    (purchase) => isExpiredInvoicePath(purchase.invoiceAsset?.path) && !isWithinInvoiceRetention(purchase),
  );
  const removals = await Promise.allSettled(
    expired.map(async ({ id, invoiceAsset }) => {
      // The file goes first. If its deletion fails, the purchase keeps its asset, and the next
      // export can find it again.
      await deleteSupplierInvoiceFile(invoiceAsset ?? {});
      const updatedAt = getCloudTime();
      const change = { invoiceAsset: null, invoicePrunedAt: updatedAt, updatedAt };
      await updateNow(accountDoc("supplier_purchases", id), change);
      return { id, ...change };
    }),
  );
  // Only the purchases whose record was updated are passed on, with the same fields that the cloud
  // received. Failed ones are dropped here without a message.
  const removed = removals.flatMap((removal) => (removal.status === "fulfilled" ? [removal.value] : []));
  if (removed.length > 0) {
    shell.onCloudRecordsWritten("supplier_purchases", removed, "supplier-invoice-retention");
  }
}
