import { parseNonNegative } from "../../src/core/rules/cloudValues";
import { isVoid } from "../../src/core/rules/orderState";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { leaveOutUnfoundUnits } from "../../src/inventory/counts/stockChanges";
import { hasPayments, type SupplierPayableRecord } from "../../src/suppliers/payables";
import type { SupplierPurchaseLine, SupplierPurchaseRecord } from "../../src/suppliers/purchases";
import { returnGoods } from "../../src/suppliers/returnedStock";
import type { Draft } from "../draft";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionGroup } from "../functionCall";
import { type OpenedStore, openStore } from "../openStore";
import { readRecords, readText } from "../plainData";
import { purchaseKeeper } from "../rights/profileRights";
import { moveStock } from "../stock/orderStock";
import { nameWorker, noteReturnedGoods } from "../stock/stockHistory";
import { tellDevices } from "../storeChanges";

export const supplierPurchaseFunctions: FunctionGroup = {
  /**
   * Takes back a purchase that was typed wrong: its goods, and its expense or debt. Everything must be as the purchase
   * left it, except for what was deleted since. The purchase stays as a record of who took it back, and when.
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
      throw refuse("La deuda de esta compra ya bajó con un pago o una nota crédito, así que no se puede anular.");
    }
    const worker = nameWorker(call.draft, call.requireCaller(), place, readText(request, "profileId"));
    takeGoods(opened, purchase, { draft: call.draft, worker });
    for (const [debtId] of debts) {
      account.update("supplier_payables", debtId, { status: "cancelled", updatedAt: call.now });
    }
    for (const [expenseId, { shiftId }] of expenses) {
      // The purchase stays and tells of it: so its author may do it also where a drawer has paid.
      if (shiftId) account.update("finances", expenseId, { shiftId: "" });
      // Not everybody who buys may delete an expense. The account's own rules know who may.
      call.openAccount(ownerUid).delete("finances", expenseId);
    }
    const cancellation = {
      // The report of movements tells by these fields what has left, and who took it.
      items: purchase.items,
      canceledByProfileName: worker,
      canceledByProfileNameSnapshot: worker,
      status: "cancelled",
      canceledAt: call.now,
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
  // An invoice that was only filed has brought no goods.
  const isFiledAlone = purchase?.standaloneInvoice || purchase?.invoiceOnly;
  if (purchase && readText(purchase, "storeId") === place.storeId && !isFiledAlone) {
    return {
      ...(purchase as unknown as SupplierPurchaseRecord),
      id,
      items: readRecords(purchase, "items").map(readLine),
    };
  }
  throw new ServiceError("NOT_FOUND", "Esta compra ya no está en la tienda.");
}

/** Everybody who buys can have written the line. Its amounts become the product's. */
function readLine({ replacedCost, ...line }: PlainRecord): SupplierPurchaseLine {
  return {
    ...(line as object as SupplierPurchaseLine),
    productId: readText(line, "productId"),
    quantity: parseNonNegative(line.quantity),
    ...(typeof replacedCost === "number" && { replacedCost }),
  };
}

interface Return {
  draft: Draft;
  /** The name of whoever takes the purchase back. */
  worker: string;
}

function takeGoods({ account, place }: OpenedStore, purchase: SupplierPurchaseRecord, { draft, worker }: Return): void {
  const { ownerUid, storeId } = place;
  const ids = [...new Set(purchase.items.flatMap(({ productId, quantity }) => (quantity > 0 ? [productId] : [])))];
  const products = ids.map((id) => account.get("inventory", id));
  for (const [index, id] of ids.entries()) {
    const product = products[index];
    // Its units went with it. The debt or the expense must not stay for that.
    if (!product) continue;
    const isOfStore = (readText(product, "storeId") || storeId) === storeId;
    const before = { ...product, id } as InventoryProduct;
    const returned = isOfStore ? returnGoods(before, purchase) : undefined;
    if (!returned) {
      const name = purchase.items.find(({ productId }) => productId === id)?.productName ?? "un producto";
      throw refuse(`Ya no están todas las unidades que llegaron de ${name}, así que la compra no se puede anular.`);
    }
    account.update("inventory", id, returned.patch);
    for (const delta of returned.deltas) {
      const { change, counted } = leaveOutUnfoundUnits(before, delta);
      account.update("inventory", id, counted);
      moveStock({ account, storeId, now: draft.now }, [change]);
    }
    const after = { ...account.get("inventory", id), id } as InventoryProduct;
    noteReturnedGoods(draft, ownerUid, { before, after, actor: worker });
  }
}
