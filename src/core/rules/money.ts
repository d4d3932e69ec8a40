import { readStored, writeStored } from "../runtime/deviceStorage";
import { roundTo } from "./rounding";
import { asNumber, toText } from "./text";

/** Money as the store writes it. The shell keeps the active store's settings on the device, under these keys. */
export interface CurrencySettings {
  currencyCode: string;
  currencySymbol: string;
  decimalsEnabled: boolean;
  decimalPlaces: number;
  decimalSeparator: "comma" | "dot";
}

/** Another store's money, which counts in place of the device's own store's. */
let otherCurrency: CurrencySettings | undefined;

/**
 * Rules count in this money until `work` returns: a function of the cloud works for many stores. `work` mustn't wait for anything, since
 * others would count in it meanwhile.
 */
export function inCurrency<T>(
  currency: CurrencySettings | undefined,
  work: () => T extends Promise<unknown> ? never : T,
): T {
  const before = otherCurrency;
  otherCurrency = currency;
  try {
    return work();
  } finally {
    otherCurrency = before;
  }
}

/**
 * Makes the rules count in this money from here on. It serves pages that show another store than the device's own, such
 * as a catalog to its buyers, and changes in the cloud after they have opened their store.
 */
export function switchCurrency(currency: CurrencySettings | undefined): void {
  otherCurrency = currency;
}

/** Read afresh at every call, so that a change of store changes every amount drawn after it. */
export function getCurrencySettings(): CurrencySettings {
  if (otherCurrency) return otherCurrency;
  const places = Math.trunc(Number(readStored("quorvi-currency-decimal-places"))) || 0;
  return {
    currencyCode: readStored("quorvi-currency-code")?.trim().toUpperCase() || "COP",
    currencySymbol: readStored("quorvi-currency-symbol")?.trim() || "$",
    decimalsEnabled: readStored("quorvi-currency-decimals-enabled") === "1",
    decimalPlaces: Math.min(6, Math.max(0, places)),
    decimalSeparator: readStored("quorvi-currency-decimal-separator") === "dot" ? "dot" : "comma",
  };
}

export function saveCurrencySettings(settings: CurrencySettings): void {
  writeStored("quorvi-currency-code", settings.currencyCode);
  writeStored("quorvi-currency-symbol", settings.currencySymbol);
  writeStored("quorvi-currency-decimals-enabled", settings.decimalsEnabled ? "1" : "0");
  writeStored("quorvi-currency-decimal-places", String(settings.decimalPlaces));
  writeStored("quorvi-currency-decimal-separator", settings.decimalSeparator);
}

/** How many decimals an amount has: none, unless the store sells with cents. */
export function getMoneyDecimals(): number {
  // This is asked for every line of every sale, so as little as possible is read from the device's storage.
  if (!otherCurrency && readStored("quorvi-currency-decimals-enabled") !== "1") return 0;
  const { decimalsEnabled, decimalPlaces } = getCurrencySettings();
  return decimalsEnabled ? decimalPlaces : 0;
}

/** An amount that can be paid in the store's money. Halves go up. */
export function roundMoney(amount: number, decimals?: number): number {
  // Most amounts are whole, whatever the store's money is.
  if (Number.isInteger(amount)) return amount + 0;
  const places = decimals ?? getMoneyDecimals();
  // Whole amounts are rounded as they always were, so that a till without the latest version comes to the same peso.
  // Adding 0 turns -0 into 0.
  return places === 0 ? Math.round(amount) + 0 : roundTo(amount, places);
}

/**
 * Rounds to an amount that can be paid, but never down: whoever pays so much each time has paid everything with the
 * last part.
 */
export function roundMoneyUp(amount: number): number {
  const scale = 10 ** getMoneyDecimals();
  return Math.ceil(Number((amount * scale).toPrecision(12))) / scale;
}

const NO_BREAK_SPACE = "\u00a0";

/** What it takes to write an amount. Some amounts have another sign than the store's, such as the currency's code. */
interface MoneyStyle extends Omit<CurrencySettings, "currencyCode" | "currencySymbol"> {
  symbol: string;
}

function getStoreMoneyStyle(): MoneyStyle {
  const { currencySymbol: symbol, ...decimals } = getCurrencySettings();
  return { symbol, ...decimals };
}

export function formatMoney(amount: unknown, style: MoneyStyle = getStoreMoneyStyle(), mostPlaces = 0): string {
  const { symbol, decimalsEnabled, decimalPlaces, decimalSeparator } = style;
  const number = typeof amount === "number" ? amount : readPlainNumber(toText(amount).trim());
  const places = decimalsEnabled ? decimalPlaces : 0;
  const locale = decimalSeparator === "dot" ? "en-US" : "es-CO";
  const numbers = getNumberStyle(locale, places, Math.max(places, mostPlaces));
  return symbol + NO_BREAK_SPACE + numbers.format(Number.isFinite(number) ? number : 0);
}

/**
 * A price for one gram, or anything else of which many are sold at once. Where money has cents it may have more
 * decimals: "$ 0,0125".
 */
export const formatUnitPrice = (price: unknown): string =>
  formatMoney(price, undefined, getMoneyDecimals() > 0 ? UNIT_COST_DECIMALS : 0);

/** An amount in Colombian pesos, whatever money the store sells in. */
export const formatPesos = (amount: number): string => `$${NO_BREAK_SPACE}${getNumberStyle("es-CO", 0).format(amount)}`;

/** "12,35%": with two decimals at most, and a comma whatever the store's money is written with. */
export function formatPercent(percent: unknown): string {
  const number = asNumber(percent);
  return `${getNumberStyle("es-CO", 0, 2).format(Number.isFinite(number) ? number : 0)}%`;
}

