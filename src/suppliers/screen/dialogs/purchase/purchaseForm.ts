import { generateShortId } from "../../../../core/rules/codes";
import type { PurchaseChoice } from "../../../purchaseChoices";
import type { SupplierPurchaseLine, SupplierPurchaseLineInput } from "../../../purchases";

/** One thing that came in, as somebody types it. */
export interface PurchaseRow extends Required<Pick<SupplierPurchaseLineInput, "productId">> {
  /** Of the row, whatever it names. */
  id: string;
  variantId?: string;
  componentId?: string;
  quantity: string;
  unitCost: string;
}

export interface PurchaseForm {
  /** Of the purchase: another attempt records the same one. */
  id: string;
  supplierId: string;
  rows: readonly PurchaseRow[];
  paymentStatus: "paid" | "credit";
  /** A day, or empty. */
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
  dueDate: "",
  notes: "",
});

/** A cost that nobody has typed goes with the thing that it was for. Undefined empties the row. */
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

/** A cost of 0 means that nobody knows it. */
const writeCost = (choice: PurchaseChoice | undefined) => (choice?.cost ? String(choice.cost) : "");

/** What the rows come to that say what came in, and how much of it. */
export function sumLines(lines: readonly SupplierPurchaseLine[]): number {
  return lines.reduce(
    (sum, { productId, quantity, subtotal = 0 }) => sum + (productId && quantity > 0 ? subtotal : 0),
    0,
  );
}
