import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { type DebtPanel, NO_DEBT_WINDOWS } from "../../../finance/debts/debtPanel";
import { confirmDebtPayment } from "../../../finance/debts/operations/confirmDebtPayment";
import { deleteDebtPayment } from "../../../finance/debts/operations/deleteDebtPayment";
import { saveDebtPaymentEdit } from "../../../finance/debts/operations/saveDebtPaymentEdit";
import { emptyDebtPaymentDialog } from "../../../finance/debts/records/debtForms";
import { normalizeFinanceDebt } from "../../../finance/debts/records/normalizeFinanceDebt";
import { createDebtBook } from "../../../finance/debts/sync/createDebtBook";
import { recoverDebts } from "../../../finance/debts/sync/recoverDebts";
import { keepDebtMoney } from "../../actions/debtMoney";
import { followKeptDeletions } from "../../actions/deleteRecordWithUndo";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { staff } from "./counter";

const DEBT_ID = "bank";

/** The page of debts as somebody finds it who opens it now. */
async function openPage(windows: Partial<DebtPanel["windows"]> = {}): Promise<DebtPanel & { sync(): Promise<void> }> {
  const { activeStoreId: storeId } = useSession.getState();
  const [ownerUid, showNotification] = [getAccountDataOwner(), () => {}];
  await recoverDebts(storeId, true);
  const book = createDebtBook({ storeId, ownerUid, showNotification });
  return {
    shell: {
      ...{ activeStoreId: storeId, selectedProfile: staff.alma, restaurantMode: false, known: "all" },
      ...{ availableProfit: 1_000_000, availableCapital: 1_000_000, showNotification, setConfirmDialog() {} },
      storeFinances: useCollections.getState().finances,
      onKeepDebtMoney: keepDebtMoney,
    },
    book,
    sync: book.synchronize,
    ...{ records: book.getRecords(), section: "debts", show() {} },
    windows: { ...NO_DEBT_WINDOWS, ...windows },
  };
}

const readPayment = ({ book }: DebtPanel) => book.getRecords()[0]?.payments[0];

export async function borrow(principal: number): Promise<void> {
  const { book } = await openPage();
  const debt = { id: DEBT_ID, name: "Banco", principal, installmentsEnabled: false, affectsFinance: true };
  book.commit([normalizeFinanceDebt(debt, useSession.getState().activeStoreId)]);
}

/** Out of the profit. */
export async function payDebt(amount: number): Promise<boolean> {
  const payment = { debtId: DEBT_ID, installment: null, kind: "installment", prepareReceiptAfterSave: false } as const;
  const panel = await openPage({ payment });
  return confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: String(amount), source: "profit" });
}

export async function correctPayment(amount: number): Promise<boolean> {
  const panel = await openPage();
  const payment = readPayment(panel);
  panel.windows = { ...panel.windows, paymentEdit: payment ? { debtId: DEBT_ID, payment } : null };
  return saveDebtPaymentEdit(panel, { amount: String(amount), overpayTarget: "", overpayReduction: "capital_term" });
}

export async function takeBackPayment(): Promise<boolean> {
  const panel = await openPage();
  const [payment, [record]] = [readPayment(panel), panel.records];
  return record !== undefined && payment !== undefined && deleteDebtPayment(panel, record, payment);
}

/** What is owed, and what was paid last. */
export async function readDebt(): Promise<{ owed?: number; paid?: number }> {
  const { book } = await openPage();
  const [debt] = book.getRecords();
  return { owed: debt?.currentBalance, paid: debt?.payments[0]?.amount };
}

/** What the page does when it opens with a connection. */
export async function synchroniseDebts(): Promise<void> {
  const { sync } = await openPage();
  await sync();
  followKeptDeletions([]);
}
