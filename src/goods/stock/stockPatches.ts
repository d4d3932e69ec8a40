import { parseLocaleNumber, parseNonNegative } from "../../core/rules/cloudValues";
import { getProductBarcodeEntries } from "../../core/rules/productCodes";
import { isComponentGroupItem } from "../model/itemKinds";
import type { ComponentItem, InventoryProduct, ProductVariant } from "../model/productRecord";
import { getSelectableVariants, getVariantKey } from "../model/selectableVariants";
import { getVariantAvailableStock, roundStock, sumStock } from "./availableStock";
import { getComponentItemKey, readComponentStock } from "./componentStock";
import type { StockPatch } from "./stockFields";
import { applyLotConsumption } from "./stockLotConsumption";
import { applyUnitChange, createUnitChange, type UnitChange } from "./unitChanges";

/** The changes of one record's variants or components by their keys; those of the record itself under the empty text. */
type Changes = ReadonlyMap<string, UnitChange>;

interface StockPatches {
  before: StockPatch;
  after: StockPatch;
}

/** The stock of a product or a group of components after units came in or left. */
export function moveUnits(product: InventoryProduct, changes: Changes): StockPatch {
  return (isComponentGroupItem(product) ? patchComponentGroup : patchProduct)(product, changes).after;
}

/** The stock after units without codes came in, given by the variant or component that they belong to. */
export function receiveUnits(product: InventoryProduct, units: ReadonlyMap<string, number>): StockPatch {
  return moveUnits(product, new Map([...units].map(([place, uncoded]) => [place, { ...createUnitChange(), uncoded }])));
}

export function patchProduct(product: InventoryProduct, changes: Changes): StockPatches {
  const { before, after } = patchUnits(product, changes);
  const { stockLots } = product;
  if (!stockLots?.length) return { before, after };
  const cost = parseLocaleNumber(product.cost);
  const price = parseLocaleNumber(product.price);
  return { before: { ...before, stockLots, cost, price }, after: applyLotConsumption(product, after) };
}

function patchUnits(product: InventoryProduct, changes: Changes): StockPatches {
  const stock = parseNonNegative(product.stock);
  const variants = getSelectableVariants(product);
  if (variants.length > 0) {
    const changed = variants.map((variant) => patchVariant(variant, changes.get(getVariantKey(variant))));
    return { before: { variants, stock }, after: { variants: changed, stock: sumStock(changed) } };
  }
  const codes = getProductBarcodeEntries(product);
  const after = applyUnitChange(product, changes.get("") ?? createUnitChange());
  return codes.length > 0
    ? { before: { barcodes: codes, stock }, after }
    : { before: { stock }, after: { stock: after.stock } };
}

function patchVariant(variant: ProductVariant, change: UnitChange | undefined): ProductVariant {
  if (!change) return variant;
  if (change.codes.size === 0) return { ...variant, stock: applyUnitChange(variant, change).stock };
  // Old variants have codes without the stock to match; from their first sale by code on, the codes are believed.
  return { ...variant, ...applyUnitChange(variant, change, getVariantAvailableStock(variant)) };
}

export function patchComponentGroup(group: InventoryProduct, changes: Changes): StockPatches {
  const items = group.componentItems ?? [];
  const changed = items.map((item): ComponentItem => {
    const change = changes.get(getComponentItemKey(item));
    return change ? { ...item, stock: Math.max(0, roundStock(readComponentStock(item) + change.uncoded)) } : item;
  });
  const stock = roundStock(changed.reduce((sum, item) => sum + readComponentStock(item), 0));
  return {
    before: { componentItems: items, stock: parseNonNegative(group.stock) },
    after: { componentItems: changed, stock },
  };
}
