/*
 * Turns one supplier purchase into movement rows. Each line that leads to a product is built as an
 * entry, and for a voided purchase also as an exit of the same goods right after it. Both share
 * one record of product, reference and quantity, so the pair cancels out.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import { describeLine, listLines, nameComponent, type ProductsById, readLineStock } from "./movementLines";
import {
  buildInventoryMovementRow,
  describeVoid,
  findResponsible,
  type InventoryMovementRow,
  readMovementTime,
} from "./movementRow";

/**
 * Lists what a supplier delivered. An invoice that was only filed delivered nothing. A purchase that was taken back is
 * listed with its way back, since its units stood on the shelf meanwhile. One that doesn't say when isn't listed at all.
 */
export function collectPurchaseMovementRows(purchase: Fields, products: ProductsById): InventoryMovementRow[] {
  const { id, purchaseDate, createdAt, updatedAt, supplierNameSnapshot } = purchase;
  const isTakenBack = isVoid(purchase);
  // A voided purchase without a cancellation time loses its entry too: an entry alone would show
  // units that are gone.
  if (purchase.standaloneInvoice || purchase.invoiceOnly || (isTakenBack && !purchase.canceledAt)) return [];
  const supplier = firstText(supplierNameSnapshot);
  return listLines(purchase).flatMap((line, index) => {
    const described = describeLine(line, products);
    // Skipped lines still use up their index, so the ids of the others follow their place in the
    // purchase.
    if (!described.productId) return [];
    const componentId = firstText(line.componentId);
    // Without a component id this is an empty text, and spreading that adds nothing below.
    const component = componentId && nameComponent(products.get(described.productId), componentId);
    const time = readMovementTime(purchaseDate, createdAt, updatedAt);
    const goods = {
      ...described,
      ...component,
      variantName: "",
      reference: firstText(purchase.reference, purchase.invoiceNumber, id, supplier, "Compra"),
      quantity: Math.abs(Number(line.quantity) || 0),
      notes: supplier ? `Proveedor: ${supplier}` : purchase.notes,
    };
    const entry = buildInventoryMovementRow({
      ...goods,
      ...readLineStock(line),
      id: `purchase:${firstText(id)}:${index}`,
      type: "entry",
      source: "Compra a proveedor",
      time,
      responsible: findResponsible(purchase),
    });
    if (!isTakenBack) return entry;
    // The notes are left out so that the supplier's note in the shared goods survives the spread.
    const { notes, ...cancellation } = describeVoid(purchase, time);
    const exit = buildInventoryMovementRow({
      ...goods,
      ...cancellation,
      id: `purchase-cancellation:${firstText(id)}:${index}`,
      type: "exit",
      source: "Anulacion de compra",
    });
    return [...entry, ...exit];
  });
}
