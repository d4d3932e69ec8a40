/*
 * Assembles a finance panel for tests out of fixed settings, figures and wallets, over which a
 * test lays its own changes. The panel and the returned `actions` share the same spies, so a test
 * can hand the panel to a component and then check what was called. `readSaved` looks at the
 * latest save, and therefore belongs after the step that triggers it.
 */
import { type Mock, vi } from "vitest";
import type { FinanceRecord } from "../../records/financeRecord";
import { cashWallet, transferWallet } from "../../wallets/paymentWallets";
import type { PaymentWalletLedger } from "../../wallets/walletLedgers";
import { createWalletLedger, type WalletChange } from "../../wallets/walletMovements";
import { type FinanceFigures, type FinancePanel, type FinanceShell, NO_FINANCE_WINDOWS } from "../financePanel";
import { createSalesHistoryView } from "../salesHistory/salesHistoryView";

/**
 * Changes are merged one level deep: a given wallet or period replaces the default one whole. The
 * records in `shell.data` can't be changed here.
 */
interface PanelChanges {
  settings?: Partial<FinanceShell["settings"]>;
  figures?: Partial<FinanceFigures>;
  windows?: Partial<FinancePanel["windows"]>;
}

/** The finances of a shop with a profit of 80,000 on goods that cost 120,000. Its actions are spies. */
export function createTestPanel({ settings, figures, windows }: PanelChanges = {}) {
  // A save resolves to the record with the id "saved", unless the record brings its own id, which
  // is spread later and wins.
  const actions = {
    showNotification: vi.fn<FinanceShell["actions"]["showNotification"]>(),
    setConfirmDialog: vi.fn<FinanceShell["actions"]["setConfirmDialog"]>(),
    onPersistFinance: vi.fn(async (record: Partial<FinanceRecord>) => ({ id: "saved", ...record })),
    onLocalFinanceCreated: vi.fn(),
    onKeepDebtMoney: vi.fn(async () => {}),
    onDeleteFinanceWithdrawal: vi.fn(async () => true),
    onCashOnDeliveryAutoDiscountChange: vi.fn(async (isEnabled: boolean) => isEnabled),
    onRefreshFinances: vi.fn(),
    // A plain function, unlike its neighbours, so its calls are not recorded.
    canReachCloud: () => true,
    onResetYear: vi.fn(),
    onOpenCustomer: vi.fn(),
  };
  // Both wallets together hold 150,000 + 50,000 = 200,000, which equals the available 80,000 +
  // 120,000. Nothing is recalculated, so a test that overrides one of these figures has to adjust
  // the others itself.
  const cash = addLedger(cashWallet, [{ direction: "credit", amount: 150_000 }]);
  const transfers = addLedger(transferWallet, [{ direction: "credit", amount: 50_000 }]);
  // `show` is typed as a mock here, since the panel's own type would hide its recorded calls from
  // tests.
  const panel: Omit<FinancePanel, "show"> & { show: Mock<FinancePanel["show"]> } = {
    shell: {
      data: {
        storeSales: [],
        storeOrders: [],
        storeFinances: [],
        activeInventory: [],
        drawers: [],
        areRecordsReady: true,
        lacksRecords: false,
        isAddingUp: false,
        summaries: { financeYear: null, salesMonth: null, ordersMonth: null },
      },
      settings: {
        activeStoreId: "store",
        countryCode: "CO",
        currencyCode: "COP",
        selectedProfile: null,
        canRegisterWalletIncome: true,
        restaurantMode: false,
        cashOnDeliveryAutoDiscount99Envios: true,
        financesClosedAt: "",
        ...settings,
      },
      actions,
    },
    figures: {
      known: "all",
      financeSales: [],
      // Stays undefined although `known` is "all", so a test about period totals has to pass its
      // own function.
      sumPeriod: () => undefined,
      sumOpenCredit: () => undefined,
      financeMovements: [],
      inventoryCapital: 0,
      availableProfit: 80_000,
      availableCapital: 120_000,
      totalAvailable: 200_000,
      paymentWallets: [cash, transfers],
      defaultPaymentWallet: transfers,
      cashOnDeliveryWallet: createWalletLedger([{ direction: "credit", amount: 30_000 }], () => []),
      deliveryWallet: createWalletLedger([{ direction: "credit", amount: 8_000 }], () => []),
      shippingShare: 0,
      paidForPurchases: 0,
      outdatedOpenings: 0,
      profitPeriod: { kind: "month", offset: 0 },
      ...figures,
    },
    cashOnDeliveryPeriod: { kind: "month", offset: 0, choose: vi.fn(), shift: vi.fn() },
    salesHistoryView: createSalesHistoryView(),
    windows: { ...NO_FINANCE_WINDOWS, ...windows },
    show: vi.fn<FinancePanel["show"]>(),
  };
  // Gives the record as it was passed in, without the id that saving adds, and undefined before
  // the first save.
  return { panel, actions, readSaved: () => actions.onPersistFinance.mock.lastCall?.[0] };
}

/**
 * The ledger is spread last, so its fields win over any of the same name in the wallet.
 */
function addLedger(wallet: typeof cashWallet, changes: WalletChange[]): PaymentWalletLedger {
  return { ...wallet, ...createWalletLedger(changes, () => []) };
}
