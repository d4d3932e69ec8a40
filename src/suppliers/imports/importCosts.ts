/*
 * Turns the typed exchange rate and costs of an import into numbers, and answers from them what
 * the shared costs add up to and whether any were entered. The inputs may be incomplete or still
 * text, so the functions normalize them first and callers can pass a draft as it stands. Costs are
 * given either as one agency total or in detail, and the mode decides which fields count. The
 * functions return new values and leave what they are given unchanged.
 */
import { roundTo } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import { parseImportQuantity, readPesos, readQuantity } from "./importNumbers";
import {
  IMPORT_ALLOCATION_METHOD,
  type ImportAllocationMethod,
  type ImportCosts,
  type ImportExchangeRate,
  type ImportItem,
  type Typed,
} from "./importRecord";

/**
 * Computes the effective rate from the official one and the bank's surcharge. A rate that somebody typed takes
 * precedence.
 */
export function normalizeImportExchangeRate(
  given: Typed<ImportExchangeRate> & { trm?: unknown } = {},
): ImportExchangeRate {
  // `trm` is used when `officialTrm` is missing, an empty text or the number 0.
  const officialTrm = readQuantity(given.officialTrm || given.trm);
  const bankSpreadType = given.bankSpreadType === "fixed_cop" ? "fixed_cop" : "percentage";
  const bankSpreadValue = readQuantity(given.bankSpreadValue);
  // A percentage is taken of the official rate: 1.5 on 3440.75 gives 51.61125. A fixed surcharge
  // is already in pesos per dollar and is added as it is.
  const spread = bankSpreadType === "fixed_cop" ? bankSpreadValue : (bankSpreadValue / 100) * officialTrm;
  const typedRate = readQuantity(given.effectiveRate);
  // The flag alone isn't enough. Without a typed rate above 0 the override is dropped, so an
  // emptied field leads back to the computed rate and not to 0.
  const manualOverride = Boolean(given.manualOverride) && typedRate > 0;
  // Only the computed rate is rounded here: 3440.75 + 51.61125 becomes 3492.36.
  return {
    source: toText(given.source) || "trm_plus_bank_spread",
    officialTrm,
    bankSpreadType,
    bankSpreadValue,
    effectiveRate: manualOverride ? typedRate : roundTo(officialTrm + spread, 2),
    fetchedAt: toText(given.fetchedAt),
    manualOverride,
  };
}

/** Returns the rate to calculate with. Until somebody enters one, a dollar counts as one peso. */
export const getComputationRate = ({ effectiveRate }: ImportExchangeRate) => effectiveRate || 1;

/**
 * The costs that are added up in detailed mode. `satisfies` rejects a name that `ImportCosts`
 * doesn't have, but it doesn't notice a missing one: a new cost counts only once it is listed
 * here. Discounts are left out because they are subtracted, and advances don't enter the sum at
 * all.
 */
const DETAILED_COSTS = [
  "serviceCostCop",
  "internationalFreightCop",
  "importTaxesCop",
  "customsCop",
  "warehouseCop",
  "insuranceCop",
  "nationalTransportCop",
  "hiddenReserveCop",
  "internalChinaFreightCop",
  "otherCostsCop",
] as const satisfies (keyof ImportCosts)[];

/**
 * Fills in every field, so the result can be calculated with even when nothing is given. Any mode
 * other than "simple" becomes "detailed", and an unknown allocation method becomes "fob_value".
 */
export function normalizeImportCosts(given: Typed<ImportCosts> = {}): ImportCosts {
  const methods: ImportAllocationMethod[] = Object.values(IMPORT_ALLOCATION_METHOD);
  return {
    costInputMode: given.costInputMode === "simple" ? "simple" : "detailed",
    agencyTotalCostCop: readPesos(given.agencyTotalCostCop),
    serviceCostCop: readPesos(given.serviceCostCop),
    internationalFreightCop: readPesos(given.internationalFreightCop),
    importTaxesCop: readPesos(given.importTaxesCop),
    customsCop: readPesos(given.customsCop),
    warehouseCop: readPesos(given.warehouseCop),
    insuranceCop: readPesos(given.insuranceCop),
    nationalTransportCop: readPesos(given.nationalTransportCop),
    hiddenReserveCop: readPesos(given.hiddenReserveCop),
    internalChinaFreightCop: readPesos(given.internalChinaFreightCop),
    otherCostsCop: readPesos(given.otherCostsCop),
    discountsCop: readPesos(given.discountsCop),
    advancesCop: readPesos(given.advancesCop),
    allocationMethod: methods.find((method) => method === given.allocationMethod) ?? "fob_value",
  };
}

/** Returns the shared costs of the import in pesos. The result is negative when the discounts exceed the costs. */
export function computeImportGlobalCosts(given: Typed<ImportCosts> = {}): number {
  const costs = normalizeImportCosts(given);
  // In simple mode the agency's total stands alone: detailed costs and discounts that are still
  // filled in are ignored.
  if (costs.costInputMode === "simple") return costs.agencyTotalCostCop;
  // The sum starts at minus the discounts. Freight of 500000 and customs of 200000 with a discount
  // of 50000 give 650000.
  return DETAILED_COSTS.reduce((sum, field) => sum + costs[field], -costs.discountsCop);
}

/**
 * Both parts are optional and may hold typed values, so a draft fits as well as a finished
 * costing.
 */
interface GivenCosts {
  items?: readonly Typed<ImportItem>[];
  costs?: Typed<ImportCosts>;
}

/**
 * Dollars and pesos can stand side by side here, because each amount is only compared with 0 and
 * never added to another.
 */
const ITEM_COSTS = [
  "internalChinaFreightUsd",
  "internalChinaFreightCop",
  "colombiaFreightUsd",
  "productSpecificCostsCop",
] as const satisfies (keyof ImportItem)[];

/** Returns true when somebody has entered any cost of the import besides its goods. */
export function hasImportCosts({ items = [], costs: given }: GivenCosts): boolean {
  const costs = normalizeImportCosts(given);
  // Only the costs of the chosen mode count, so details left over in simple mode don't make this
  // true, and neither does a discount alone.
  const hasGlobalCosts =
    costs.costInputMode === "simple" ? costs.agencyTotalCostCop > 0 : DETAILED_COSTS.some((field) => costs[field] > 0);
  // Costs of single items count in both modes, and one above 0 is enough.
  return hasGlobalCosts || items.some((item) => ITEM_COSTS.some((field) => parseImportQuantity(item[field]) > 0));
}
