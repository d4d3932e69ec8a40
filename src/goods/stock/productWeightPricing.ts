import { formatMoney, formatUnitPrice, getMoneyDecimals, roundMoney, UNIT_COST_DECIMALS } from "../../core/rules/money";
import { roundTo } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";

/** What goods can be weighed in. The pound of Colombian markets is half a kilogram. */
export const weightPricingUnits = [
  { id: "kg", label: "Kilogramo (kg)", shortLabel: "kg", kilograms: 1 },
  { id: "g", label: "Gramo (g)", shortLabel: "g", kilograms: 0.001 },
  { id: "lb500", label: "Libra comercial (500 g)", shortLabel: "lb", kilograms: 0.5 },
  { id: "oz", label: "Onza (oz)", shortLabel: "oz", kilograms: 0.0283495 },
] as const;

type WeightUnit = (typeof weightPricingUnits)[number];

export function getWeightUnit(id: unknown): WeightUnit {
  const wanted = toText(id).trim();
  return weightPricingUnits.find((unit) => unit.id === wanted) ?? weightPricingUnits[0];
}

export function isWeightPricedProduct(product: { weightPricingEnabled?: unknown }): boolean {
  return product.weightPricingEnabled === true;
}

/** "Cantidad (lb)" for what is weighed: whoever counts it in kilograms would enter half of it. */
export const labelWithUnit = (label: string, product: WeighedGoods): string =>
  isWeightPricedProduct(product) ? `${label} (${getWeightUnit(product.weightPricingUnit).shortLabel})` : label;

/**
 * Whether "1.000" of it are rather a thousand than one: of pieces and grams they are. Supplies that lie there in parts of a unit are
 * weighed, whatever their record says.
 */
export const isKeptInWholeUnits = (product: WeighedGoods, stock = 0): boolean =>
  (!isWeightPricedProduct(product) || product.weightPricingUnit === "g") && Number.isInteger(stock);

/** Reads a typed weight or price: a comma is always a decimal mark. */
function parseWeightNumber(value: unknown, fallback: number): number {
  if (typeof value === "number") return Number.isFinite(value) ? value : fallback;
  const text = toText(value).trim().replace(",", ".");
  const number = text ? Number(text) : Number.NaN;
  return Number.isFinite(number) ? number : fallback;
}

/** To the gram, where kilograms are weighed. */
export function normalizeWeightQuantity(value: unknown): number {
  return roundTo(Math.max(0, parseWeightNumber(value, 0)), 3);
}

const weightStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 3 });

export function formatWeightQuantity(value: unknown, unitId: unknown = "kg"): string {
  return `${weightStyle.format(normalizeWeightQuantity(value))} ${getWeightUnit(unitId).shortLabel}`;
}

/** What a price is for: " / kg". Empty for what is sold by the piece, which has no unit. */
export const describePriceUnit = (unitId = "") => unitId && ` / ${getWeightUnit(unitId).shortLabel}`;

/** "$ 26.000 / kg", and the amount alone of what is sold by the piece. */
export const describePrice = (price: number, unitId = ""): string =>
  unitId ? formatUnitPrice(price) + describePriceUnit(unitId) : formatMoney(price);

/** An amount for one unit of a product: a gram's has parts of a cent. */
export const formatUnitAmount = (product: { weightPricingEnabled?: unknown }, amount: unknown): string =>
  isWeightPricedProduct(product) ? formatUnitPrice(amount) : formatMoney(amount);

/** "250 g", and the number alone of what is sold by the piece. */
export const describeUnits = (quantity: number, unitId = "") =>
  unitId ? formatWeightQuantity(quantity, unitId) : String(quantity);

/** "250 g", "1 unidad" or "3 unidades". */
export const describeAmount = (quantity: number, unitId = "") =>
  unitId ? describeUnits(quantity, unitId) : `${quantity} ${quantity === 1 ? "unidad" : "unidades"}`;

const shareStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 3, useGrouping: false });

interface SoldItem {
  quantity?: unknown;
  weightPricingEnabled?: unknown;
  weightQuantity?: unknown;
  weightPricingUnit?: unknown;
  orderedUnit?: unknown;
}

/**
 * What stands before a product's name: "2x", or "0,5 kg de". What is weighed counts once, whatever it weighs.
 */
function describeSoldQuantity(item: SoldItem): string {
  if (isWeightPricedProduct(item)) return `${formatWeightQuantity(item.weightQuantity, item.weightPricingUnit)} de`;
  if (item.orderedUnit) return `${formatWeightQuantity(item.quantity, item.orderedUnit)} de`;
  return `${typeof item.quantity === "number" ? shareStyle.format(item.quantity) : toText(item.quantity)}x`;
}

interface NamedSale extends SoldItem {
  name?: unknown;
  variantName?: unknown;
}

/** "2x Esfero - Azul" */
export function describeSoldItem(item: NamedSale): string {
  return [`${describeSoldQuantity(item)} ${toText(item.name)}`, toText(item.variantName)].filter(Boolean).join(" - ");
}

export function weightToKilograms(value: unknown, unitId: unknown = "kg"): number {
  return normalizeWeightQuantity(normalizeWeightQuantity(value) * getWeightUnit(unitId).kilograms);
}

/** What one of them costs. A gram isn't paid by itself: where money has cents, it has more decimals. */
export const roundUnitPrice = (price: number, weightUnit: unknown): number =>
  roundMoney(price, weightUnit === "g" && getMoneyDecimals() > 0 ? UNIT_COST_DECIMALS : undefined);

interface WeighedSale {
  weightQuantity?: unknown;
  /** The price of one unit of weight, like the cost. */
  unitPrice?: unknown;
  unitCost?: unknown;
  /** Extras are charged once for each weighing. */
  addonPrice?: unknown;
  addonCost?: unknown;
}

export function computeWeightPricing({ weightQuantity, unitPrice, unitCost, addonPrice, addonCost }: WeighedSale) {
  const weight = normalizeWeightQuantity(weightQuantity);
  const decimals = getMoneyDecimals();
  // A product of decimals ends a hair below the half that it is: 1.005 × 100 is 100.49999999999999.
  const computeAmount = (perUnit: unknown, addons: unknown) =>
    Math.max(0, roundTo(parseWeightNumber(perUnit, 0) * weight + parseWeightNumber(addons, 0), decimals));
  return {
    weightQuantity: weight,
    price: computeAmount(unitPrice, addonPrice),
    cost: computeAmount(unitCost, addonCost),
  };
}

interface WeighedGoods {
  weightPricingEnabled?: unknown;
  weightPricingUnit?: unknown;
}

/** What was sold by the kilogram is returned in grams, once its product is weighed in those. */
export function convertToStockUnit(quantity: number, line: WeighedGoods, product: WeighedGoods): number {
  if (!isWeightPricedProduct(line) || !isWeightPricedProduct(product)) return quantity;
  const [from, to] = [getWeightUnit(line.weightPricingUnit), getWeightUnit(product.weightPricingUnit)];
  return from === to ? quantity : roundTo((quantity * from.kilograms) / to.kilograms, 3);
}

interface StockedLine {
  weightPricingEnabled?: unknown;
  weightQuantity?: unknown;
  stockQuantity?: unknown;
  quantity?: unknown;
}

/** How much stock a line takes: its weight, or its units. */
export function getLineStockQuantity(line: StockedLine): number {
  return isWeightPricedProduct(line)
    ? normalizeWeightQuantity(line.stockQuantity ?? line.weightQuantity)
    : Math.max(0, parseWeightNumber(line.quantity, 0));
}
