import { getProductBarcodeEntries, sumQuantities } from "../../../core/rules/productCodes";
import { normalizeComponentRequirements } from "../../../pos/stock/componentRecipes";
import { findComponentGroupById } from "../../../pos/stock/componentStock";
import { sumStock } from "../../../pos/stock/lineMatching";
import type { InventoryProduct } from "../../model/productRecord";
import type { ProductForm } from "../productForm";

/** Where the stock comes from when nobody types it: components, variants or the units under each code. */
export function describeStockSource(
  form: ProductForm,
  inventory: readonly InventoryProduct[],
  variantsText: string,
): string {
  if (form.componentStockEnabled) {
    const holders = form.variants.length ? form.variants : [form];
    const componentCount = holders.flatMap((holder) =>
      normalizeComponentRequirements(holder.componentRequirements),
    ).length;
    const groups = form.componentGroupIds.filter((id) => findComponentGroupById(inventory, id));
    return `${groups.length} grupo(s) seleccionado(s) · ${componentCount} componente(s) configurado(s).`;
  }
  if (form.variants.length) return `${sumStock(form.variants)} en ${form.variants.length} ${variantsText}`;
  const codes = getProductBarcodeEntries(form);
  return codes.length ? `Stock total por códigos: ${sumQuantities(codes)}` : "";
}
