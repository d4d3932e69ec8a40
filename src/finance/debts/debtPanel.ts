import type { TeamProfile } from "../../core/rules/profiles";
import type { FinanceFigures, FinanceShell } from "../panel/financePanel";
import type { FinanceChanges, FinanceRecord } from "../records/financeRecord";
import type {
  DebtBalanceAdjustment,
  DebtInstallment,
  DebtPayment,
  DebtPaymentKind,
  DebtTransferItem,
  FinanceDebtRecord,
} from "./records/debtRecord";

/** What the page of finances hands to the debts. */
export interface DebtShell
  extends Pick<FinanceShell["actions"], "showNotification" | "setConfirmDialog" | "onKeepDebtMoney">,
    Pick<FinanceShell["data"], "drawers">,
    // The limits for a payment that is taken out of the profit or the capital.
    Pick<FinanceFigures, "known" | "availableProfit" | "availableCapital"> {
  activeStoreId: string;
  selectedProfile: TeamProfile | null;
  storeFinances: readonly FinanceRecord[];
  restaurantMode: boolean;
}

/** Reads the debts at the moment of asking, since an undo comes seconds later and has to see what changed meanwhile. */
export interface DebtBook {
  getRecords: () => readonly FinanceDebtRecord[];
  /**
   * Replaces the whole list, on the device first; the cloud follows by itself. Returns false, after telling the person,
   * when the device couldn't keep it: then nothing has changed. With `money` the caller keeps the list in the same
   * transaction as that money.
   */
  commit: (records: readonly FinanceDebtRecord[], options?: { money?: FinanceChanges }) => boolean;
  /**
   * Gives a debt new conditions and deletes the finance records of its payments in the cloud. The only change that
   * waits for the cloud: when that doesn't answer, it rejects and nothing has changed.
   */
  reset: (record: FinanceDebtRecord, cloudFinanceIds: readonly string[]) => Promise<FinanceDebtRecord>;
}

/** How the exchange of debts with the cloud is going. */
export interface DebtSyncStatus {
  loading: boolean;
  /** The time of the last exchange that succeeded. */
  lastAt: string;
  /** Why the last exchange failed. What couldn't be sent waits for the next one. */
  error: "" | "write-error" | "delete-error" | "sync-error" | "refresh-error";
}

export type DebtSection = "debts" | "charges";

export interface DebtContactFields {
  id: string;
  name: string;
  phone: string;
  email: string;
  document: string;
}

export interface SavedStatement {
  file: Blob;
  filename: string;
  /** The receipt's title, such as "Cobro Quorvi". */
  title: string;
  /** The file's address on the device, inside the Android shell only. */
  uri?: string;
  path?: string;
}

export interface DebtImportReview {
  filename: string;
  items: readonly DebtTransferItem[];
  /** Whether they become debts or charges. The file's own kind, unless the person chooses the other. */
  direction: FinanceDebtRecord["direction"];
}

/**
 * Which windows are open over the overview of debts. They refer to records by id, so that each shows the newest
 * version.
 */
export interface OpenDebtWindows {
  detailId: string;
  list: "active" | "history" | null;
  /** One contact's debts, or with an empty id the list of all contacts. */
  contactBook: { contactId: string } | null;
  interestSummary: boolean;
  /** "new", or the id of the debt whose conditions are being changed. */
  form: string;
  payment: {
    debtId: string;
    installment: DebtInstallment | null;
    kind: DebtPaymentKind;
    /** Whether a receipt is offered once the payment is saved. */
    prepareReceiptAfterSave: boolean;
  } | null;
  /** The payment just made whose receipt is offered. */
  receipt: { debtId: string; paymentId: string } | null;
  paymentEdit: { debtId: string; payment: DebtPayment } | null;
  /** The adjustment that is being corrected, or null to add a new one. */
  increase: { debtId: string; adjustment: DebtBalanceAdjustment | null } | null;
  deletionId: string;
  /** What is being done with the open debt's statement at this moment, if anything. */
  statementAction: "" | "download" | "open" | "share";
  /** Shown until the person closes the notice. */
  savedStatement: SavedStatement | null;
  transferSelection: boolean;
  /** Debts read from a file, shown before they are taken over. */
  importReview: DebtImportReview | null;
  shortcutInfo: boolean;
  reminderId: string;
  /** The row that is unfolded in each list of the detail. */
  unfolded: { installmentId: string; paymentId: string; increaseId: string };
}

const NOTHING_UNFOLDED: OpenDebtWindows["unfolded"] = { installmentId: "", paymentId: "", increaseId: "" };

export const NO_DEBT_WINDOWS: OpenDebtWindows = {
  detailId: "",
  list: null,
  contactBook: null,
  interestSummary: false,
  form: "",
  payment: null,
  receipt: null,
  paymentEdit: null,
  increase: null,
  deletionId: "",
  statementAction: "",
  savedStatement: null,
  transferSelection: false,
  importReview: null,
  shortcutInfo: false,
  reminderId: "",
  unfolded: NOTHING_UNFOLDED,
};

/** Opening another debt folds all rows of the detail and closes the windows over it. */
export function changeDebtWindows(before: OpenDebtWindows, change: Partial<OpenDebtWindows>): OpenDebtWindows {
  const { detailId = before.detailId } = change;
  const isSameRecord = detailId === before.detailId;
  return { ...before, ...(!isSameRecord && { interestSummary: false, unfolded: NOTHING_UNFOLDED }), ...change };
}

/** Handed to every part of the debts' screens. */
export interface DebtPanel {
  shell: DebtShell;
  book: DebtBook;
  /** The debts as the screen currently shows them. */
  records: readonly FinanceDebtRecord[];
  section: DebtSection;
  windows: OpenDebtWindows;
  /** Opens and closes windows. */
  show: (change: Partial<OpenDebtWindows>) => void;
}
