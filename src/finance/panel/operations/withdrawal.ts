/*
 * Takes money out of the profit or the capital of the business and puts it back when a withdrawal
 * is undone or deleted. A typed form is first checked against the panel's available figures, then
 * saved, and only after that is the form closed and an undo offered for the saved record. Undo
 * deletes at once, whereas deleting from elsewhere goes through a dialog that says what will and
 * won't change. Failures of saving and deleting are caught here and end as a notification or, for
 * undo, as a result of false.
 */
import { type BalanceAccount, getFinanceBalanceType } from "../../../core/rules/financeMovements";
import { formatMoney, parseAmount } from "../../../core/rules/money";
import type { FinanceRecord } from "../../records/financeRecord";
import { describeWithdrawal } from "../../wallets/withdrawalRecord";
import { readCapitalWithdrawalReasons, saveCapitalWithdrawalReasons } from "../../withdrawalReasons";
import type { FinancePanel } from "../financePanel";
import { isMoreThanShown, stampFinanceRecord } from "./panelRecord";

/** A withdrawal of profit or capital, as it is typed. */
export interface WithdrawalForm {
  account: BalanceAccount;
  /**
   * Still text, such as "80.000". It is parsed once for the check and again for the record.
   */
  amount: string;
  reason: string;
  /** The account that the money leaves. */
  sourceWalletId: string;
  /** The turn whose drawer it leaves. */
  shiftId?: string;
  /** Whether the reason is saved, to be offered at the next withdrawal of capital. */
  keepsReason: boolean;
}

const UNDO_MS = 10_000;

export async function registerFinanceWithdrawal(panel: FinancePanel, form: WithdrawalForm): Promise<void> {
  const { actions, settings } = panel.shell;
  const refusal = findRefusal(panel, form);
  // Returns before anything is saved or closed, so the person can correct the form.
  if (refusal) return actions.showNotification(refusal, "error");
  try {
    const sourceWallet = panel.figures.paymentWallets.find(({ id }) => id === form.sourceWalletId);
    const { account, keepsReason, reason, shiftId } = form;
    const withdrawal = { account, amount: parseAmount(form.amount), reason, wallet: sourceWallet, shiftId };
    // The withdrawal's own fields are spread last, so they win wherever the stamp sets the same
    // one.
    const saved = await actions.onPersistFinance({
      ...stampFinanceRecord(settings),
      ...describeWithdrawal(withdrawal),
    });
    // Comes after the awaited save, so the reason of a withdrawal that failed isn't kept. Reasons
    // for taking profit are never kept, even if keepsReason is true.
    if (account === "capital" && keepsReason && reason.trim()) keepCapitalReason(settings.activeStoreId, reason);
    panel.show({ withdrawalForm: null });
    // Holds on to the saved record rather than the form, because deleting needs the record that
    // saving returned.
    const onClick = () => undoWithdrawal(panel, saved);
    actions.showNotification("Retiro registrado", "success", { label: "DESHACER", durationMs: UNDO_MS, onClick });
  } catch {
    // When saving is rejected, panel.show hasn't been reached, so the form stays open for another
    // try.
    actions.showNotification("Error", "error");
  }
}

/**
 * Returns the message to show, or an empty string when the withdrawal may go ahead.
 */
function findRefusal({ shell, figures }: FinancePanel, form: WithdrawalForm): string {
  const amount = parseAmount(form.amount);
  // An empty field ends here too, as do zero and negative amounts, before any balance is compared.
  if (amount <= 0) return "Monto inválido";
  if (form.account === "capital") {
    // Compares with the balance as the page shows it: 80,000 may be taken from 79,999.6, but
    // 80,001 may not.
    return isMoreThanShown(amount, figures.availableCapital) ? "No tienes suficiente capital disponible" : "";
  }
  const account = getAccountWord("profit", shell.settings.restaurantMode);
  return isMoreThanShown(amount, figures.availableProfit) ? `No tienes suficiente ${account} disponible` : "";
}

function keepCapitalReason(storeId: string, reason: string): void {
  // The newest reason goes first, which puts it at the head of the suggestions.
  saveCapitalWithdrawalReasons(storeId, [reason, ...readCapitalWithdrawalReasons(storeId)]);
}

/** Returns false when it couldn't be undone, so that the banner stays for another try. */
async function undoWithdrawal({ shell }: FinancePanel, withdrawal: FinanceRecord): Promise<boolean> {
  try {
    await shell.actions.onDeleteFinanceWithdrawal(withdrawal);
  } catch {
    // Nothing is shown here. The false result is the only sign of the failure.
    return false;
  }
  shell.actions.showNotification("Retiro deshecho");
  return true;
}

export function confirmDeleteFinanceWithdrawal({ shell }: FinancePanel, withdrawal: FinanceRecord): void {
  const { actions, settings } = shell;
  // Without an id there is no record to point at, so the dialog isn't even opened.
  if (!withdrawal.id) {
    actions.showNotification("No se pudo identificar el retiro", "error");
    return;
  }
  const account = getAccountWord(getFinanceBalanceType(withdrawal), settings.restaurantMode);
  const amount = formatMoney(withdrawal.amount);
  actions.setConfirmDialog({
    title: "Borrar retiro",
    msg: [
      `Vas a borrar este retiro de ${account} por ${amount}. Esta acción ajustará nuevamente los disponibles de Finanzas.`,
      ...describeWhatStaysPaid(withdrawal),
    ].join(" "),
    confirmText: "Borrar",
    cancelText: "Cancelar",
    waitSeconds: 1,
    // Runs only on confirmation. The rejection is caught inside, so the dialog's caller sees the
    // action finish normally either way.
    action: async () => {
      try {
        await actions.onDeleteFinanceWithdrawal(withdrawal);
      } catch {
        actions.showNotification("No se pudo borrar el retiro", "error");
      }
    },
  });
}

/**
 * Undoing the withdrawal only returns the money to the account. What it paid to a supplier still counts as paid there.
 */
function describeWhatStaysPaid({ supplierPaymentId, supplierPurchaseId }: FinanceRecord): string[] {
  // The payment is looked at first, so a record with both ids gets only the sentence about the
  // debt.
  if (supplierPaymentId) return ["En Proveedores no cambia nada: el pago sigue descontado de la deuda."];
  return supplierPurchaseId ? ["En Proveedores no cambia nada: la compra sigue pagada."] : [];
}

/** The word for this balance. Restaurants say "utilidad" instead of "ganancia". */
export function getAccountWord(account: BalanceAccount, restaurantMode: boolean): "capital" | "utilidad" | "ganancia" {
  if (account === "capital") return "capital";
  return restaurantMode ? "utilidad" : "ganancia";
}
