import { getProductBarcodeEntries, getProductInternalQrCode, listProductCodes } from "../../core/rules/productCodes";
import { toNumber } from "../../core/rules/recordAmounts";
import { toLowerText, toText } from "../../core/rules/text";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import type { InventoryProduct, ProductVariant, ShippingPackage } from "../../goods/model/productRecord";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import { getVariantAmount } from "../../goods/model/variantAmount";
import { WHOLESALE_PRICING_MODES } from "../../goods/model/wholesaleSettings";
import { findComponentGroupById } from "../../goods/stock/componentStock";
import { getWeightUnit } from "../../goods/stock/productWeightPricing";
import { buildComponentItems, buildPackage, isWholesaleEditable, type ProductStore } from "./buildProduct";
import type { ProductEditorInputs } from "./productEditor";
import type { ProductForm } from "./productForm";

interface Save {
  form: ProductForm;
  /** The record that is edited. Null for a new one. */
  opened: InventoryProduct | null;
  store: ProductStore & Pick<ProductEditorInputs, "canEdit" | "wholesaleSettings">;
}

export interface SaveProblem {
  message: string;
  /** Another product that already has one of the codes. */
  codeOwner?: InventoryProduct;
}

type Check = (save: Save) => string | SaveProblem | false | undefined;

const checksOfAll: readonly Check[] = [
  ({ form }) => !form.name.trim() && "Escribe un nombre antes de guardar.",
  ({ store }) => !store.canEdit && "Tu perfil no puede editar inventario.",
  checkNameIsFree,
];

const checksOfGroups: readonly Check[] = [
  ({ form, store }) =>
    buildComponentItems(form.componentItems).length === 0 &&
    `Agrega al menos un ${store.restaurantMode ? "insumo" : "componente"} al grupo.`,
];

const checksOfProducts: readonly Check[] = [
  ({ form, store }) =>
    lacksMeasure(buildPackage(form, store)) &&
    "Completa peso, largo, ancho y alto para usar medidas de envio en este producto.",
  checkComponentGroups,
  ({ form }) => hasRepeated(listActiveCodes(form)) && "Hay códigos repetidos en la lista de códigos multiples.",
  ({ form }) => hasRepeated(listAllCodes(form)) && "Hay códigos repetidos dentro del mismo producto.",
  checkCodesAreFree,
  checkVariantPackages,
  checkPartPrices,
  ({ form }) =>
    listActiveCodes(form).length > 0 &&
    listVariants(form).length > 0 &&
    "Los códigos multiples por producto no se combinan con variables en esta version segura.",
  checkWeightPrices,
  checkPhotoCount,
  ({ form }) =>
    form.attributesEnabled &&
    form.attributes.some(({ name, value }) => Boolean(name.trim()) !== Boolean(value.trim())) &&
    "Completa el nombre y el valor de cada atributo, o elimina la fila incompleta.",
  checkWholesalePrice,
];

/** Finds the first problem that prevents the form from being saved, in the order in which people are told. */
export function findSaveProblem(save: Save): SaveProblem | undefined {
  const isGroup = save.form.inventoryItemType === "component_group";
  for (const check of [...checksOfAll, ...(isGroup ? checksOfGroups : checksOfProducts)]) {
    const problem = check(save);
    if (problem) return typeof problem === "string" ? { message: problem } : problem;
  }
  return undefined;
}

/** Finds the product or component group that already has the name. People search for both by name. */
export function findNamesake(name: string, inventory: readonly InventoryProduct[], ownId?: string) {
  const wanted = toLowerText(name).trim();
  return inventory.find((other) => other.id !== ownId && toLowerText(other.name).trim() === wanted);
}

function checkNameIsFree({ form, opened, store }: Save) {
  const namesake = findNamesake(form.name, store.inventory, opened?.id);
  // Shops don't see their groups among the products.
  const shopKind = namesake && isComponentGroupItem(namesake) ? "grupo de componentes" : "producto";
  return namesake && `Ya existe un ${store.restaurantMode ? "plato, bebida o insumo" : shopKind} con este nombre`;
}

function checkComponentGroups({ form, store }: Save) {
  const isUnknown = (id: string) => !findComponentGroupById(store.inventory, id);
  const parts = store.restaurantMode ? "insumos" : "componentes";
  return (
    form.componentStockEnabled && form.componentGroupIds.some(isUnknown) && `Selecciona grupos de ${parts} válidos.`
  );
}

