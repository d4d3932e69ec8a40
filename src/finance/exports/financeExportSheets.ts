/*
 * Hands sales, finance records and wallets to one builder per sheet and returns the rows under a
 * key for each. No amounts are calculated here; what matters is which builder gets which list,
 * since sheets that should agree have to start from the same one.
 */
import { listCountedMovements } from "../panel/figures";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { buildCapitalProfitRows } from "./sheets/capitalProfitSheet";
import { buildFinanceMovementRows } from "./sheets/financeMovementsSheet";
import { buildFinanceLedgerRows } from "./sheets/ledgerSheet";
import { buildMarketplaceRows } from "./sheets/marketplaceSheet";
import { buildProductDetailRows } from "./sheets/productDetailsSheet";
import { buildFinanceSalesSheetRow } from "./sheets/salesSheet";
import { buildScopeRows } from "./sheets/scopeSheet";
import { buildShippingRows } from "./sheets/shippingSheet";
import { buildSummaryRows } from "./sheets/summarySheet";
import { buildThirdPartyRows } from "./sheets/thirdPartySheet";
import { buildWalletMovementRows, buildWalletSummaryRows, type ExportedWallets } from "./sheets/walletSheets";

/**
 * All of it can be left out: with sales alone the books are in COP and have no finance records and
 * no wallets.
 */
interface ExportedBooks extends Partial<ExportedWallets> {
  finances?: readonly FinanceRecord[];
  currencyCode?: string;
  /** When the books were last closed. */
  closedAt?: string;
  /** Tells the reader of the workbook where its records come from. */
  sourceDescription?: string;
}

/** Builds the rows of each sheet from the sales that count in the finances and from all other movements of money. */
export function buildFinanceExportSheets(
  sales: readonly FinanceSale[],
  {
    finances = [],
    currencyCode = "COP",
    closedAt = "",
    sourceDescription = "Registros disponibles en Finanzas",
    paymentWallets = [],
    deliveryWallet,
    cashOnDeliveryWallet,
  }: ExportedBooks = {},
) {
  // Capital and profit, the summary and the ledger share this one list. The report information and
  // the sheet of finance movements take `finances` as given, so their records needn't match those
  // of the other three.
  const movements = listCountedMovements(finances, sales);
  // Grouped once so that four builders see the same accounts. Without payment wallets there is an
  // empty list, but the other two stay undefined.
  const wallets = { paymentWallets, deliveryWallet, cashOnDeliveryWallet };
  // Built ahead of the rest because it is a sheet and also an input of the summary, which thus
  // works from the very rows the reader sees.
  const capitalProfitMovementsData = buildCapitalProfitRows(movements);
  return {
    salesData: sales.map(buildFinanceSalesSheetRow),
    productDetailsData: buildProductDetailRows(sales),
    shippingData: buildShippingRows(sales),
    capitalProfitMovementsData,
    reportInfoData: buildScopeRows({ sales, finances, currencyCode, sourceDescription }),
    summaryData: buildSummaryRows({ sales, movements, movementRows: capitalProfitMovementsData, closedAt, ...wallets }),
    ledgerData: buildFinanceLedgerRows({ sales, movements, ...wallets }),
    walletSummaryData: buildWalletSummaryRows(wallets),
    walletMovementsData: buildWalletMovementRows(wallets),
    financeMovementsData: buildFinanceMovementRows(finances),
    thirdPartyData: buildThirdPartyRows(sales),
    marketplaceExpensesData: buildMarketplaceRows(sales),
  };
}
