import { pickChangedFields } from "../core/rules/changedFields";
import { generateShortId } from "../core/rules/codes";
import { firstText } from "../core/rules/text";
import type { LocalWork } from "../local-first/localWork";
import { commitOutboxOperation, createClientMutationId } from "../local-first/outbox";
import { markWaiting } from "../local-first/recordStamps";
import { cancelPurchase } from "./cancelPurchase";
import { exportInvoices } from "./invoiceFiles/exportInvoices";
import type { GivenPeriod } from "./invoiceFiles/exportPeriod";
import { keepLooseInvoice } from "./invoiceFiles/looseInvoice";
import { tellLackedGoods } from "./lackedGoods";
import { joinLinkedGoods } from "./linkedGoods";
import { type GivenPayment, payPayable } from "./payPayable";
import type { PurchasePlace } from "./purchaseChoices";
import type { SupplierPurchaseInput, SupplierPurchaseRecord } from "./purchases";
import { type PaidPurchase, recordPurchase } from "./recordPurchase";
import { normalizeSupplier, type SupplierInput, type SupplierRecord } from "./supplierRecord";
import { beginSupplierChange, type KeptRecord, keepOnDevice, type SupplierShell } from "./supplierShell";

/**
 * Creates the actions for suppliers. Each stores its change on the device in one transaction with the operation for the
 * cloud, which applies it to what other devices have sold or paid by then. Failures carry a stable code.
 */
export function createSupplierActions(shell: SupplierShell) {
  /**
   * Saves a supplier. For an existing one, only the given fields change, and only those that differ from what a window
   * had `shown`.
   */
  async function saveSupplier(given: SupplierInput, shown?: SupplierRecord): Promise<SupplierRecord> {
    const { storeId, author, show, now } = beginSupplierChange(shell);
    const id = firstText(given.id) || generateShortId();
    const clientMutationId = createClientMutationId("supplier");
    const change = { storeId, entityType: "supplier", operationType: "upsert", entityId: id } as const;
    const changes = shown ? pickChangedFields(given, normalizeSupplier(shown, storeId)) : given;
    let supplier = {} as SupplierRecord;
    let kept: KeptRecord[] = [];
    const keep: LocalWork<object> = async (transaction) => {
      const held = await transaction.get<SupplierRecord>("suppliers", id);
      const typed = joinLinkedGoods(changes, { productIdsBefore: shown?.productIds }, held ?? {});
      const fields = normalizeSupplier({ ...(held ?? given), ...typed, id, storeId });
      if (!fields.name) throw new Error("supplier-name-required");
      const saved = { ...held, ...fields, createdAt: fields.createdAt || now, updatedAt: now };
      supplier = markWaiting(saved, "upsert", clientMutationId);
      kept = await keepOnDevice(transaction, storeId, [{ collection: "suppliers", record: supplier }]);
      // Others may have changed what stays the same here.
      const before = held && { ...held, ...normalizeSupplier(held, storeId) };
      if (!before) return { supplier };
      return { supplier: { ...pickChangedFields(supplier, before), id }, productIdsBefore: before.productIds };
    };
    await commitOutboxOperation({ ...change, ...author, clientMutationId }, ["suppliers"], keep);
    for (const { collection, record } of kept) show(collection, record);
    shell.sendNow();
    return supplier;
  }

  return {
    saveSupplier,
    paySupplierPayable: (payableId: string, payment: GivenPayment) => payPayable(shell, payableId, payment),
    createSupplierPurchase: (purchase: PaidPurchase, invoiceFile: File | null = null) =>
      recordPurchase(shell, purchase, invoiceFile),
    /** For a purchase that the cloud has just entered, by a scanned invoice. */
    tellLackedGoods: (items: readonly PurchasePlace[]) =>
      tellLackedGoods(items, shell.readSituation().inventory, shell),
    cancelSupplierPurchase: (purchase: SupplierPurchaseRecord) => cancelPurchase(shell, purchase),
    createStandaloneSupplierInvoice: (invoice: SupplierPurchaseInput, file: File | null) =>
      keepLooseInvoice(shell, invoice, file),
    exportSupplierInvoices: (period?: GivenPeriod) => exportInvoices(shell, period),
  };
}
