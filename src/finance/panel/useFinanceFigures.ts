import { useMemo } from "react";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { getInventoryStockValue } from "../../inventory/stock/stockLots";
import { isWalletFinanceRecord } from "../records/financeRecord";
import { buildCashOnDeliveryWalletLedger } from "../wallets/cashOnDeliveryLedger";
import { sumAvailable } from "./figures";
import type { FinanceFigures, FinanceShell } from "./financePanel";
import type { FinancePeriod } from "./periods";

export function useFinanceFigures({ data, settings }: FinanceShell, profitPeriod: FinancePeriod): FinanceFigures {
  const { storeSales, storeOrders, storeFinances, activeInventory } = data;
  const { cashOnDeliveryAutoDiscount99Envios: autoDiscount99Envios } = settings;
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
  return {
    ...{ financeSales, financeMovements, inventoryCapital, profitPeriod },
    availableProfit: available.profit,
    availableCapital: available.capital,
    totalAvailable: available.profit + available.capital,
    cashOnDeliveryWallet: { ...cashOnDeliveryWallet, movements: [] },
    paymentWallets: [],
    defaultPaymentWallet: undefined,
    deliveryWallet: { balance: 0, credits: 0, debits: 0, movements: [] },
  };
}
