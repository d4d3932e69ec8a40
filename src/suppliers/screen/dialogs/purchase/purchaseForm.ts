import { generateShortId } from "../../../../core/rules/codes";
import { cashWallet } from "../../../../finance/wallets/paymentWallets";
import type { PurchaseChoice } from "../../../purchaseChoices";
import type { SupplierPurchaseLine, SupplierPurchaseLineInput } from "../../../purchases";

/** One line of the purchase, as somebody types it. */
export interface PurchaseRow extends Required<Pick<SupplierPurchaseLineInput, "productId">> {
  /** The id of the row, independent of its product. */
  id: string;
  variantId?: string;
  componentId?: string;
  quantity: string;
  unitCost: string;
}

export interface PurchaseForm {
  /** The id of the purchase. Another attempt to save records the same purchase. */
  id: string;
  supplierId: string;
  rows: readonly PurchaseRow[];
  paymentStatus: "paid" | "credit";
  /** The account that pays it. */
  walletId: string;
  /** The day on which the debt is due, or an empty text. */
  dueDate: string;
  notes: string;
}

export const createPurchaseRow = (): PurchaseRow => ({
  id: generateShortId(),
  productId: "",
  quantity: "1",
  unitCost: "",
});

export const createPurchaseForm = (supplierId: string): PurchaseForm => ({
  id: generateShortId(),
  supplierId,
  rows: [createPurchaseRow()],
  paymentStatus: "paid",
  walletId: cashWallet.id,
  dueDate: "",
  notes: "",
});

/**
 * Puts a product into the row, or removes it when `chosen` is undefined. The cost changes with the product unless
 * somebody has typed it.
 */
export function chooseForRow(
  row: PurchaseRow,
  chosen: PurchaseChoice | undefined,
  before: PurchaseChoice | undefined,
): PurchaseRow {
  const isTyped = row.unitCost !== "" && row.unitCost !== writeCost(before);
  return {
    ...row,
    productId: chosen?.productId ?? "",
    variantId: chosen?.variantId,
    componentId: chosen?.componentId,
    unitCost: isTyped ? row.unitCost : writeCost(chosen),
  };
}

/** Returns an empty text for a cost of 0, which means that the cost is unknown. */
const writeCost = (choice: PurchaseChoice | undefined) => (choice?.cost ? String(choice.cost) : "");

/** Adds up the rows that have a product and a quantity. */
export function sumLines(lines: readonly SupplierPurchaseLine[]): number {
  return lines.reduce(
    (sum, { productId, quantity, subtotal = 0 }) => sum + (productId && quantity > 0 ? subtotal : 0),
    0,
  );
}
