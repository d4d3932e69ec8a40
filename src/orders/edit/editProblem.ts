import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findLinePlace } from "../../goods/stock/linePlace";
import { isManualCartItem } from "../../goods/stock/manualLines";
import {
  type CashOnDeliveryEditDraft,
  computeCashOnDeliveryEditTotals,
} from "../../pos/commit/corrections/cashOnDeliveryEdit";
import { buildCashOnDeliveryEditForm } from "../../pos/commit/corrections/cashOnDeliveryEditForm";
import { mayApproveDiscounts } from "../../pos/sale/posDerived";
import { validateCartPriceEdit } from "../../sales/records/cartLinePrice";
import { getOrderDialogEditBlockReason } from "../../sales/records/orderEditGuards";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { SaleItem } from "../../sales/records/saleItems";

interface EditingShop {
  activeInventory: readonly InventoryProduct[];
  settings: { selectedProfile: TeamProfile | null; sellerMode: boolean; cashierMaxDiscount: number };
}

/** Why the order can't become what the draft says; empty where it can. */
export function findOrderEditProblem(
  order: OrderListEntry,
  draft: CashOnDeliveryEditDraft,
  { activeInventory, settings }: EditingShop,
): string {
  const { items } = computeCashOnDeliveryEditTotals(draft);
  return (
    getOrderDialogEditBlockReason(order) ||
    (items.length === 0 ? "El pedido debe conservar al menos un producto." : "") ||
    findMissingVariant(items, activeInventory) ||
    (mayApproveDiscounts(settings) ? "" : findExcessiveDiscount(order, draft, settings.cashierMaxDiscount))
  );
}

/** Finds a product that got variants since: nobody could tell which one leaves the shelf. */
function findMissingVariant(items: readonly SaleItem[], activeInventory: readonly InventoryProduct[]): string {
  const line = items.find(
    (item) => !isManualCartItem(item) && findLinePlace(activeInventory, item).source.needsVariant,
  );
  return line ? `Selecciona una variable valida para ${line.name || "Producto"}` : "";
}

/** Finds a discount beyond the limit that this person sells within. One that was agreed on before stays. */
function findExcessiveDiscount(order: OrderListEntry, draft: CashOnDeliveryEditDraft, limitPercent: number): string {
  const before = buildCashOnDeliveryEditForm(order);
  // What the store pays for the shipping is no discount of whoever changes the order.
  const discountPercent = draft.isShippingFree ? 0 : computeCashOnDeliveryEditTotals(draft).discountPercent;
  const isDiscountRaised = discountPercent > computeCashOnDeliveryEditTotals(before).discountPercent;
  const problems = before.items.map((line, index) => {
    const price = draft.items[index]?.price ?? line.price;
    const isCheaper = isDiscountRaised || price < line.price;
    return isCheaper ? validateCartPriceEdit(line, price, limitPercent, discountPercent) : "";
  });
  return problems.find(Boolean) ?? "";
}
