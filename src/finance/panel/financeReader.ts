import { rememberLast } from "../../core/runtime/rememberLast";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import { createTally } from "../../core/runtime/tally";
import { getInventoryStockValue } from "../../inventory/stock/stockLots";
import type { FinanceSale } from "../records/financeRecord";
import { readCashOnDeliveryWallet } from "../wallets/cashOnDeliveryLedger";
import { readOwnDeliveryWallet } from "../wallets/ownDeliveryLedger";
import { pickPaymentWallet } from "../wallets/paymentWallets";
import { createPaymentWalletReader } from "../wallets/walletLedgers";
import { dropClosedOrderMoney } from "../yearClose/closedBooks";
import { createCountedSales } from "./countedSales";
import { countEarnings, type DayEarnings, listCountedMovements, sumAvailable } from "./figures";
import type { FinanceFigures, FinanceShell } from "./financePanel";

/** What the figures follow from. */
export interface FinanceRequest extends StoreRecords {
  countryCode: string;
  autoDiscount99Envios: boolean;
  closedAt: string;
}

type StoreRecords = Pick<FinanceShell["data"], "storeSales" | "storeOrders" | "storeFinances" | "activeInventory">;

export interface ReadFigures extends Omit<FinanceFigures, "profitPeriod"> {
  request: FinanceRequest;
}

/**
 * All figures of a store from the same records, so that none contradicts another. Whoever keeps the reader between two
 * visits of the page has only what changed meanwhile to count: of years of sales all takes a cheap phone seconds.
 */
export function createFinanceReader() {
  const followSales = createCountedSales();
  const followEarnings = createTally({ begin: () => new Map<number, DayEarnings>(), count: countEarnings });
  const listOpenOrders = rememberLast(({ orders, closedAt }: { orders: readonly FinanceSale[]; closedAt: string }) =>
    dropClosedOrderMoney(orders, closedAt),
  );
  const readPaymentWallets = createPaymentWalletReader();
  let last: ReadFigures | undefined;

  return {
    /** What was read last, for the first moment of the next visit. */
    getLast: () => last,
    *read(request: FinanceRequest): SlicedWork<ReadFigures> {
      const { storeSales, storeOrders, storeFinances, activeInventory, countryCode, autoDiscount99Envios } = request;
      const orders = listOpenOrders({ orders: storeOrders, closedAt: request.closedAt });
      const financeSales = yield* followSales(storeSales, orders);
      const earnings: ReadonlyMap<number, DayEarnings> = new Map(yield* followEarnings(financeSales));
      const financeMovements = listCountedMovements(storeFinances, financeSales);
      const available = sumAvailable(earnings, financeMovements);
      const stockValues = yield* mapInSlices(activeInventory, readStockValue);
      const finances = storeFinances;
      const payments = { sales: financeSales, shippingRecords: orders, finances, countryCode };
      const paymentWallets = yield* readPaymentWallets(payments);
      last = {
        ...{ known: "all", request, financeSales, earnings, financeMovements, paymentWallets },
        availableProfit: available.profit,
        availableCapital: available.capital,
        totalAvailable: available.profit + available.capital,
        inventoryCapital: stockValues.reduce((sum, value) => sum + value, 0),
        defaultPaymentWallet: pickDefaultWallet(paymentWallets),
        cashOnDeliveryWallet: yield* readCashOnDeliveryWallet({ orders, finances, autoDiscount99Envios }),
        deliveryWallet: yield* readOwnDeliveryWallet({ records: financeSales, finances }),
      };
      return last;
    },
  };
}

export type FinanceReader = ReturnType<typeof createFinanceReader>;

const readStockValue = rememberPerRecord(getInventoryStockValue);

function pickDefaultWallet(wallets: FinanceFigures["paymentWallets"]): FinanceFigures["defaultPaymentWallet"] {
  return pickPaymentWallet({ wallets }) ?? wallets.find(({ id }) => id === "cash") ?? wallets[0];
}
