/*
 * Maps the kind of each supplier, purchase, payment or import change in the outbox to the handler
 * that sends it. Some handlers are built here from a collection name, the others are written out
 * in the neighbouring modules.
 */
import type { OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { createUpsertHandler } from "../../local-first/sync/recordUpsert";
import { createRestoreHandler } from "../../local-first/sync/restoredRecordSync";
import { joinLinkedGoods } from "../linkedGoods";
import { syncImportInventoryProduct } from "./importStockSync";
import { syncImportDeletion, syncImportUpsert } from "./importSync";
import { syncPurchaseInvoice } from "./purchaseInvoiceSync";
import { syncSupplierPayment } from "./supplierPaymentSync";
import { syncSupplierPurchase } from "./supplierPurchaseSync";

/**
 * A new debt has no entry of its own because `syncSupplierPurchase` writes it together with its
 * purchase. `supplier_purchase:update` sends just the invoice file, not other edited fields.
 */
export const supplierOutboxHandlers: OutboxHandlers = {
  "supplier:upsert": createUpsertHandler("suppliers", "supplier-payload-invalid", joinLinkedGoods),
  "supplier_purchase:create": syncSupplierPurchase,
  "supplier_purchase:update": syncPurchaseInvoice,
  "supplier_payment:payment": syncSupplierPayment,
  "supplier:restore": createRestoreHandler("suppliers"),
  "supplier_purchase:restore": createRestoreHandler("supplier_purchases"),
  "supplier_payable:restore": createRestoreHandler("supplier_payables"),
  "supplier_payment:restore": createRestoreHandler("supplier_payments"),
  "import:upsert": syncImportUpsert,
  "import:delete": syncImportDeletion,
  "product:upsert": syncImportInventoryProduct,
};
