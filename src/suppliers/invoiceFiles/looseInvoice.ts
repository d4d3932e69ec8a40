/*
 * Records an invoice that stands alone: it checks the input, stores the file, builds a purchase
 * record around the stored file and writes that record. One reading of whether the cloud is
 * reachable decides both where the file goes and how the record is written, either with an outbox
 * operation or with a local mark. Both ways give back the records that were kept, which are then
 * shown before sending starts and the user is told. The file has to come first, because the record
 * contains what storing it returned.
 */
import { generateShortId } from "../../core/rules/codes";
import { firstText } from "../../core/rules/text";
import { writeLocalDb } from "../../local-first/localTransaction";
import { commitOutboxOperation, createClientMutationId } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { markWaiting } from "../../local-first/recordStamps";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { normalizeSupplierPurchase, type SupplierPurchaseInput, type SupplierPurchaseRecord } from "../purchases";
import { noSupplierFolderName } from "../supplierRecord";
import { beginSupplierChange, type KeptRecord, keepOnDevice, type SupplierShell } from "../supplierShell";
import { storeSupplierInvoiceFileLocally } from "./deviceInvoices";
import { isWithinInvoiceRetention } from "./exportPeriod";
import { uploadSupplierInvoiceFile } from "./storedInvoices";

/**
 * Keeps an invoice without a supplier, goods or a payment. When the cloud is reachable, its file goes there. Otherwise
 * it stays on this device for good.
 */
export async function keepLooseInvoice(
  shell: SupplierShell,
  given: SupplierPurchaseInput,
  file: File | null,
): Promise<{ purchase: SupplierPurchaseRecord }> {
  const { storeId, author, show, now } = beginSupplierChange(shell);
  // Both checks come before the file is stored, so refused input leaves neither a file nor a
  // record behind.
  if (!file) throw new Error("supplier-invoice-file-missing");
  // The notes stand in for a missing description. The same text, at most 300 characters, later
  // fills both fields of the record.
  const contains = firstText(given.contains, given.notes).slice(0, 300);
  if (!contains) throw new Error("supplier-invoice-description-missing");
  const id = firstText(given.id) || generateShortId();
  const purchaseDate = firstText(given.purchaseDate) || toIsoDateText(new Date());
  const { canReachCloud, ownerUid } = shell.readSituation();
  // The purchase's day is passed as the creation time, so the year and the file's name follow it:
  // "2026-02-10" gives the year 2026 and a name that starts with 2026-02-10, even when the file is
  // added later.
  const place = { file, storeId, purchaseId: id, createdAt: purchaseDate };
  // A failed upload or local save rejects here, before any record is written.
  const invoiceAsset = canReachCloud
    ? await uploadSupplierInvoiceFile({ ...place, ownerUid, supplierId: noSupplierFolderName })
    : await storeSupplierInvoiceFileLocally(place);
  const purchase = normalizeSupplierPurchase({
    id,
    storeId,
    standaloneInvoice: true,
    contains,
    notes: contains,
    purchaseDate,
    invoiceAsset,
    createdAt: purchaseDate,
    updatedAt: now,
  });
  const kept = await (canReachCloud ? keepForCloud({ storeId, ...author }, purchase) : keepHere(storeId, purchase));
  for (const { collection, record } of kept) show(collection, record);
  shell.sendNow();
  shell.showNotification(describeOutcome(purchase, canReachCloud));
  return { purchase };
}

async function keepForCloud(change: OutboxOperationInput, invoice: SupplierPurchaseRecord): Promise<KeptRecord[]> {
  const clientMutationId = createClientMutationId("supplier-purchase");
  // The record and its outbox operation carry the same mutation id, so both refer to one change.
  const purchase = markWaiting(invoice, "create", clientMutationId);
  const entity = { entityType: "supplier_purchase", operationType: "create", entityId: invoice.id } as const;
  // Filled inside the transaction's callback and read only after the commit has resolved.
  let kept: KeptRecord[] = [];
  const { deduplicated } = await commitOutboxOperation(
    { ...change, ...entity, clientMutationId },
    ["supplier_purchases"],
    async (transaction) => {
      const record = { collection: "supplier_purchases", record: purchase } as const;
      kept = await keepOnDevice(transaction, change.storeId, [record]);
      return { title: `${invoice.contains} (factura)`, purchase };
    },
  );
  // A deduplicated operation returns nothing to show, so the caller's loop is skipped.
  return deduplicated ? [] : kept;
}

/**
 * Without the mark "local_only", the next reading of all purchases would take the invoice for one that was deleted on
 * another device.
 */
function keepHere(storeId: string, invoice: SupplierPurchaseRecord): Promise<KeptRecord[]> {
  // No outbox operation is written for this record, so it isn't marked as pending: nothing would
  // ever send it.
  const record = { ...invoice, localFirst: { pendingSync: false, status: "local_only" } };
  return writeLocalDb(["supplier_purchases"], (transaction) =>
    keepOnDevice(transaction, storeId, [{ collection: "supplier_purchases", record }]),
  );
}

/** Tells where the invoice was kept. For an old one it adds that the file should be kept elsewhere too. */
function describeOutcome(invoice: SupplierPurchaseRecord, isInCloud: boolean): string {
  const outcome = isInCloud ? "Factura guardada en la nube." : "Factura guardada localmente en este dispositivo.";
  // Retention counts from the purchase's day here, not from the upload. An invoice dated
  // 2019-02-10 and added in 2026 therefore gets the longer message at once.
  if (isWithinInvoiceRetention(invoice)) return outcome;
  const fate = isInCloud ? "no saldrá en los ZIP y la próxima descarga la borra de la nube" : "no saldrá en los ZIP";
  return `${outcome} Tiene más de dos años: ${fate}.`;
}
