import { type Fields, toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import { asArray, toText } from "../../core/rules/text";
import { numberNewEntry } from "./settingIds";

export const FISCAL_DOCUMENTS = [
  { value: "disabled", label: "Sin integración electrónica" },
  { value: "pos_electronic", label: "Documento equivalente POS electrónico" },
  { value: "electronic_invoice", label: "Factura electrónica" },
] as const;

export const TAX_TYPES = [
  { value: "none", label: "No gravado" },
  { value: "iva", label: "IVA" },
  { value: "inc", label: "INC / impoconsumo" },
] as const;

type FiscalDocument = (typeof FISCAL_DOCUMENTS)[number]["value"];
export type TaxType = (typeof TAX_TYPES)[number]["value"];

export interface RestaurantTaxCategory {
  id: string;
  label: string;
  type: TaxType;
  /** A percentage. */
  rate: number;
}

/** What a restaurant hands out for a charge, and which tip it suggests. */
export interface RestaurantFiscalSettings {
  documentMode: FiscalDocument;
  suggestedTipPercent: number;
  /** The service that issues the documents. */
  provider: string;
  /** The mode that was agreed with it. */
  operationMode: string;
  pricesIncludeTax: boolean;
  advisorValidated: boolean;
  taxCategories: RestaurantTaxCategory[];
}

export const MOST_TAX_CATEGORIES = 20;
/** The largest tip that may be suggested, as a percentage. */
export const MOST_TIP_PERCENT = 10;

const readTip = numberWithin(0, MOST_TIP_PERCENT, 0, 2);
const readRate = numberWithin(0, 100, 0, 2);

const readOption = <Value extends string>(options: readonly { value: Value }[], stored: unknown, usual: Value) =>
  options.find(({ value }) => value === stored)?.value ?? usual;

export function readFiscalSettings(stored: unknown): RestaurantFiscalSettings {
  const fiscal = toFields(stored);
  return {
    documentMode: readOption(FISCAL_DOCUMENTS, fiscal.documentMode, "disabled"),
    suggestedTipPercent: readTip(fiscal.suggestedTipPercent),
    provider: toText(fiscal.provider),
    operationMode: toText(fiscal.operationMode),
    pricesIncludeTax: fiscal.pricesIncludeTax !== false,
    advisorValidated: fiscal.advisorValidated === true,
    taxCategories: asArray(fiscal.taxCategories).slice(0, MOST_TAX_CATEGORIES).map(readTaxCategory),
  };
}

function readTaxCategory(stored: unknown): RestaurantTaxCategory {
  const { id, label, type, rate } = toFields(stored);
  return { id: toText(id), label: toText(label), type: readOption(TAX_TYPES, type, "none"), rate: readRate(rate) };
}

/** Whether the provider has all that it needs to issue a document. */
export const isFiscalReady = (fiscal: RestaurantFiscalSettings): boolean =>
  fiscal.advisorValidated &&
  fiscal.provider.trim() !== "" &&
  fiscal.operationMode.trim() !== "" &&
  fiscal.taxCategories.length > 0;

/** Adds a category with a number that no other one has. */
export function addTaxCategory(categories: readonly RestaurantTaxCategory[]): RestaurantTaxCategory[] {
  const { id, number } = numberNewEntry(categories, "tax", categories.length + 1);
  return [...categories, { id, label: `Categoría fiscal ${number}`, type: "none", rate: 0 }];
}

/** When somebody last said that an adviser looked at it; empty once that is taken back. */
export const validateFiscal = (advisorValidated: boolean, now: string): Fields => ({
  advisorValidated,
  advisorValidatedAt: advisorValidated ? now : "",
});
