import type { TeamProfile } from "../../core/rules/profiles";
import type { FinanceFigures, FinanceShell } from "../panel/financePanel";
import type { FinanceRecord } from "../records/financeRecord";
import type {
  DebtBalanceAdjustment,
  DebtInstallment,
  DebtPayment,
  DebtPaymentKind,
  DebtTransferItem,
  FinanceDebtRecord,
} from "./records/debtRecord";

/** What the debts get from the page of finances. */
export interface DebtShell
  extends Pick<FinanceShell["actions"], "showNotification" | "setConfirmDialog" | "onKeepDebtMoney">,
    // A payment taken out of the profit or the capital may not exceed it.
    Pick<FinanceFigures, "known" | "availableProfit" | "availableCapital"> {
  activeStoreId: string;
  selectedProfile: TeamProfile | null;
  storeFinances: readonly FinanceRecord[];
  restaurantMode: boolean;
}

/** The store's records as they are at the moment of asking: what is undone seconds later finds what changed since. */
export interface DebtBook {
  getRecords: () => readonly FinanceDebtRecord[];
  /**
   * Puts these in the place of all, on the device first; the cloud follows by itself. False, and the person knows, where the
   * device couldn't keep them: then nothing has changed. Whoever moves money with them keeps them with it.
   */
  commit: (records: readonly FinanceDebtRecord[], options?: { isKeptWithMoney?: boolean }) => boolean;
  /**
   * Begins a debt anew, and deletes what its payments had brought to the finances in the cloud. The only change that waits
   * for the cloud: rejects, and nothing has changed, when that doesn't answer.
   */
  reset: (record: FinanceDebtRecord, cloudFinanceIds: readonly string[]) => Promise<FinanceDebtRecord>;
}

/** How the device and the cloud get on. */
export interface DebtSyncStatus {
  loading: boolean;
  /** Of the last exchange that succeeded. */
  lastAt: string;
  /** Something waits for the next attempt. */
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
  /** "Cobro Quorvi". */
  title: string;
  /** Where the Android shell has put it. */
  uri?: string;
  path?: string;
}

export interface DebtImportReview {
  filename: string;
  items: readonly DebtTransferItem[];
  /** As what they are taken over, unless somebody chooses otherwise. */
  direction: FinanceDebtRecord["direction"];
}

/** What lies open over the map of debts. Records go by their id, so that each window shows the newest version. */
export interface OpenDebtWindows {
  detailId: string;
  list: "active" | "history" | null;
  /** Of one contact, or of all with an empty id. */
  contactBook: { contactId: string } | null;
  interestSummary: boolean;
  /** "new", or the id of the record whose conditions are changed. */
  form: string;
  payment: {
    debtId: string;
    installment: DebtInstallment | null;
    kind: DebtPaymentKind;
    /** A receipt follows. */
    prepareReceiptAfterSave: boolean;
  } | null;
  /** Of a payment just made, to be shared with whom it was made to or taken from. */
  receipt: { debtId: string; paymentId: string } | null;
  paymentEdit: { debtId: string; payment: DebtPayment } | null;
  /** Without an adjustment it is a new one. */
  increase: { debtId: string; adjustment: DebtBalanceAdjustment | null } | null;
  deletionId: string;
  /** What a statement, made of the open record, is saved, opened or shared for at this moment. One at a time. */
  statementAction: "" | "download" | "open" | "share";
  /** Told until somebody closes the notice. */
  savedStatement: SavedStatement | null;
  transferSelection: boolean;
  /** Debts of a file that was opened, before they are taken over. */
  importReview: DebtImportReview | null;
  shortcutInfo: boolean;
  reminderId: string;
  /** In the detail, one row of each kind shows what it is made of. */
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

/** Another record's detail opens with all its rows folded, and nothing over it. */
export function changeDebtWindows(before: OpenDebtWindows, change: Partial<OpenDebtWindows>): OpenDebtWindows {
  const { detailId = before.detailId } = change;
  const isSameRecord = detailId === before.detailId;
  return { ...before, ...(!isSameRecord && { interestSummary: false, unfolded: NOTHING_UNFOLDED }), ...change };
}

/** Handed to every part of the debts' screens. */
export interface DebtPanel {
  shell: DebtShell;
  book: DebtBook;
  /** As they are drawn. */
  records: readonly FinanceDebtRecord[];
  section: DebtSection;
  windows: OpenDebtWindows;
  /** Opens and closes them. */
  show: (change: Partial<OpenDebtWindows>) => void;
}
