/*
 * Checks the filters, the orders and the sums of findImports and sumPendingImports on three small
 * imports. They run through normalizeImportRecord first, so the expected figures also depend on
 * how it computes totals.
 */
import { expect, test } from "vitest";
import type { ImportRecordInput } from "../normalizeImport";
import { normalizeImportRecord } from "../normalizeImport";
import { findImports, type ImportQuery, sumPendingImports } from "./findImports";

/**
 * Ten units at 1 USD and a rate of 4.000 cost 40.000 pesos. Sold at 9.000 each they bring 90.000,
 * a profit of 50.000.
 */
const sell = (salePriceCop: number, supplierSku = "") => ({
  name: "Lámpara",
  quantity: 10,
  unitPriceUsd: 1,
  salePriceCop,
  supplierSku,
});
/**
 * "new" invests 80.000 but earns 10.000: its item without a sale price adds cost to the investment
 * and no loss to the profit.
 */
const imports = [
  { id: "old", status: "draft", updatedAt: "2026-01-01T00:00:00.000Z", items: [sell(9_000)] },
  { id: "new", status: "approved", updatedAt: "2026-03-01T00:00:00.000Z", items: [sell(5_000), sell(0, "CN-88")] },
  { id: "here", status: "received", updatedAt: "2026-02-01T00:00:00.000Z", items: [sell(7_000)] },
].map((given) => normalizeImportRecord({ ...given, exchangeRate: { officialTrm: 4_000 } } as ImportRecordInput));

// The received import never counts as pending, so 120.000 is 40.000 of "old" plus 80.000 of "new".
// By value, "old" and "here" tie at 40.000 and keep the order in which they were given.
test.each<{ query: Partial<ImportQuery>; found: string; pending: [number, number, number, number] }>([
  { query: {}, found: "new here old", pending: [120_000, 60_000, 30, 3] },
  { query: { sort: "profit" }, found: "old here new", pending: [120_000, 60_000, 30, 3] },
  { query: { sort: "value" }, found: "new old here", pending: [120_000, 60_000, 30, 3] },
  { query: { sort: "status" }, found: "new old here", pending: [120_000, 60_000, 30, 3] },
  { query: { search: "cn-88" }, found: "new", pending: [80_000, 10_000, 20, 2] },
  { query: { search: "lampara", status: "draft" }, found: "old", pending: [40_000, 50_000, 10, 1] },
  { query: { status: "received" }, found: "here", pending: [0, 0, 0, 0] },
])("$query finds $found, and adds up those on their way", ({ query, found, pending }) => {
  const rows = findImports(imports, { search: "", status: "all", sort: "updatedAt", ...query });
  expect(rows.map(({ id }) => id).join(" ")).toBe(found);
  const [totalInvestmentCop, totalExpectedProfitCop, totalUsd, productsCount] = pending;
  expect(sumPendingImports(rows)).toEqual({ totalInvestmentCop, totalExpectedProfitCop, totalUsd, productsCount });
});
