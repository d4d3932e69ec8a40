import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { type DebtPanel, NO_DEBT_WINDOWS } from "../../../finance/debts/debtPanel";
import { deleteFinanceDebt } from "../../../finance/debts/movements/deleteFinanceDebt";
import { confirmDebtPayment } from "../../../finance/debts/operations/confirmDebtPayment";
import { deleteDebtPayment } from "../../../finance/debts/operations/deleteDebtPayment";
import { saveDebtPaymentEdit } from "../../../finance/debts/operations/saveDebtPaymentEdit";
import { emptyDebtPaymentDialog } from "../../../finance/debts/records/debtForms";
import type { FinanceDebtRecord } from "../../../finance/debts/records/debtRecord";
import { normalizeFinanceDebt } from "../../../finance/debts/records/normalizeFinanceDebt";
import { createDebtBook } from "../../../finance/debts/sync/createDebtBook";
import { recoverDebts } from "../../../finance/debts/sync/recoverDebts";
import { keepDebtMoney } from "../../actions/debtMoney";
import { followKeptDeletions } from "../../actions/deleteRecordWithUndo";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { staff } from "./counter";

const BANK = "bank";

/** The page of debts as somebody finds it who opens it now. */
async function openPage(windows: Partial<DebtPanel["windows"]> = {}): Promise<DebtPanel & { sync(): Promise<void> }> {
  const { activeStoreId: storeId } = useSession.getState();
  const [ownerUid, showNotification] = [getAccountDataOwner(), () => {}];
  await recoverDebts(storeId, true, keepDebtMoney);
  const book = createDebtBook({ storeId, ownerUid, showNotification });
  return {
    shell: {
      activeStoreId: storeId,
      selectedProfile: staff.alma,
      restaurantMode: false,
      drawers: [],
      known: "all",
      availableProfit: 1_000_000,
      availableCapital: 1_000_000,
      showNotification,
      setConfirmDialog() {},
      storeFinances: useCollections.getState().finances,
      onKeepDebtMoney: keepDebtMoney,
    },
    book,
    sync: book.synchronize,
    records: book.getRecords(),
    section: "debts",
    show() {},
    windows: { ...NO_DEBT_WINDOWS, ...windows },
  };
}

const findDebt = ({ book }: DebtPanel, debtId: string) => book.getRecords().find(({ id }) => id === debtId);

/** With interest, or whatever else was agreed, where somebody says so. As a "charge", the store has lent it. */
export async function borrow(principal: number, terms: Partial<FinanceDebtRecord> = {}): Promise<void> {
  const { book } = await openPage();
  const debt = { id: BANK, name: "Banco", principal, installmentsEnabled: false, affectsFinance: true, ...terms };
  book.commit([...book.getRecords(), normalizeFinanceDebt(debt, useSession.getState().activeStoreId)]);
}

/** In cash and out of the profit, unless somebody says otherwise. */
export async function payDebt(
  amount: number,
  { debtId = BANK, source = "profit", walletId = "cash", keepMoney = keepDebtMoney } = {},
): Promise<boolean> {
  const payment = { debtId, installment: null, kind: "installment", prepareReceiptAfterSave: false } as const;
  const panel = await openPage({ payment });
  panel.shell.onKeepDebtMoney = keepMoney;
  return confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: String(amount), source, walletId });
}

/** The last one. */
export async function correctPayment(amount: number, debtId = BANK): Promise<boolean> {
  const panel = await openPage();
  const payment = findDebt(panel, debtId)?.payments[0];
  panel.windows = { ...panel.windows, paymentEdit: payment ? { debtId, payment } : null };
  return saveDebtPaymentEdit(panel, { amount: String(amount), overpayTarget: "", overpayReduction: "capital_term" });
}

/** The last one, or another, counted from there. */
export async function takeBackPayment(debtId = BANK, place = 0): Promise<boolean> {
  const panel = await openPage();
  const record = findDebt(panel, debtId);
  const payment = record?.payments[place];
  return record !== undefined && payment !== undefined && deleteDebtPayment(panel, record, payment);
}

export async function deleteDebt(debtId: string): Promise<void> {
  const panel = await openPage();
  const record = findDebt(panel, debtId);
  if (record) deleteFinanceDebt(panel, record);
}

/** What is still owed of each. */
export async function readDebts(): Promise<Record<string, number>> {
  const { book } = await openPage();
  return Object.fromEntries(book.getRecords().map(({ id, currentBalance }) => [id, currentBalance]));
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
