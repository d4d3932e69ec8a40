import { generateShortId } from "../../core/rules/codes";
import { firstText } from "../../core/rules/text";
import { writeLocalDb } from "../../local-first/localTransaction";
import { commitOutboxOperation, createClientMutationId } from "../../local-first/outbox";
import { markWaiting } from "../../local-first/recordStamps";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { normalizeSupplierPurchase, type SupplierPurchaseInput, type SupplierPurchaseRecord } from "../purchases";
import { noSupplierFolderName } from "../supplierRecord";
import { beginSupplierChange, type KeptRecord, keepOnDevice, type SupplierShell } from "../supplierShell";
import { storeSupplierInvoiceFileLocally } from "./deviceInvoices";
import { isWithinInvoiceRetention } from "./exportPeriod";
import { uploadSupplierInvoiceFile } from "./storedInvoices";

const IS_OLD = "Tiene más de dos años: no saldrá en los ZIP y la próxima descarga la borra de la nube.";

/**
 * An invoice that the store only keeps, without a supplier, goods or money. With a network its file goes to the cloud; made
 * without one, it stays on this device for good.
 */
export async function keepLooseInvoice(
  shell: SupplierShell,
  given: SupplierPurchaseInput,
  file: File | null,
): Promise<{ purchase: SupplierPurchaseRecord }> {
  const { storeId, author, show, now } = beginSupplierChange(shell);
  if (!file) throw new Error("supplier-invoice-file-missing");
  const contains = firstText(given.contains, given.notes).slice(0, 300);
  if (!contains) throw new Error("supplier-invoice-description-missing");
  const id = firstText(given.id) || generateShortId();
  const purchaseDate = firstText(given.purchaseDate) || toIsoDateText(new Date());
  const { canReachCloud, ownerUid } = shell.readSituation();
  const place = { file, storeId, purchaseId: id, createdAt: purchaseDate };
  const invoiceAsset = canReachCloud
    ? await uploadSupplierInvoiceFile({ ...place, ownerUid, supplierId: noSupplierFolderName })
    : await storeSupplierInvoiceFileLocally(place);
  const purchase = normalizeSupplierPurchase({
    ...{ id, storeId, standaloneInvoice: true, contains, notes: contains, purchaseDate, invoiceAsset },
    ...{ createdAt: purchaseDate, updatedAt: now },
  });

  let kept: KeptRecord[] = [];
  if (canReachCloud) {
    const clientMutationId = createClientMutationId("supplier-purchase");
    const change = { storeId, entityType: "supplier_purchase", operationType: "create", entityId: id } as const;
    const waiting = markWaiting(purchase, "create", clientMutationId);
    const input = { ...change, ...author, clientMutationId };
    await commitOutboxOperation(input, ["supplier_purchases"], async (transaction) => {
      kept = await keepOnDevice(transaction, storeId, [{ collection: "supplier_purchases", record: waiting }]);
      return { title: `${contains} (factura)`, purchase: waiting };
    });
  } else {
    await writeLocalDb(["supplier_purchases"], async (transaction) => {
      // Else the next reading of the whole list would take it for one that was deleted elsewhere.
      const record = { ...purchase, localFirst: { pendingSync: false, status: "local_only" } };
      kept = await keepOnDevice(transaction, storeId, [{ collection: "supplier_purchases", record }]);
    });
  }
  for (const { collection, record } of kept) show(collection, record);
  shell.sendNow();
  const outcome = canReachCloud
    ? "Factura guardada en Storage privado."
    : "Factura guardada localmente en este dispositivo.";
  shell.showNotification(isWithinInvoiceRetention(purchase) ? outcome : `${outcome} ${IS_OLD}`);
  return { purchase };
}
