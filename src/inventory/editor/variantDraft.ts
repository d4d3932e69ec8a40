import { getVariantInternalQrCode } from "../../core/rules/productCodes";
import { capitalizeWords } from "../../core/rules/text";
import { listShownCodeEntries } from "../../goods/model/productCodeEntries";
import { upsertRecordById } from "../../goods/model/productEditorHelpers";
import { listPhotos } from "../../goods/model/productPhotos";
import type {
  ComponentRequirement,
  InventoryProduct,
  ProductCodeEntry,
  ProductVariant,
} from "../../goods/model/productRecord";
import { DEFAULT_VARIANT_TYPE, normalizeProductVariants, readVariantType } from "../../goods/model/productVariants";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { findComponentGroupById } from "../../goods/stock/componentStock";
import { buildPackage } from "./buildProduct";
import { readPackage, writeAmount } from "./openEditor";
import { blankPackage, listUsedGroupIds, type PackageForm, type ProductForm } from "./productForm";
import { keepGroups, selectComponentGroups } from "./recipe";
import { lacksMeasure } from "./saveChecks";

/** A variant while somebody types it, in a dialog of its own. Its amounts stay as typed. */
export interface VariantDraft extends PackageForm {
  /** The key by which the product knows the variant. Empty for a new one. */
  key: string;
  /** The type of the variant, such as "Talla" or "Color". */
  type: string;
  name: string;
  stock: string;
  barcode: string;
  barcodes: readonly ProductCodeEntry[];
  internalQrEnabled: boolean;
  internalQrCode: string;
  hasDifferentCost: boolean;
  cost: string;
  price: string;
  images: readonly string[];
  componentStockEnabled: boolean;
  /**
   * The groups from which the variant is made. All variants of a product use the same ones, so applying the draft sets
   * them for the product.
   */
  componentGroupIds: readonly string[];
  componentRequirements: readonly ComponentRequirement[];
}

/** Begins a new variant. It has the type of the last one, because that is usually the same. */
export function buildVariantDraft(form: ProductForm): VariantDraft {
  const lastVariant = form.variants.at(-1);
  return {
    key: "",
    type: (lastVariant && readVariantType(lastVariant)) || DEFAULT_VARIANT_TYPE,
    name: "",
    stock: "",
    barcode: "",
    barcodes: [],
    internalQrEnabled: false,
    internalQrCode: "",
    hasDifferentCost: false,
    cost: "",
    price: "",
    images: [],
    componentStockEnabled: form.componentStockEnabled,
    componentGroupIds: listUsedGroupIds(form),
    // A product with variants has no recipe of its own. If one was typed before, the variant takes it over, so that it
    // isn't lost.
    componentRequirements: form.componentRequirements ?? [],
    ...blankPackage,
  };
}

export function openVariantDraft(form: ProductForm, variant: ProductVariant): VariantDraft {
  const internalQrCode = getVariantInternalQrCode(variant);
  return {
    ...buildVariantDraft(form),
    key: getVariantKey(variant),
    type: readVariantType(variant) || DEFAULT_VARIANT_TYPE,
    name: variant.name,
    stock: writeAmount(variant.stock),
    barcode: variant.barcode ?? "",
    barcodes: listShownCodeEntries(variant.barcodes),
    internalQrEnabled: variant.internalQrEnabled ?? internalQrCode !== "",
    internalQrCode,
    hasDifferentCost: Boolean(variant.hasDifferentCost),
    cost: writeAmount(variant.cost),
    price: writeAmount(variant.price),
    images: listPhotos(variant),
    componentStockEnabled: variant.componentStockEnabled ?? form.componentStockEnabled,
    componentRequirements: variant.componentRequirements ?? [],
    ...readPackage(variant),
  };
}

/** Finds the first problem that prevents the variant from being applied, in the order in which people are told. */
export function findVariantProblem(
  draft: VariantDraft,
  { inventory, restaurantMode }: { inventory: readonly InventoryProduct[]; restaurantMode: boolean },
): string | undefined {
  const variant = restaurantMode ? "presentación" : "variable";
  // Old records have a variant with a special name that means "no variants". A variant with this name would be taken
  // for that.
  if (getSelectableVariants({ variants: [{ name: draft.name }] }).length === 0) {
    return `Completa el nombre de la ${variant}`;
  }
  if (draft.componentStockEnabled && !draft.componentGroupIds.some((id) => findComponentGroupById(inventory, id))) {
    return `Selecciona al menos un grupo de ${restaurantMode ? "insumos" : "componentes"} para esta ${variant}.`;
  }
  if (draft.hasDifferentCost && !draft.price) {
    return restaurantMode
      ? "Completa el precio de la presentación o desmarca costo diferente."
      : "Completa el precio de venta de la variable o desmarca costo diferente.";
  }
  const isPackageIncomplete = lacksMeasure(buildPackage(draft, { restaurantMode }));
  return isPackageIncomplete ? "Completa peso, largo, ancho y alto propios de la variable." : undefined;
}

/** Returns the product's fields with the typed variant in them. */
export function applyVariantDraft(form: ProductForm, draft: VariantDraft): Partial<ProductForm> {
  const groups = draft.componentStockEnabled ? selectComponentGroups(form, draft.componentGroupIds) : undefined;
  const typed = {
    ...draft,
    id: draft.key,
    name: capitalizeWords(draft.name.trim()),
    stock: Number(draft.stock) || 0,
    cost: Number(draft.cost) || 0,
    price: Number(draft.price) || 0,
    barcodes: [...draft.barcodes],
    images: [...draft.images],
    componentRequirements: keepGroups(draft.componentRequirements, draft.componentGroupIds),
    ...buildPackage(draft, { restaurantMode: false }),
  };
  const [variant] = normalizeProductVariants([typed], {
    opened: form.variants,
    componentStockEnabled: draft.componentStockEnabled,
  });
  if (!variant) return {};
  return { ...groups, ...changeVariants(upsertRecordById(groups?.variants ?? form.variants, variant, getVariantKey)) };
}

/** A product is made of components as long as one of its variants is. */
export function changeVariants(variants: readonly ProductVariant[]) {
  return {
    variants,
    componentStockEnabled: variants.some(({ componentStockEnabled }) => componentStockEnabled === true),
  } satisfies Partial<ProductForm>;
}
