import type { Fields } from "../../core/rules/cloudValues";
import type { BalanceAccount } from "../../core/rules/financeMovements";
import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { LocalPeriodSummary } from "../../local-first/periodSummaries/periodSummary";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { FinanceChanges, FinanceRecord, FinanceSale } from "../records/financeRecord";
import type { PaymentWalletLedger } from "../wallets/walletLedgers";
import type { WalletLedger } from "../wallets/walletMovements";
import type { ExportedYear } from "../yearClose/exportedYear";
import type { PeriodEarnings } from "./figures";
import type { FinancePeriod } from "./periods";
import type { SalesHistoryView } from "./salesHistory/salesHistoryView";
import type { FinancePeriodChoice } from "./viewChoices";

/** What the page of finances gets from the application around it. */
export interface FinanceShell {
  data: {
    storeSales: readonly FinanceSale[];
    storeOrders: readonly FinanceSale[];
    storeFinances: readonly FinanceRecord[];
    activeInventory: readonly InventoryProduct[];
    /** All that the device has of the store is in memory. Until then the summaries stand in for it. */
    areRecordsReady: boolean;
    /** The device hasn't read all of the store yet, and can't now. */
    lacksRecords: boolean;
    summaries: Record<"financeYear" | "salesMonth" | "ordersMonth", LocalPeriodSummary | null>;
  };
  settings: {
    activeStoreId: string;
    countryCode: string;
    currencyCode: string;
    selectedProfile: TeamProfile | null;
    /** Only administrators put money into an account by hand. */
    canRegisterWalletIncome: boolean;
    restaurantMode: boolean;
    cashOnDeliveryAutoDiscount99Envios: boolean;
    /** When the books were last closed: what was paid before isn't counted any more. Empty in the first year. */
    financesClosedAt: string;
  };
  actions: {
    showNotification: ShowNotification;
    setConfirmDialog: (request: ConfirmRequest) => void;
    /** On the device first. Gives the record as it was saved. */
    onPersistFinance: (record: Partial<FinanceRecord>) => Promise<FinanceRecord>;
    /** Shows a record that is saved already. */
    onLocalFinanceCreated: (record: FinanceRecord) => void;
    /** What changed payments of debts do to the finances, on the device together with those debts. */
    onKeepDebtMoney: (storeId: string, debtIds: readonly string[], money: FinanceChanges) => Promise<void>;
    /** Tells the person, who can have it back for some seconds. */
    onDeleteFinanceWithdrawal: (record: FinanceRecord) => Promise<boolean>;
    onCashOnDeliveryAutoDiscountChange: (isEnabled: boolean) => Promise<boolean>;
    onRefreshFinances: () => Promise<unknown>;
    canReachCloud: () => boolean;
    /**
     * Deletes what the workbook holds, and notes when the books were closed. Tells the person; false when not all went. Missing for
     * whoever may not close them.
     */
    onResetYear?: (year: ExportedYear) => Promise<boolean>;
    onOpenCustomer: (sale: Fields) => void;
    onOpenRestaurantAccounts?: () => void;
  };
}

/** What the page shows, worked out once for all its parts. */
export interface FinanceFigures {
  /** While the device reads its records, summaries know the totals: what can be taken out, and what the stock is worth. */
  known: "nothing" | "totals" | "all";
  /** Sales that count, and paid orders that have none. */
  financeSales: readonly FinanceSale[];
  /** What a period brought. Undefined while that is still being counted. */
  sumPeriod: (period: FinancePeriod) => PeriodEarnings | undefined;
  /** Finance records that change what can be taken out: not those of accounts. */
  financeMovements: readonly FinanceRecord[];
  availableProfit: number;
  availableCapital: number;
  totalAvailable: number;
  inventoryCapital: number;
  paymentWallets: readonly PaymentWalletLedger[];
  /** Where money leaves from unless somebody chooses. */
  defaultPaymentWallet: PaymentWalletLedger | undefined;
  /** What the carrier holds of the store's money. */
  cashOnDeliveryWallet: WalletLedger;
  /** What buyers paid the store's own couriers. */
  deliveryWallet: WalletLedger;
  /** What of the sales' money is for bringing them, whoever has it by now. */
  shippingShare: number;
  /** The profit card's period, which the histories of accounts follow too. */
  profitPeriod: FinancePeriod;
}

/** What lies open over the page. */
export interface OpenFinanceWindows {
  salesHistory: FinancePeriod | null;
  saleDetail: FinanceSale | null;
  withdrawals: BalanceAccount | null;
  withdrawalForm: BalanceAccount | null;
  cashOnDelivery: "history" | null;
  cashOnDeliveryForm: "settings" | "withdrawal" | null;
  /** The account's id. */
  walletHistory: string | null;
  walletMovement: { walletId: string; direction: "credit" | "debit" } | null;
  /** "new", or the account that is changed. */
  walletAccount: PaymentWalletLedger | "new" | null;
  delivery: "history" | null;
  deliveryForm: "withdrawal" | null;
  debts: boolean;
}

export const NO_FINANCE_WINDOWS: OpenFinanceWindows = {
  salesHistory: null,
  saleDetail: null,
  withdrawals: null,
  withdrawalForm: null,
  cashOnDelivery: null,
  cashOnDeliveryForm: null,
  delivery: null,
  deliveryForm: null,
  walletHistory: null,
  walletMovement: null,
  walletAccount: null,
  debts: false,
};

/** Handed to every part of the page. */
export interface FinancePanel {
  shell: FinanceShell;
  figures: FinanceFigures;
  /** The history of what the carrier holds has a period of its own. */
  cashOnDeliveryPeriod: FinancePeriodChoice;
  salesHistoryView: SalesHistoryView;
  windows: OpenFinanceWindows;
  /** Opens and closes them: null closes. */
  show: (change: Partial<OpenFinanceWindows>) => void;
}
