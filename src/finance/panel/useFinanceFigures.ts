import { useMemo } from "react";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { getInventoryStockValue } from "../../inventory/stock/stockLots";
import { isWalletFinanceRecord } from "../records/financeRecord";
import { buildCashOnDeliveryWalletLedger } from "../wallets/cashOnDeliveryLedger";
import { buildOwnDeliveryWalletLedger } from "../wallets/ownDeliveryLedger";
import { pickPaymentWallet } from "../wallets/paymentWallets";
import { buildPaymentWalletLedgers } from "../wallets/walletLedgers";
import { sumAvailable } from "./figures";
import type { FinanceFigures, FinanceShell } from "./financePanel";
import type { FinancePeriod } from "./periods";

export function useFinanceFigures({ data, settings }: FinanceShell, profitPeriod: FinancePeriod): FinanceFigures {
  const { storeSales, storeOrders, storeFinances, activeInventory } = data;
  const { countryCode, cashOnDeliveryAutoDiscount99Envios: autoDiscount99Envios } = settings;
  const financeSales = useMemo(
    () => mergeFinanceSalesAndPaidOrders(storeSales, storeOrders),
    [storeSales, storeOrders],
  );
  const financeMovements = useMemo(
    () => storeFinances.filter((record) => !isWalletFinanceRecord(record)),
    [storeFinances],
  );
  const available = useMemo(() => sumAvailable(financeSales, financeMovements), [financeSales, financeMovements]);
  const inventoryCapital = useMemo(
    () => activeInventory.reduce((sum, product) => sum + getInventoryStockValue(product), 0),
    [activeInventory],
  );
  const cashOnDeliveryWallet = useMemo(
    () => buildCashOnDeliveryWalletLedger({ orders: storeOrders, finances: storeFinances, autoDiscount99Envios }),
    [storeOrders, storeFinances, autoDiscount99Envios],
  );
  const paymentWallets = useMemo(
    () =>
      buildPaymentWalletLedgers({
        sales: financeSales,
        shippingRecords: storeOrders,
        finances: storeFinances,
        countryCode,
      }),
    [financeSales, storeOrders, storeFinances, countryCode],
  );
  const deliveryWallet = useMemo(
    () => buildOwnDeliveryWalletLedger({ records: financeSales, finances: storeFinances }),
    [financeSales, storeFinances],
  );
  const findWallet = (wanted: string) => paymentWallets.find(({ id }) => id === wanted);
  return {
    ...{ financeSales, financeMovements, inventoryCapital, profitPeriod },
    availableProfit: available.profit,
    availableCapital: available.capital,
    totalAvailable: available.profit + available.capital,
    ...{ cashOnDeliveryWallet, paymentWallets, deliveryWallet },
    defaultPaymentWallet: pickPaymentWallet({ wallets: paymentWallets }) ?? findWallet("cash") ?? paymentWallets[0],
  };
}
