import { parseAmount } from "../../../core/rules/money";
import { describeManualMovement, type ManualMovement } from "../../wallets/manualMovement";
import type { FinancePanel } from "../financePanel";
import { stampFinanceRecord } from "./panelRecord";

/** A deposit into an account, or a withdrawal from it, as it is typed. */
interface WalletMovementForm {
  walletId: string;
  direction: ManualMovement["direction"];
  amount: string;
  note: string;
  /** The turn whose drawer it changes. */
  shiftId?: string;
}

/** Tells the person when their profile may only take money out. */
function mayMoveMoney({ shell }: FinancePanel, direction: ManualMovement["direction"]): boolean {
  if (direction === "debit" || shell.settings.canRegisterWalletIncome) return true;
  shell.actions.showNotification("Solo un administrador puede registrar ingresos en las cuentas.", "error");
  return false;
}

/** Records the movement. A withdrawal may exceed the balance, since an account can be in debt. */
export async function registerWalletMovement(panel: FinancePanel, form: WalletMovementForm): Promise<void> {
  const { actions, settings } = panel.shell;
  const { direction, shiftId } = form;
  const amount = parseAmount(form.amount);
  const wallet = panel.figures.paymentWallets.find(({ id }) => id === form.walletId);
  if (!wallet || amount <= 0) return actions.showNotification("Ingresa un valor válido.", "error");
  if (!mayMoveMoney(panel, direction)) return;
  try {
    await actions.onPersistFinance({
      ...stampFinanceRecord(settings),
      ...describeManualMovement(wallet, { direction, amount, note: form.note }),
      ...(shiftId && { shiftId }),
    });
    panel.show({ walletMovement: null });
    actions.showNotification("Movimiento registrado.");
  } catch {
    actions.showNotification("No se pudo registrar el movimiento.", "error");
  }
}
