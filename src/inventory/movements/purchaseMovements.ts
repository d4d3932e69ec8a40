import type { Fields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import { describeLine, listLines, nameComponent, type ProductsById, readLineStock } from "./movementLines";
import { buildInventoryMovementRow, findResponsible, type InventoryMovementRow, readMovementTime } from "./movementRow";

/** Lists what a supplier delivered. An invoice that was only filed delivered nothing. */
export function collectPurchaseMovementRows(purchase: Fields, products: ProductsById): InventoryMovementRow[] {
  const { id, purchaseDate, createdAt, updatedAt, supplierNameSnapshot } = purchase;
  if (isVoid(purchase) || purchase.standaloneInvoice || purchase.invoiceOnly) return [];
  const supplier = firstText(supplierNameSnapshot);
  return listLines(purchase).flatMap((line, index) => {
    const described = describeLine(line, products);
    if (!described.productId) return [];
    const componentId = firstText(line.componentId);
    const component = componentId && nameComponent(products.get(described.productId), componentId);
    return buildInventoryMovementRow({
      ...described,
      ...component,
      variantName: "",
      ...readLineStock(line),
      id: `purchase:${firstText(id)}:${index}`,
      type: "entry",
      source: "Compra a proveedor",
      time: readMovementTime(purchaseDate, createdAt, updatedAt),
      reference: firstText(purchase.reference, purchase.invoiceNumber, id, supplier, "Compra"),
      responsible: findResponsible(purchase),
      quantity: Math.abs(Number(line.quantity) || 0),
      notes: supplier ? `Proveedor: ${supplier}` : purchase.notes,
    });
  });
}
