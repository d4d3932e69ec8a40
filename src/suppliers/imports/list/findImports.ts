/*
 * Filters, searches and sorts the imports for the list, and adds up the figures of those still
 * open. The two functions are independent: ImportList passes the rows of findImports to
 * sumPendingImports, which therefore sums only what the query has let through. Neither changes the
 * array it receives.
 */
import { createRecordSearch } from "../../../core/rules/recordSearch";
import { type ImportRecord, type ImportStatus, type ImportTotals, isImportOpen } from "../importRecord";
import { getChangeTime } from "../importStore";

type ImportSort = "updatedAt" | "profit" | "value" | "status";

export const importSortOptions: readonly { value: ImportSort; label: string }[] = [
  { value: "updatedAt", label: "Más recientes" },
  { value: "profit", label: "Rentabilidad" },
  { value: "value", label: "Valor total" },
  { value: "status", label: "Estado" },
];

/**
 * Each comparison puts the larger number first, except the one for the status, which goes upwards.
 */
const ORDERS: Record<ImportSort, (one: ImportRecord, other: ImportRecord) => number> = {
  updatedAt: (one, other) => getChangeTime(other) - getChangeTime(one),
  profit: (one, other) => other.totals.totalExpectedProfitCop - one.totals.totalExpectedProfitCop,
  value: (one, other) => other.totals.totalInvestmentCop - one.totals.totalInvestmentCop,
  // Compares the stored status values and not their Spanish labels: "approved" comes before
  // "draft", and "draft" before "received". Equal ones give 0.
  status: (one, other) => (one.status < other.status ? -1 : Number(one.status > other.status)),
};

/**
 * The texts of the items count as well, so an import is found by the SKU or the supplier of a
 * single product in it.
 */
const searchImports = createRecordSearch<ImportRecord>(({ name, code, status, notes, items }) => [
  [
    ...[name, code, status, notes],
    ...items.flatMap((item) => [
      ...[item.name, item.description, item.supplierName, item.factoryAddress, item.supplierSku],
    ]),
  ],
]);

export interface ImportQuery {
  search: string;
  status: ImportStatus | "all";
  sort: ImportSort;
}

export function findImports(imports: readonly ImportRecord[], { search, status, sort }: ImportQuery): ImportRecord[] {
  const isWanted = (importRecord: ImportRecord) => status === "all" || importRecord.status === status;
  // A search of nothing but spaces counts as none, and then only the status filters.
  const found = search.trim()
    ? searchImports(imports, search, Number.POSITIVE_INFINITY, isWanted)
    : imports.filter(isWanted);
  // `toSorted` returns a new array, so the store's list keeps its order. Ties stay in the order in
  // which they were found.
  return found.toSorted(ORDERS[sort]);
}

type PendingFigures = Pick<
  ImportTotals,
  "totalInvestmentCop" | "totalExpectedProfitCop" | "totalUsd" | "productsCount"
>;

/** Adds up the imports that are still on their way. */
export function sumPendingImports(imports: readonly ImportRecord[]): PendingFigures {
  const pending = imports.filter(isImportOpen);
  // Without open imports each sum is 0, because the reduction starts there.
  const sum = (field: keyof PendingFigures) => pending.reduce((total, { totals }) => total + totals[field], 0);
  return {
    totalInvestmentCop: sum("totalInvestmentCop"),
    totalExpectedProfitCop: sum("totalExpectedProfitCop"),
    totalUsd: sum("totalUsd"),
    productsCount: sum("productsCount"),
  };
}
