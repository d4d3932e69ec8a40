import { settlePurchases } from "../../core/rules/availableMoney";
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { isOpenCredit } from "../../core/rules/orderState";
import { createFilter, createTally } from "../../core/runtime/followedList";
import { rememberLast } from "../../core/runtime/rememberLast";
import type { SlicedWork } from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getInventoryStockValue } from "../../goods/stock/stockLots";
import { sumPayouts } from "../drawer/payouts";
import type { FinanceSale } from "../records/financeRecord";
import { addCreditAdvances } from "../records/orderAdvances";
import { concernsCashOnDeliveryWallet, readCashOnDeliveryWallet } from "../wallets/cashOnDeliveryLedger";
import { getExternalGuidePrice } from "../wallets/envios99Charges";
import { sumOpeningBalances, sumOutdatedOpenings } from "../wallets/openingBalances";
import { readOwnDeliveryWallet } from "../wallets/ownDeliveryLedger";
import { pickPaymentWallet } from "../wallets/paymentWallets";
import { isOwnDeliveryRecord } from "../wallets/saleWallets";
import { createPaymentWalletReader } from "../wallets/walletLedgers";
import { createCountedSales } from "./countedSales";
import { countEarnings, type DayEarnings, listCountedMovements, sumAvailable, sumEarnings } from "./figures";
import type { FinanceFigures, FinanceShell } from "./financePanel";
import { getFinancePeriodRange } from "./periods";
import { getSaleFigures } from "./saleFigures";

/** The input of all figures. */
export interface FinanceRequest extends StoreRecords {
  countryCode: string;
  autoDiscount99Envios: boolean;
  closedAt: string;
}

type StoreRecords = Pick<FinanceShell["data"], "storeSales" | "storeOrders" | "storeFinances" | "activeInventory">;

interface ReadFigures extends Omit<FinanceFigures, "profitPeriod"> {
  request: FinanceRequest;
}

/**
 * Calculates all figures of a store from the same records, so that they never contradict each other. Keep the reader
 * between two visits of the page: it then only counts what has changed, while starting over takes a cheap phone
 * seconds.
 */
export function createFinanceReader() {
  const followSales = createCountedSales();
  const followEarnings = createTally({ begin: () => new Map<number, DayEarnings>(), count: countEarnings });
  const createOpenOrders = rememberLast(({ closedAt }: Pick<FinanceRequest, "closedAt">) =>
    createFilter((order: FinanceSale) => !isInClosedBooks(order, closedAt)),
  );
  const followOpenCredit = createFilter<FinanceSale>(isOpenCredit);
  const followOwedEarnings = createTally({ begin: () => new Map<number, DayEarnings>(), count: countEarnings });
  const followCashOnDelivery = createFilter<FinanceSale>(concernsCashOnDeliveryWallet);
  const followDeliveries = createFilter<FinanceSale>(isOwnDeliveryRecord);
  const followShipping = createTally({ begin: beginShipping, count: countShippingShare });
  const followExternalGuides = createTally({ begin: beginShipping, count: countExternalGuide });
  const followStock = createTally({ begin: () => ({ value: 0 }), count: countStock });
  const readPaymentWallets = createPaymentWalletReader();
  let last: ReadFigures | undefined;

  return {
    /** The last result, to be shown at once on the next visit. */
    getLast: () => last,
    *read(request: FinanceRequest): SlicedWork<ReadFigures> {
      const { storeSales, storeOrders, storeFinances, activeInventory, countryCode, autoDiscount99Envios } = request;
      const { closedAt } = request;
      const orders = yield* createOpenOrders({ closedAt })(storeOrders);
      const financeSales = yield* followSales(storeSales, orders);
      const earnings: ReadonlyMap<number, DayEarnings> = new Map(yield* followEarnings(financeSales));
      const openCredit = yield* followOpenCredit(orders);
      const owedEarnings: ReadonlyMap<number, DayEarnings> = new Map(yield* followOwedEarnings(openCredit));
      const finances = addCreditAdvances(storeFinances, openCredit);
      const financeMovements = listCountedMovements(finances, financeSales);
      const stock = yield* followStock(activeInventory);
      const collected = yield* followCashOnDelivery(orders);
      const brought = yield* followDeliveries(financeSales);
      const { amount: shippingShare } = yield* followShipping(financeSales);
      const { amount: externalGuides } = yield* followExternalGuides(orders);
      const payments = { sales: financeSales, shippingRecords: orders, finances, countryCode, autoDiscount99Envios };
      const paymentWallets = yield* readPaymentWallets(payments);
      const cashOnDeliveryWallet = yield* readCashOnDeliveryWallet({
        orders: collected,
        finances,
        autoDiscount99Envios,
      });
      const deliveryWallet = yield* readOwnDeliveryWallet({ records: brought, finances, closedAt });
      const openingBalances = sumOpeningBalances({
        paymentWallets,
        cashOnDeliveryWallet,
        deliveryWallet,
        closedAt,
      });
      const available = settlePurchases(sumAvailable(sumEarnings(earnings), financeMovements), openingBalances);
      last = {
        known: "all",
        request,
        financeSales,
        financeMovements,
        paymentWallets,
        sumPeriod: (period) => sumEarnings(earnings, getFinancePeriodRange(period)),
        sumOpenCredit: (period) => sumEarnings(owedEarnings, getFinancePeriodRange(period)),
        availableProfit: available.profit,
        availableCapital: available.capital,
        totalAvailable: available.profit + available.capital,
        inventoryCapital: stock.value,
        defaultPaymentWallet: pickDefaultWallet(paymentWallets),
        cashOnDeliveryWallet,
        deliveryWallet,
        shippingShare: shippingShare - externalGuides,
        paidForPurchases: sumPayouts(storeFinances),
        outdatedOpenings: sumOutdatedOpenings(paymentWallets, closedAt),
      };
      return last;
    },
  };
}

export type FinanceReader = ReturnType<typeof createFinanceReader>;

const beginShipping = () => ({ amount: 0 });

function countShippingShare(shipping: { amount: number }, sale: FinanceSale, sign: 1 | -1): void {
  shipping.amount += sign * getSaleFigures(sale).shipping;
}

function countExternalGuide(shipping: { amount: number }, order: FinanceSale, sign: 1 | -1): void {
  shipping.amount += sign * getExternalGuidePrice(order);
}

function countStock(stock: { value: number }, product: InventoryProduct, sign: 1 | -1): void {
  stock.value += sign * getInventoryStockValue(product);
}

function pickDefaultWallet(wallets: FinanceFigures["paymentWallets"]): FinanceFigures["defaultPaymentWallet"] {
  return pickPaymentWallet({ wallets }) ?? wallets.find(({ id }) => id === "cash") ?? wallets[0];
}
