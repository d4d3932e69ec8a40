import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { InventoryProduct, StockLot } from "../../goods/model/productRecord";
import { findVariantByKey } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import { countIntake, type HandMovement, type MovedLot } from "./handMovements";

/**
 * Lists units that came in with a lot, if no other source reports them: the cloud didn't note such movements yet, or
 * can't be reached. Every device has the lots of its products. A lot that was corrected or deleted since is listed as
 * it came in.
 */
export function collectForgottenLots(products: readonly InventoryProduct[], told: readonly Fields[]): Fields[] {
  const toldLots = new Map<string, MovedLot[]>();
  for (const { productId, lots } of told) {
    if (!lots) continue;
    const known = toldLots.get(toText(productId)) ?? [];
    toldLots.set(toText(productId), [...known, ...(asArray(lots).map(toFields) as unknown as MovedLot[])]);
  }
  return products.flatMap((product) => {
    const moved = toldLots.get(product.id) ?? [];
    const lots = new Map<string, StockLot>([
      ...moved.map(({ id, createdAt }) => [id, { id, createdAt, quantity: 0 }] as const),
      ...(asArray(product.stockLots) as StockLot[]).map((lot) => [lot.id, lot] as const),
    ]);
    return [...lots.values()].flatMap((lot) => {
      const toldUnits = moved.reduce((sum, { id, units }) => (id === lot.id ? sum + units : sum), 0);
      const difference = roundStock(countIntake(lot) - toldUnits);
      // The purchase reports this lot.
      if (difference <= 0 || lot.id.startsWith("purchase-")) return [];
      return [{ ...describeLot(product, lot), difference }];
    });
  });
}

function describeLot(product: InventoryProduct, lot: StockLot): Fields {
  return {
    ...nameIntake(lot),
    id: `lot:${product.id}:${lot.id}`,
    productId: product.id,
    productNameSnapshot: product.name,
    variantNameSnapshot: findVariantByKey(product, lot.variantId)?.name,
    createdAt: firstText(lot.createdAt, lot.receivedAt),
  };
}

function nameIntake({ id, source, importCode }: StockLot): Pick<HandMovement, "type" | "reference"> {
  if (source === "import_receipt") return { type: "import_receipt", reference: firstText(importCode, "Importacion") };
  if (id.startsWith("initial-")) return { type: "initial_stock", reference: "Producto nuevo" };
  const isEdited = source === "product_editor";
  return { type: "manual_stock_entry", reference: isEdited ? "Edición del producto" : "Agregar stock" };
}
