import { isVoid } from "../../src/core/rules/orderState";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { hasPayments, type SupplierPayableRecord } from "../../src/suppliers/payables";
import type { SupplierPurchaseRecord } from "../../src/suppliers/purchases";
import { returnGoods } from "../../src/suppliers/returnedStock";
import { refuse, ServiceError } from "../errors";
import type { FunctionGroup } from "../functionCall";
import { type OpenedStore, openStore } from "../openStore";
import { readText } from "../plainData";
import { purchaseKeeper } from "../profileRights";
import { moveStock } from "../stock/orderStock";
import { nameWorker } from "../stock/stockHistory";
import { tellDevices } from "../storeChanges";

export const supplierPurchaseFunctions: FunctionGroup = {
  /**
   * Takes back a purchase that was typed wrong: its goods, and its expense or debt. Everything must be as the purchase
   * left it. The purchase stays as a record of who took it back, and when.
   */
  supplierPurchaseCancel(request, call) {
    const opened = openStore(request, call, [purchaseKeeper]);
    const { place, account } = opened;
    const purchase = requirePurchase(opened, readText(request, "purchaseId"));
    // Somebody presses again because the first answer was lost.
    if (isVoid(purchase)) return { purchase };

    const { id } = purchase;
    const { storeId, ownerUid } = place;
    const debts = account.find("supplier_payables", { storeId, purchaseId: id });
    const expenses = account.find("finances", { storeId, supplierPurchaseId: id });
    if (debts.some(([, debt]) => hasPayments(debt as unknown as SupplierPayableRecord))) {
      throw refuse("Ya se le pagó al proveedor una parte de esta compra, así que no se puede anular.");
    }
    takeGoods(opened, purchase, call.now);
    for (const [debtId] of debts) {
      account.update("supplier_payables", debtId, { status: "cancelled", updatedAt: call.now });
    }
    // Not everybody who buys may delete an expense. The account's own rules know who may.
    for (const [expenseId] of expenses) call.openAccount(ownerUid).delete("finances", expenseId);
    const cancellation = {
      status: "cancelled",
      canceledAt: call.now,
      canceledByProfileName: nameWorker(call.draft, call.requireCaller(), place, readText(request, "profileId")),
      updatedAt: call.now,
    };
    account.update("supplier_purchases", id, cancellation);
    const reason = "supplier-purchase-cancel";
    tellDevices(account, storeId, ["inventory", "suppliers", "finances"], { now: call.now, reason });
    return { purchase: { ...purchase, ...cancellation } };
  },
};

function requirePurchase({ account, place }: OpenedStore, id: string): SupplierPurchaseRecord {
  const purchase = id ? account.get("supplier_purchases", id) : undefined;
  if (purchase && readText(purchase, "storeId") === place.storeId && !purchase.standaloneInvoice) {
    return { ...(purchase as unknown as SupplierPurchaseRecord), id };
  }
  throw new ServiceError("NOT_FOUND", "Esta compra ya no está en la tienda.");
}

function takeGoods({ account, place }: OpenedStore, purchase: SupplierPurchaseRecord, now: string): void {
  const ids = [...new Set(purchase.items.map(({ productId }) => productId))];
  const products = ids.map((id) => account.get("inventory", id));
  for (const [index, id] of ids.entries()) {
    const product = products[index];
    const isOfStore = product && (readText(product, "storeId") || place.storeId) === place.storeId;
    const returned = isOfStore ? returnGoods({ ...product, id } as InventoryProduct, purchase) : undefined;
    if (!returned) {
      const name = purchase.items.find(({ productId }) => productId === id)?.productName ?? "un producto";
      throw refuse(`Ya no están todas las unidades que llegaron de ${name}, así que la compra no se puede anular.`);
    }
    account.update("inventory", id, returned.patch);
    moveStock({ account, storeId: place.storeId, now }, returned.deltas);
  }
}
