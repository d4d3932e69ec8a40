import { getProductBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import { firstText, nameOrDefault, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { type DishNotes, readByMenu } from "../../goods/menu/dishRecipe";
import { filterComponentGroups, isComponentGroupItem, isRegularProductItem } from "../../goods/model/itemKinds";
import type { ComponentItem, InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { getProductTotalStock, roundStock } from "../../goods/stock/availableStock";
import { getEffectiveProductStock, readComponentStock } from "../../goods/stock/componentStock";

const INVENTORY_VERIFICATION_ITEM_TYPES = Object.freeze({
  PRODUCT: "product",
  COMPONENT: "component",
  DERIVED_PRODUCT: "derived_product",
} as const);

export type VerificationItemType =
  (typeof INVENTORY_VERIFICATION_ITEM_TYPES)[keyof typeof INVENTORY_VERIFICATION_ITEM_TYPES];
export type VerificationProductKind = "component" | "component_group" | "derived_product" | "normal_product";

/** The component that was counted, and the group that it belongs to. All fields are empty for a product. */
export interface ComponentSource {
  sourceGroupId: string;
  sourceGroupName: string;
  sourceComponentId: string;
  sourceComponentName: string;
}

/** A product, or a component in the form of a product. */
export interface CountedRecord extends InventoryProduct, Partial<ComponentSource> {
  inventoryVerificationItemType?: "component";
}

/** An item on the shelf that can be counted, as the inventory has it now. */
export interface CountedItem extends ComponentSource {
  product: CountedRecord;
  productId: string;
  productName: string;
  categoryName: string;
  codes: string[];
  /** The stock that the inventory expects. */
  virtualStock: number;
  itemType: VerificationItemType;
  productKind: VerificationProductKind;
  directAdjustmentAllowed: boolean;
  sortTime: number;
}

function getVerificationProductKind(record: CountedRecord): VerificationProductKind {
  if (record.inventoryVerificationItemType === "component") return "component";
  if (isComponentGroupItem(record)) return "component_group";
  return record.componentStockEnabled === true ? "derived_product" : "normal_product";
}

export function getVerificationItemType(record: CountedRecord): VerificationItemType {
  const kind = getVerificationProductKind(record);
  return kind === "component" || kind === "derived_product" ? kind : "product";
}

function getVerificationVirtualStock(record: CountedRecord, inventoryItems: readonly InventoryProduct[]): number {
  const kind = getVerificationProductKind(record);
  if (kind === "component") return readComponentStock(record);
  return kind === "derived_product" ? getEffectiveProductStock(record, inventoryItems) : getProductTotalStock(record);
}

export const getStockCountKey = (componentId = "") => componentId || "stock";

/**
 * Returns the stock that the record would have if no count had ever corrected it. It reads the record itself, because
 * the displayed stock of a dish that is sold out for today is 0, though its stock is still there.
 */
export function getUncorrectedStock(record: CountedRecord): number {
  const mark = record.stockCounts?.[getStockCountKey(record.sourceComponentId)];
  return roundStock(readComponentStock(record) - (mark?.correction ?? 0));
}

/**
 * Returns whether a count may correct the stock. A single number doesn't say which variant, code or component is
 * missing. Codes under which no units are counted leave no such question.
 */
export function isDirectAdjustmentAllowed(record: CountedRecord): boolean {
  const kind = getVerificationProductKind(record);
  const isPlain = !record.variants?.length && sumQuantities(getProductBarcodeEntries(record)) === 0;
  return kind === "component" || (kind === "normal_product" && isPlain);
}

/** Lists the item's codes. The first one identifies it in a closed count. */
export function listItemCodes(record: CountedRecord): string[] {
  const listOwn = ({ sku, code, barcode }: CountedRecord | ProductVariant) => [sku, code, barcode];
  const listCoded = (item: CountedRecord | ProductVariant) => [
    ...listOwn(item),
    ...getProductBarcodeEntries(item).map(({ code }) => code),
  ];
  const isComponent = getVerificationProductKind(record) === "component";
  const codes = isComponent ? listOwn(record) : [record, ...(record.variants ?? [])].flatMap(listCoded);
  return codes.map((code) => toText(code).trim()).filter(Boolean);
}

/** Components from before they had ids are identified by their name, or else by their position. */
export function getCountedComponentId({ id, name }: ComponentItem, position: number): string {
  return firstText(id, name) || `component-${position}`;
}

function listComponentRecords(group: InventoryProduct): CountedRecord[] {
  const sourceGroupName = firstText(group.name);
  return (group.componentItems ?? []).map((item, position) => {
    const componentId = getCountedComponentId(item, position);
    const name = nameOrDefault(item.name, "Componente");
    return {
      ...item,
      id: `component:${group.id}:${componentId}`,
      name,
      categoryName: sourceGroupName || "Grupo de componentes",
      stock: readComponentStock(item),
      images: item.images ?? (item.image ? [item.image] : []),
      stockCounts: group.stockCounts,
      stockChanges: group.stockChanges,
      inventoryVerificationItemType: "component",
      sourceGroupId: group.id,
      sourceGroupName,
      sourceComponentId: componentId,
      sourceComponentName: name,
      updatedAt: group.updatedAt,
      createdAt: group.createdAt,
    };
  });
}

export function describeItem(product: CountedRecord, inventoryItems: readonly InventoryProduct[]): CountedItem {
  const { sourceGroupId = "", sourceGroupName = "", sourceComponentId = "", sourceComponentName = "" } = product;
  return {
    product,
    productId: product.id,
    productName: nameOrDefault(product.name, "Producto"),
    categoryName: firstText(product.categoryName, product.category),
    codes: listItemCodes(product),
    virtualStock: getVerificationVirtualStock(product, inventoryItems),
    itemType: getVerificationItemType(product),
    productKind: getVerificationProductKind(product),
    directAdjustmentAllowed: isDirectAdjustmentAllowed(product),
    sortTime: toTimestampMs(product.updatedAt || product.createdAt) ?? 0,
    sourceGroupId,
    sourceGroupName,
    sourceComponentId,
    sourceComponentName,
  };
}

interface StoreInventory extends DishNotes {
  /** All products except component groups. */
  products: readonly InventoryProduct[];
  /** All products including component groups. */
  inventoryItems: readonly InventoryProduct[];
}

/** Lists everything that a store can count. What changed last comes first. */
export function listCountedItems({ products, inventoryItems, restaurant }: StoreInventory): CountedItem[] {
  const kitchen = { restaurant, inventory: inventoryItems };
  const dishes = products.filter(isRegularProductItem).map((product) => readByMenu(product, kitchen));
  const components = filterComponentGroups(inventoryItems).flatMap(listComponentRecords);
  return [...dishes, ...components]
    .map((product) => describeItem(product, inventoryItems))
    .sort(
      (a, b) =>
        b.sortTime - a.sortTime || a.itemType.localeCompare(b.itemType) || a.productName.localeCompare(b.productName),
    );
}
