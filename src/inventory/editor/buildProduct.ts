import { generateShortId } from "../../core/rules/codes";
import { getProductBarcodeEntries, sanitizeInternalQrCode } from "../../core/rules/productCodes";
import { toNumber } from "../../core/rules/recordAmounts";
import { hasRichTextContent, sanitizeAllowedHtml } from "../../core/rules/richText/sanitizeRichText";
import { capitalizeWords, firstText, toText } from "../../core/rules/text";
import { getCategoryNameById } from "../../goods/model/catalogCategories";
import { normalizeMadeToOrderChecklist } from "../../goods/model/madeToOrderChecklist";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import { normalizeProductAddons } from "../../goods/model/productAddons";
import { normalizeProductCodeEntries } from "../../goods/model/productCodeEntries";
import { normalizeProductShippingPackage } from "../../goods/model/productPackage";
import { listPhotos } from "../../goods/model/productPhotos";
import type { ComponentItem, InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { computeProductStock } from "../../goods/model/productStock";
import { normalizeProductAttributes, normalizeSubcategory } from "../../goods/model/productTaxonomy";
import { normalizeProductVariants } from "../../goods/model/productVariants";
import { normalizeComponentRequirements } from "../../goods/stock/componentRecipes";
import { findComponentGroupById, getComponentItemKey, readComponentStock } from "../../goods/stock/componentStock";
import { getWeightUnit } from "../../goods/stock/productWeightPricing";
import type { ProductEditorInputs } from "./productEditor";
import { blankProductForm, listUsedGroupIds, type PackageForm, type ProductForm } from "./productForm";

/** What the store decides about its products. */
export type ProductStore = Pick<
  ProductEditorInputs,
  | "restaurantMode"
  | "madeToOrderSalesEnabled"
  | "wholesaleSalesEnabled"
  | "inventory"
  | "catalogCategories"
  | "suppliers"
>;

interface ProductBuild {
  store: ProductStore;
  /** The record that is edited. Null for a new one. */
  opened: InventoryProduct | null;
  savedAt: string;
}

/** What is typed and stored under the same name. The stock follows once all else is known. */
type StoredField = Exclude<keyof ProductForm, "stock" | "__importReceiptContext">;

/**
 * Builds the fields that the editor owns, as they are stored. Other parts of the application keep fields on the record
 * too, such as its lots, the files of its photos and whether a dish is sold out. An edit must not touch those.
 */
export function buildProductFields(typed: ProductForm, build: ProductBuild) {
  const isGroup = typed.inventoryItemType === "component_group";
  const form = isGroup ? keepGroupFields(typed) : typed;
  const { store, opened, savedAt } = build;
  const components = buildComponentLinks(form, store.inventory);
  const variants = normalizeProductVariants(form.variants, {
    opened: opened?.variants,
    componentStockEnabled: components.componentStockEnabled,
    savedAt,
  });
  const barcodes = components.componentStockEnabled
    ? []
    : normalizeProductCodeEntries(form.barcodes, opened?.barcodes, savedAt);
  const images = [...form.images];
  const fields = {
    name: capitalizeWords(form.name.trim()),
    barcode: form.barcode.trim() || (getProductBarcodeEntries(form)[0]?.code ?? ""),
    barcodes,
    internalQrEnabled: form.internalQrEnabled,
    internalQrCode: form.internalQrEnabled ? sanitizeInternalQrCode(form.internalQrCode) : "",
    price: toNumber(form.price),
    cost: toNumber(form.cost),
    weightPricingEnabled: form.weightPricingEnabled,
    weightPricingUnit: form.weightPricingEnabled ? getWeightUnit(form.weightPricingUnit).id : "",
    ...buildWholesale(form, build),
    image: images[0] ?? "",
    images,
    description: hasRichTextContent(form.description) ? sanitizeAllowedHtml(form.description) : "",
    ...buildGrouping(form, build),
    variants,
    addons: normalizeProductAddons(form.addons),
    allowMultipleAddons: form.allowMultipleAddons,
    ...buildMadeToOrder(form, build),
    ...buildPackage(form, store),
    inventoryItemType: form.inventoryItemType,
    componentGroup: isGroup,
    hiddenFromCatalog: isGroup || opened?.hiddenFromCatalog === true,
    componentItems: buildComponentItems(form.componentItems),
    ...components,
    componentRequirements: variants.length > 0 ? [] : components.componentRequirements,
  } satisfies ProductPatch & Record<StoredField, unknown>;
  const stocked = { ...fields, id: "", stock: toNumber(form.stock) };
  return { ...fields, stock: computeProductStock(stocked, opened ?? undefined) };
}

/** A group is bought and never sold. Whatever else was typed before the product became a group is dropped. */
function keepGroupFields(form: ProductForm): ProductForm {
  const { inventoryItemType, name, componentItems, primarySupplierId, supplierNameSnapshot } = form;
  return { ...blankProductForm, inventoryItemType, name, componentItems, primarySupplierId, supplierNameSnapshot };
}

export function isWholesaleEditable({ restaurantMode, wholesaleSalesEnabled }: ProductStore): boolean {
  return !restaurantMode && wholesaleSalesEnabled;
}

/**
 * Keeps the product's wholesale prices while the store sells no wholesale, so that it finds them again when it does.
 */
function buildWholesale({ inventoryItemType, ...form }: ProductForm, { store, opened }: ProductBuild) {
  if (inventoryItemType === "product" && !isWholesaleEditable(store)) {
    return { wholesaleEnabled: Boolean(opened?.wholesaleEnabled), wholesalePrice: Number(opened?.wholesalePrice) || 0 };
  }
  const { wholesaleEnabled } = form;
  return { wholesaleEnabled, wholesalePrice: wholesaleEnabled ? toNumber(form.wholesalePrice) : 0 };
}

/**
 * The name of a category that the store doesn't have: the product came with it from another store or a backup, or it was deleted
 * since. The product keeps it until somebody chooses another one.
 */
export function getForeignCategoryName(categoryId: string, opened: InventoryProduct | null): string {
  const isKept = categoryId !== "" && categoryId === toText(opened?.categoryId).trim();
  return isKept ? toText(opened?.categoryName) : "";
}

function buildGrouping(form: ProductForm, { store, opened }: ProductBuild) {
  const { catalogCategories, suppliers } = store;
  const { categoryId, primarySupplierId } = form;
  const subcategory = normalizeSubcategory(categoryId ? form.subcategoryName : "");
  const attributes = form.attributesEnabled ? normalizeProductAttributes(form.attributes) : [];
  const supplier = suppliers.find(({ id }) => id === primarySupplierId);
  return {
    categoryId,
    categoryName: getCategoryNameById(categoryId, catalogCategories) || getForeignCategoryName(categoryId, opened),
    subcategoryId: subcategory.id,
    subcategoryName: subcategory.name,
    attributesEnabled: attributes.length > 0,
    attributes,
    primarySupplierId,
    supplierIds: primarySupplierId ? [primarySupplierId] : [],
    supplierNameSnapshot: primarySupplierId && (supplier?.name || form.supplierNameSnapshot),
  };
}

/** A restaurant's kitchen makes everything to order. */
function buildMadeToOrder(form: ProductForm, { store, opened }: ProductBuild) {
  const isOffered = store.madeToOrderSalesEnabled || Boolean(opened?.madeToOrder);
  const isProduct = form.inventoryItemType === "product";
  const madeToOrder = isProduct && (store.restaurantMode || (form.madeToOrder && isOffered));
  return {
    madeToOrder,
    allowSaleWithoutStock: madeToOrder && form.allowSaleWithoutStock,
    madeToOrderChecklist: madeToOrder ? normalizeMadeToOrderChecklist(form.madeToOrderChecklist) : [],
  };
}

export function buildPackage(form: PackageForm, { restaurantMode }: Pick<ProductStore, "restaurantMode">) {
  return normalizeProductShippingPackage({
    id: "",
    name: "",
    shippingPackageEnabled: form.shippingPackageEnabled && !restaurantMode,
    shippingWeightKg: toNumber(form.shippingWeightKg),
    shippingLengthCm: toNumber(form.shippingLengthCm),
    shippingWidthCm: toNumber(form.shippingWidthCm),
    shippingHeightCm: toNumber(form.shippingHeightCm),
  });
}

const noComponentLinks = {
  componentStockEnabled: false,
  componentGroupId: "",
  componentGroupIds: [],
  componentGroupNameSnapshot: "",
  componentRequirements: [],
};

/**
 * Builds the links to the groups that a product is made from, with its own recipe. If it has variants, each of them has
 * a recipe instead.
 */
function buildComponentLinks(form: ProductForm, inventory: ProductStore["inventory"]) {
  const groupIds = listUsedGroupIds(form);
  const takesComponents = form.variants.length
    ? form.variants.some(({ componentStockEnabled }) => componentStockEnabled !== false)
    : true;
  if (!form.componentStockEnabled || !takesComponents || groupIds.length === 0) return noComponentLinks;
  const names = groupIds.map((id) => toText(findComponentGroupById(inventory, id)?.name));
  return {
    componentStockEnabled: true,
    componentGroupId: groupIds[0] ?? "",
    componentGroupIds: groupIds,
    componentGroupNameSnapshot: names.filter(Boolean).join(", "),
    componentRequirements: normalizeComponentRequirements(form.componentRequirements),
  };
}

export function buildComponentItems(items: readonly ComponentItem[]): ComponentItem[] {
  return items
    .filter(({ name }) => toText(name).trim())
    .map((item) => {
      const images = listPhotos(item).slice(0, PHOTO_LIMITS.component);
      return {
        // Recipes refer to a component by this id.
        id: firstText(getComponentItemKey(item), generateShortId()),
        name: toText(item.name).trim(),
        stock: readComponentStock(item),
        image: images[0] ?? "",
        images,
      };
    });
}