/** Lists draw thousands of amounts, and making a style is a hundred times slower than using it. */
const numberStyles = new Map<string, Intl.NumberFormat>();

function getNumberStyle(locale: string, places: number, mostPlaces = places): Intl.NumberFormat {
  const key = `${locale}:${places}:${mostPlaces}`;
  const style =
    numberStyles.get(key) ??
    new Intl.NumberFormat(locale, {
      minimumFractionDigits: places,
      maximumFractionDigits: mostPlaces,
      signDisplay: "negative",
    });
  numberStyles.set(key, style);
  return style;
}

/**
 * The text that a money field shows for an amount; empty for zero. Whole amounts are grouped, and plain digits serve
 * where money has decimals.
 */
export function formatAmountInput(typed: unknown): string {
  const amount = roundMoney(Math.max(0, typeof typed === "number" ? typed : parseMoneyInput(typed)));
  if (getMoneyDecimals() > 0) return amount ? String(amount) : "";
  return amount ? getNumberStyle("es-CO", 0).format(amount) : "";
}

/**
 * Reads decimals: a single separator is always a decimal mark, so "25.000" is 25. For quantities and rates; typed prices
 * are read by `parseMoneyInput`.
 */
export function parseDecimalInput(typed: unknown): number {
  const text = toText(typed).trim();
  const digits = text.replace(/[^\d.,]/g, "");
  const separators = digits.match(/[.,]/g) ?? [];
  const isGroupedWhole = separators.length > 1 && new Set(separators).size === 1;
  const markAt = isGroupedWhole ? -1 : Math.max(digits.lastIndexOf(","), digits.lastIndexOf("."));
  const whole = (markAt < 0 ? digits : digits.slice(0, markAt)).replace(/[.,]/g, "");
  const decimals = markAt < 0 ? "" : digits.slice(markAt + 1);
  const number = Number(`${whole || "0"}.${decimals || "0"}`);
  if (!Number.isFinite(number) || !number) return 0;
  return text.startsWith("-") ? -number : number;
}

/**
 * Reads what a money field holds, and older drafts: a separator followed by one or two digits is a decimal mark, any other groups
 * thousands, so "25.000" is twenty-five thousand. Where money has decimals, its fields hold plain numbers, and "1.125" is one.
 */
export function parseMoneyInput(typed: unknown): number {
  if (getMoneyDecimals() > 0 && IS_PLAIN.test(toText(typed))) return readPlainNumber(toText(typed));
  const text = toText(typed).replace(/[^\d.,-]/g, "");
  const mark = text.lastIndexOf(",") > text.lastIndexOf(".") ? "," : ".";
  const markAt = text.lastIndexOf(mark);
  const tailLength = text.length - markAt - 1;
  const hasDecimals = markAt >= 0 && (tailLength === 1 || tailLength === 2);
  const other = mark === "," ? "." : ",";
  const plain = hasDecimals ? text.replaceAll(other, "").replace(mark, ".") : text.replace(/[.,]/g, "");
  return readPlainNumber(plain);
}

/**
 * An amount as a person or another program writes it, where money has decimals. Only the store's own mark stands before decimals:
 * where that is the comma, "1.250" is one thousand two hundred and fifty. What can't be groups of thousands has decimals: "12.50".
 */
export function parseWrittenMoney(written: unknown, decimals?: number): number {
  if (typeof written === "number" || getMoneyDecimals() === 0) return parseMoneyInput(written);
  const text = toText(written).replace(/[^\d.,-]/g, "");
  const last = text.lastIndexOf(",") > text.lastIndexOf(".") ? "," : ".";
  const isOwn = last === getDecimalMark();
  const isLoneMark = text.split(last).length === 2;
  const hasBoth = text.includes(",") && text.includes(".");
  const isGrouped = !hasBoth && !isOwn && /^-?[1-9]\d{0,2}[.,]\d{3}$/.test(text);
  const whole = isLoneMark && !isGrouped ? text.replaceAll(last === "," ? "." : ",", "") : text.replace(/[.,]/g, "");
  return roundMoney(readPlainNumber(whole.replace(",", ".")), decimals);
}

/** What a gram or a nail costs isn't paid by itself, and can have more decimals than money has. */
export const UNIT_COST_DECIMALS = 4;

/** The sign before the store's decimals. The other one groups thousands. */
export const getDecimalMark = () => (getCurrencySettings().decimalSeparator === "dot" ? "." : ",");

const IS_PLAIN = /^-?(\d+(\.\d*)?|\.\d+)$/;

/** Digits with at most one decimal point. Anything else is 0, also what JavaScript would take for a number ("1e3"). */
function readPlainNumber(text: string): number {
  const number = IS_PLAIN.test(text) ? Number(text) : 0;
  return Number.isFinite(number) ? number || 0 : 0;
}

/** How much one amount is of another, in percent. */
export function toPercent(part: number, whole: number, decimals: number): number {
  return Number(((part / whole) * 100).toFixed(decimals));
}

/** A typed amount that can be paid, never below 0. */
export function parseAmount(typed: unknown): number {
  return Math.max(0, roundMoney(typeof typed === "number" ? typed : parseMoneyInput(typed)));
}

/**
 * The amount that somebody means by what they type. Prices can have cents that no screen shows: whoever types "4.000"
 * as it is shown, for 3.999,60 or 4.000,40, means all of it.
 */
export function matchShownAmount(typed: number, due: number): number {
  return typed === Number(due.toFixed(getMoneyDecimals())) ? due : typed;
}

/** Whether no screen shows that it is owed. Older versions left such a rest where somebody had paid all that they saw. */
export const isNothingShown = (amount: number): boolean => amount < 1 && matchShownAmount(0, amount) === amount;