function checkCodesAreFree({ form, opened, store }: Save): SaveProblem | undefined {
  const codes = new Set(listAllCodes(form));
  const codeOwner = store.inventory.find(
    (other) => other.id !== opened?.id && listProductCodes(other).some((code) => codes.has(code)),
  );
  return codeOwner && { message: "Ese código ya existe. Abriendo el producto para editar.", codeOwner };
}

function checkVariantPackages({ form, store }: Save) {
  const variant = store.restaurantMode ? undefined : listVariants(form).find(lacksMeasure);
  return variant && `Completa peso y medidas propias de la variable ${variant.name}.`;
}

/**
 * Finds a variant or an add-on without a price. Those that were typed have one. Parts of an imported product may still
 * lack theirs, and would be sold for nothing. Old add-ons are fine if they have a profit instead, or only a cost.
 */
function checkPartPrices({ form, store }: Save) {
  const [variantKind, addonKind] = store.restaurantMode
    ? ["la presentación", "la adición"]
    : ["la variable", "el opcional"];
  const variant = listVariants(form).find(({ hasDifferentCost, price }) => hasDifferentCost && price === "");
  if (variant) return `Completa el precio de venta de ${variantKind} ${variant.name} o desmarca costo diferente.`;
  const addon = form.addons.find(
    ({ type, price, profit, capital }) =>
      type !== "custom" && (price ?? profit ?? (capital || undefined)) === undefined,
  );
  return addon && `Completa el precio de venta para ${addonKind} ${addon.name}.`;
}

function checkWeightPrices({ form }: Save) {
  if (!form.weightPricingEnabled) return undefined;
  const message = `Ingresa un precio de venta por ${getWeightUnit(form.weightPricingUnit).shortLabel}`;
  const product = { price: toNumber(form.price), cost: toNumber(form.cost) };
  const variants = listVariants(form);
  if (variants.length === 0) return product.price <= 0 && `${message}.`;
  const unpriced = variants.find((variant) => getVariantAmount("price", product, variant) <= 0);
  return unpriced && `${message} para ${unpriced.name}.`;
}

function checkPhotoCount({ form }: Save) {
  const excess = form.images.length - PHOTO_LIMITS.product;
  return excess > 0 && `Quita ${excess} foto(s): un producto puede tener hasta ${PHOTO_LIMITS.product}.`;
}

function checkWholesalePrice({ form, store }: Save) {
  const isNeeded =
    form.wholesaleEnabled &&
    isWholesaleEditable(store) &&
    store.wholesaleSettings.pricingMode === WHOLESALE_PRICING_MODES.PER_PRODUCT;
  return isNeeded && toNumber(form.wholesalePrice) <= 0 && "Ingresa un precio mayorista valido para este producto.";
}

/** Returns whether a parcel lacks one of its measures. It is of no use to a carrier then. */
export function lacksMeasure(item: ShippingPackage): boolean {
  const { shippingWeightKg, shippingLengthCm, shippingWidthCm, shippingHeightCm } = item;
  const measures = [shippingWeightKg, shippingLengthCm, shippingWidthCm, shippingHeightCm];
  return item.shippingPackageEnabled === true && !measures.every((measure) => Number(measure) > 0);
}

function listVariants({ variants }: ProductForm): ProductVariant[] {
  return getSelectableVariants({ variants: [...variants] });
}

type CodedItem = Parameters<typeof getProductBarcodeEntries>[0];

/** Lists all codes of the form. A barcode that is also among the codes with quantities counts as one code. */
function listAllCodes(form: ProductForm): string[] {
  return [form, ...listVariants(form)].flatMap((item: CodedItem) => {
    const entries = listActiveCodes(item);
    const barcode = toText(item.barcode).trim();
    return [entries.includes(barcode) ? "" : barcode, getProductInternalQrCode(item), ...entries].filter(Boolean);
  });
}

function listActiveCodes(item: CodedItem): string[] {
  return getProductBarcodeEntries(item).map(({ code }) => code);
}

function hasRepeated(codes: readonly string[]): boolean {
  return new Set(codes).size < codes.length;
}
