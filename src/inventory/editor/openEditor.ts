import { parseLocaleNumber } from "../../core/rules/cloudValues";
import { getProductInternalQrCode } from "../../core/rules/productCodes";
import { firstText, toText } from "../../core/rules/text";
import { resolveProductCategoryId } from "../../goods/model/catalogCategories";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import { normalizeMadeToOrderChecklist } from "../../goods/model/madeToOrderChecklist";
import { listShownCodeEntries } from "../../goods/model/productCodeEntries";
import { listPhotos } from "../../goods/model/productPhotos";
import type { InventoryProduct, ProductAddon, ProductVariant, ShippingPackage } from "../../goods/model/productRecord";
import {
  normalizeProductAttributes,
  normalizeSubcategory,
  readSubcategoryName,
} from "../../goods/model/productTaxonomy";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import { getVariantAmount, readOwnAmount } from "../../goods/model/variantAmount";
import { relinkProductComponentGroups } from "../../goods/stock/componentGroupLinks";
import { collectComponentGroupIds, normalizeComponentRequirements } from "../../goods/stock/componentRecipes";
import { readComponentStock } from "../../goods/stock/componentStock";
import { getWeightUnit } from "../../goods/stock/productWeightPricing";
import { applyStockLotPricing } from "../../goods/stock/stockLotPricing";
import type { ProductStore } from "./buildProduct";
import type { PackageForm, ProductForm } from "./productForm";

/**
 * Builds the form of a stored product. It has the cost and price for which the product sells now, and no hidden codes.
 */
export function buildProductForm(
  stored: InventoryProduct,
  { inventory, catalogCategories }: Pick<ProductStore, "inventory" | "catalogCategories">,
): ProductForm {
  const { product } = relinkProductComponentGroups(applyStockLotPricing(stored), inventory);
  return {
    inventoryItemType: isComponentGroupItem(product) ? "component_group" : "product",
    name: toText(product.name),
    images: listPhotos(product),
    description: toText(product.description),
    ...readGrouping(product, catalogCategories),
    ...readCodes(product),
    ...readAmounts(product),
    ...readMadeToOrder(product),
    ...readComponents(product),
    addons: (product.addons ?? []).map(readAddon),
    allowMultipleAddons: Boolean(product.allowMultipleAddons),
  };
}

function readGrouping(product: InventoryProduct, catalogCategories: unknown) {
  const attributes = normalizeProductAttributes(product.attributes ?? []);
  return {
    categoryId: findCategory(product, catalogCategories) || toText(product.categoryId).trim(),
    subcategoryName: normalizeSubcategory(readSubcategoryName(product)).name,
    attributesEnabled: product.attributesEnabled ?? attributes.length > 0,
    attributes,
    primarySupplierId: firstText(product.primarySupplierId, product.supplierIds?.[0]),
    supplierNameSnapshot: toText(product.supplierNameSnapshot),
  };
}

/**
 * Finds a category by its name for old records, which have nothing else, and for products of another store, where it has another
 * id. An empty name means that the product was taken out of its category.
 */
function findCategory(product: InventoryProduct, catalogCategories: unknown): string {
  return product.categoryName === "" ? "" : resolveProductCategoryId(product, catalogCategories);
}

function readCodes(product: InventoryProduct) {
  const internalQrCode = getProductInternalQrCode(product);
  return {
    barcode: toText(product.barcode),
    barcodes: listShownCodeEntries(product.barcodes),
    // Old records have a code but don't say that it is in use.
    internalQrEnabled: product.internalQrEnabled ?? internalQrCode !== "",
    internalQrCode,
  };
}

function readAmounts(product: InventoryProduct) {
  return {
    cost: writeAmount(product.cost),
    price: writeAmount(product.price),
    stock: writeAmount(product.stock),
    weightPricingEnabled: product.weightPricingEnabled === true,
    weightPricingUnit: getWeightUnit(product.weightPricingUnit).id,
    wholesaleEnabled: Boolean(product.wholesaleEnabled),
    // In older records, 0 means that there is no price. An empty field is easier to fill.
    wholesalePrice: writeAmount(product.wholesalePrice || ""),
    ...readPackage(product),
  };
}

export function readPackage(item: ShippingPackage): PackageForm {
  return {
    shippingPackageEnabled: Boolean(item.shippingPackageEnabled),
    shippingWeightKg: writeAmount(item.shippingWeightKg || ""),
    shippingLengthCm: writeAmount(item.shippingLengthCm || ""),
    shippingWidthCm: writeAmount(item.shippingWidthCm || ""),
    shippingHeightCm: writeAmount(item.shippingHeightCm || ""),
  };
}

/** Converts a stored amount into the text of a field. Old records hold some amounts as texts. */
export function writeAmount(amount: unknown): string {
  return toText(amount).trim() && String(parseLocaleNumber(amount));
}

function readMadeToOrder({ madeToOrder, allowSaleWithoutStock, madeToOrderChecklist }: InventoryProduct) {
  return {
    madeToOrder: Boolean(madeToOrder),
    // Products that aren't made to order are stored with false, which nobody chose. Once they are made to order, they
    // may be sold without stock.
    allowSaleWithoutStock: !madeToOrder || allowSaleWithoutStock !== false,
    madeToOrderChecklist: normalizeMadeToOrderChecklist(madeToOrderChecklist),
  };
}

function readComponents(product: InventoryProduct) {
  const componentGroupIds = isComponentGroupItem(product) ? [] : collectComponentGroupIds(product, {});
  const componentStockEnabled = Boolean(product.componentStockEnabled) && componentGroupIds.length > 0;
  const componentRequirements = normalizeComponentRequirements(product.componentRequirements);
  return {
    componentGroupIds,
    componentStockEnabled,
    componentRequirements,
    componentItems: (product.componentItems ?? []).map((item) => ({ ...item, stock: readComponentStock(item) })),
    variants: getSelectableVariants(product).map((variant) => ({
      ...variant,
      ...readOwnPrice(variant, product),
      componentStockEnabled: variant.componentStockEnabled ?? componentStockEnabled,
      // An old variant takes the same components as its product. If it were saved with an empty recipe, it would take
      // none.
      componentRequirements: variant.componentRequirements ?? componentRequirements,
    })),
  };
}

/** Reads a variant's own cost and price. Some old variants have them without saying so, or only one of the two. */
function readOwnPrice(variant: ProductVariant, product: InventoryProduct) {
  const hasOwnAmount = (["cost", "price"] as const).some((name) => readOwnAmount(name, variant) !== undefined);
  return (variant.hasDifferentCost ?? hasOwnAmount)
    ? {
        hasDifferentCost: true,
        cost: getVariantAmount("cost", product, variant),
        price: getVariantAmount("price", product, variant),
      }
    : { hasDifferentCost: false };
}

function readAddon(addon: ProductAddon): ProductAddon {
  const capital = addon.capital ?? addon.cost ?? 0;
  return { ...addon, capital, profit: addon.profit ?? Math.max(0, (Number(addon.price) || 0) - capital) };
}
