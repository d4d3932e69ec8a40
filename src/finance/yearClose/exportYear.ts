import { accountCollection, accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime, renewCloudTime } from "../../core/backend/cloudTime";
import { readPresentDoc } from "../../core/backend/cloudTransaction";
import { dropClosedOrderMoney, isInClosedBooks, wasEnteredBy } from "../../core/rules/closedBooks";
import { quorviProductName } from "../../core/rules/codes";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { UNIT_COST_DECIMALS } from "../../core/rules/money";
import { isOrderPaid } from "../../core/rules/orderState";
import { roundTo } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import { buildFinanceExportSheets } from "../exports/financeExportSheets";
import { type FinanceExportSource, loadFinanceExportSource } from "../exports/financeExportSource";
import type { FinanceSheet } from "../exports/financeWorkbook";
import { saveFinanceWorkbook } from "../exports/saveFinanceWorkbook";
import type { SheetRow } from "../exports/worksheet";
import type { FinanceShell } from "../panel/financePanel";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { addCreditAdvances } from "../records/orderAdvances";
import { buildPaymentWalletLedgers } from "../wallets/walletLedgers";
import { buildUnsettledWallets, endYear } from "./endYear";
import type { ExportedYear } from "./exportedYear";
import { buildYearCloseInventoryRows } from "./inventoryRows";

/**
 * Saves everything in the store's books as one workbook. Returns its contents, and whether it went to the device's
 * downloads.
 */
export async function exportYearCloseWorkbook({
  settings: knownSettings,
  ...shell
}: FinanceShell): Promise<{ year: ExportedYear; isNative: boolean }> {
  const storeId = knownSettings.activeStoreId;
  await renewCloudTime();
  // Taken before anything is read: what is paid meanwhile belongs to the next year.
  const exportedAt = getCloudTime();
  const isWhole = shell.actions.canReachCloud();
  const settings = isWhole ? { ...knownSettings, financesClosedAt: await readLastClosing(storeId) } : knownSettings;
  const source = dropNextYear(await loadSource({ ...shell, settings }, isWhole), exportedAt);
  const fileName = `${quorviProductName}_Cierre_${new Date().getFullYear()}.xlsx`;
  const { native } = await saveFinanceWorkbook(buildYearCloseSheets(source, settings), fileName);
  return { year: { storeId, exportedAt, isWhole, ...endYear(source, exportedAt, settings) }, isNative: native };
}

/**
 * The records come from the cloud, and so does the time of their last closing. After a restart, or on another device, the
 * page may not have heard of it yet, and would count what its opening balances already include.
 */
async function readLastClosing(storeId: string): Promise<string> {
  const store = await awaitCloudWrite(() => readPresentDoc(accountDoc("stores", storeId)));
  return toText(store.get("financesClosedAt"));
}

function loadSource({ data, settings }: FinanceShell, isWhole: boolean): Promise<FinanceExportSource> {
  const { storeSales: sales, storeOrders: orders, storeFinances: finances, activeInventory: inventory } = data;
  const readRemote = async (name: string, storeId: string) => {
    const { rows } = await readStoreCollectionBaseline({ collectionRef: accountCollection(name), storeId });
    // This function returns all records or throws.
    return { complete: true, rows };
  };
  return loadFinanceExportSource({
    storeId: settings.activeStoreId,
    current: { sales, orders, finances, inventory },
    readLocal: (storeName, id) => listCachedRecordsInTurns(storeName, id),
    readRemote: isWhole ? readRemote : undefined,
  });
}

/**
 * Others go on selling while the records are read. What arrived since stays in the books, where its orders count too.
 */
function dropNextYear(source: FinanceExportSource, exportedAt: string): FinanceExportSource {
  const isEntered = (record: FinanceSale | FinanceRecord) => wasEnteredBy(record, exportedAt);
  return {
    ...source,
    sales: source.sales.filter(isEntered),
    orders: source.orders.filter((order) => !isOrderPaid(order) || isInClosedBooks(order, exportedAt)),
    finances: source.finances.filter(isEntered),
  };
}

/** The workbook's thirteen sheets, in order. The accounts are those that the page shows. */
export function buildYearCloseSheets(
  { source, inventory, ...records }: FinanceExportSource,
  settings: FinanceShell["settings"],
): FinanceSheet[] {
  const { currencyCode, countryCode, restaurantMode, financesClosedAt } = settings;
  const orders = dropClosedOrderMoney(records.orders, financesClosedAt);
  const sales = mergeFinanceSalesAndPaidOrders(records.sales, orders);
  const finances = addCreditAdvances(records.finances, orders);
  const autoDiscount99Envios = settings.cashOnDeliveryAutoDiscount99Envios;
  const sheets = buildFinanceExportSheets(sales, {
    currencyCode,
    closedAt: financesClosedAt,
    sourceDescription: source,
    finances,
    paymentWallets: buildPaymentWalletLedgers({
      sales,
      shippingRecords: orders,
      finances,
      countryCode,
      autoDiscount99Envios,
    }),
    ...buildUnsettledWallets({ sales, orders, finances }, settings),
  });
  const workbook: FinanceSheet[] = [
    { name: "Resumen_Contable", rows: sheets.summaryData },
    { name: "Detalle_Cuentas", rows: sheets.ledgerData },
    { name: "Saldos_Financieros", rows: sheets.walletSummaryData },
    { name: "Movimientos_Saldos", rows: sheets.walletMovementsData },
    { name: "Ventas", rows: sheets.salesData },
    { name: "Domicilios_Envios", rows: sheets.shippingData },
    { name: "Valores_Terceros", rows: sheets.thirdPartyData },
    { name: "Gastos_Marketplace", rows: sheets.marketplaceExpensesData },
    {
      name: restaurantMode ? "Insumos_Existencias" : "Inventario_Actual",
      rows: buildYearCloseInventoryRows(inventory, restaurantMode),
    },
    { name: "Capital_Ganancias", rows: sheets.capitalProfitMovementsData },
    { name: "Detalle_Productos", rows: sheets.productDetailsData },
    { name: "Alcance_Reporte", rows: sheets.reportInfoData },
    { name: "Movimientos_Finanzas", rows: sheets.financeMovementsData },
  ];
  for (const { rows } of workbook) rows.forEach(roundAmounts);
  return workbook;
}

/** Of a unit's cost, which was worked out from that of a box, the product with the units is off by a millionth. */
function roundAmounts(row: SheetRow): void {
  for (const [name, value] of Object.entries(row)) {
    if (typeof value === "number") row[name] = roundTo(value, UNIT_COST_DECIMALS);
  }
}
