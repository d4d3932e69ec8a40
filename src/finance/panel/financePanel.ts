import type { Fields } from "../../core/rules/cloudValues";
import type { BalanceAccount } from "../../core/rules/financeMovements";
import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { LocalPeriodSummary } from "../../local-first/periodSummaries/periodSummary";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { ReachableDrawer } from "../drawer/reachableDrawers";
import type { FinanceChanges, FinanceRecord, FinanceSale } from "../records/financeRecord";
import type { PaymentWalletLedger } from "../wallets/walletLedgers";
import type { WalletLedger } from "../wallets/walletMovements";
import type { ExportedYear } from "../yearClose/exportedYear";
import type { PeriodEarnings } from "./figures";
import type { FinancePeriod } from "./periods";
import type { SalesHistoryView } from "./salesHistory/salesHistoryView";
import type { FinancePeriodChoice } from "./viewChoices";

/** What the surrounding application hands to the page of finances. */
export interface FinanceShell {
  data: {
    storeSales: readonly FinanceSale[];
    storeOrders: readonly FinanceSale[];
    storeFinances: readonly FinanceRecord[];
    activeInventory: readonly InventoryProduct[];
    /** Those out of which money can be paid now. */
    drawers: readonly ReachableDrawer[];
    /** True once all of the store's records on this device are in memory. Until then the page shows saved totals. */
    areRecordsReady: boolean;
    /** True when the device hasn't read the whole store yet, and can't now. */
    lacksRecords: boolean;
    /** True while the saved totals are far behind the records: nobody should take them for the store's money. */
    isAddingUp: boolean;
    summaries: Record<"financeYear" | "salesMonth" | "ordersMonth", LocalPeriodSummary | null>;
  };
  settings: {
    activeStoreId: string;
    countryCode: string;
    currencyCode: string;
    selectedProfile: TeamProfile | null;
    /** Only administrators can put money into an account by hand. */
    canRegisterWalletIncome: boolean;
    restaurantMode: boolean;
    cashOnDeliveryAutoDiscount99Envios: boolean;
    /** When the books were last closed. Earlier payments no longer count. Empty before the first closing. */
    financesClosedAt: string;
  };
  actions: {
    showNotification: ShowNotification;
    setConfirmDialog: (request: ConfirmRequest) => void;
    /** Saves a record on the device first, and returns it as it was saved. */
    onPersistFinance: (record: Partial<FinanceRecord>, shown?: object) => Promise<FinanceRecord>;
    /** Shows a record that is already saved. */
    onLocalFinanceCreated: (record: FinanceRecord) => void;
    /** Saves what changed payments of debts do to the finances, in one transaction with those debts. */
    onKeepDebtMoney: (storeId: string, debtIds: readonly string[], money: FinanceChanges) => Promise<void>;
    /** Deletes a withdrawal and offers to undo that for some seconds. */
    onDeleteFinanceWithdrawal: (record: FinanceRecord) => Promise<boolean>;
    onCashOnDeliveryAutoDiscountChange: (isEnabled: boolean) => Promise<boolean>;
    onRefreshFinances: () => Promise<unknown>;
    canReachCloud: () => boolean;
    /**
     * Deletes the records that the workbook holds and notes when the books were closed. Tells the person, and returns
     * false if some records are left. Missing for those who may not close the books.
     */
    onResetYear?: (year: ExportedYear) => Promise<boolean>;
    onOpenCustomer: (sale: Fields) => void;
    onOpenRestaurantAccounts?: () => void;
  };
}

/** All figures of the page, calculated once for all its parts. */
export interface FinanceFigures {
  /**
   * While the device is still reading its records, the saved totals are known: what can be taken out, and the value of
   * the stock.
   */
  known: "nothing" | "totals" | "all";
  /** Sales that count, and paid orders that have no sale. */
  financeSales: readonly FinanceSale[];
  /** What a period brought in. Undefined while it is being calculated. */
  sumPeriod: (period: FinancePeriod) => PeriodEarnings | undefined;
  /**
   * What will count of the goods that a period's customers took on credit, once they are paid. Undefined while it is being
   * calculated.
   */
  sumOpenCredit: (period: FinancePeriod) => PeriodEarnings | undefined;
  /** Finance records that change what can be taken out, which excludes movements of accounts. */
  financeMovements: readonly FinanceRecord[];
  availableProfit: number;
  availableCapital: number;
  totalAvailable: number;
  /** What the stock has cost. Undefined until it was counted. */
  inventoryCapital: number | undefined;
  paymentWallets: readonly PaymentWalletLedger[];
  /** The account that a carrier's money reaches unless the person chooses another. */
  defaultPaymentWallet: PaymentWalletLedger | undefined;
  /** The store's money that carriers still hold. */
  cashOnDeliveryWallet: WalletLedger;
  /** What buyers paid for the store's own couriers. */
  deliveryWallet: WalletLedger;
  /** The part of the sales' money that is meant for shipping, whether or not it was already paid on. */
  shippingShare: number;
  /** What a restaurant's drawer has paid for purchases that nobody has entered yet. */
  paidForPurchases: number;
  /** What accounts still begin with since before the last closing. It is no capital. */
  outdatedOpenings: number;
  /** The profit card's period. The histories of accounts follow it. */
  profitPeriod: FinancePeriod;
}

/** Which windows are open over the page. */
export interface OpenFinanceWindows {
  salesHistory: FinancePeriod | null;
  saleDetail: FinanceSale | null;
  withdrawals: BalanceAccount | null;
  withdrawalForm: BalanceAccount | null;
  cashOnDelivery: "history" | null;
  cashOnDeliveryForm: "settings" | "withdrawal" | null;
  /** The id of the account. */
  walletHistory: string | null;
  walletMovement: { walletId: string; direction: "credit" | "debit" } | null;
  /** "new", or the account that is being changed; with a mark where its form begins at what was in it at first. */
  walletAccount: (PaymentWalletLedger & { beginsAtOpening?: true }) | "new" | null;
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
  /** Opens windows; null closes one. */
  show: (change: Partial<OpenFinanceWindows>) => void;
}
