import { getProductBarcodeEntries, sumQuantities } from "../../../core/rules/productCodes";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { countUncodedUnits } from "../../../goods/model/productStock";
import { sumStock } from "../../../goods/stock/availableStock";
import { normalizeComponentRequirements } from "../../../goods/stock/componentRecipes";
import { findComponentGroupById } from "../../../goods/stock/componentStock";
import type { ProductForm } from "../productForm";

/** Describes where the stock comes from if nobody types it: components, variants or the units under each code. */
export function describeStockSource(
  form: ProductForm,
  opened: InventoryProduct | null,
  inventory: readonly InventoryProduct[],
  variantsText: string,
): string {
  if (form.componentStockEnabled) return describeRecipe(form, inventory);
  if (form.variants.length) return `${sumStock(form.variants)} en ${form.variants.length} ${variantsText}`;
  const codes = getProductBarcodeEntries(form);
  return codes.length
    ? `Stock total por códigos: ${describeCodedUnits(codes, countUncodedUnits(opened, { barcodes: form.barcodes }))}`
    : "";
}

/** Also shows the units without a code. If people didn't see them, they would enter them once more under a code. */
export function describeCodedUnits(codes: readonly { quantity: number }[], uncodedUnits: number): string {
  const codedUnits = sumQuantities(codes);
  return uncodedUnits > 0 ? `${codedUnits} · Sin código: ${uncodedUnits}` : String(codedUnits);
}

/** Describes how much of the product's recipe has been entered. */
export function describeRecipe(form: ProductForm, inventory: readonly InventoryProduct[]): string {
  const holders = form.variants.length ? form.variants : [form];
  const components = holders.flatMap((holder) => normalizeComponentRequirements(holder.componentRequirements));
  const groups = form.componentGroupIds.filter((id) => findComponentGroupById(inventory, id));
  return `${groups.length} grupo(s) seleccionado(s) · ${components.length} componente(s) configurado(s).`;
}
