import type { SplitPaymentMethod } from "../../core/rules/methodNames";
import { formatMoney, matchShownAmount } from "../../core/rules/money";
import { subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { asArray, digitsOnly, firstText, toText } from "../../core/rules/text";
import { createJustPaid } from "../../core/runtime/justPaid";
import { isNetworkError } from "../../core/runtime/networkErrors";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import { changePaymentNow, type LandedPayment, type PaymentChange } from "./cloudPayments";
import { isLayawayVoided, type LayawayWithStatus } from "./creditStatus";
import type { ScheduledLayaway } from "./layawayDates";
import {
  addLayawayPayment,
  describePaymentManner,
  findLayawayPayment,
  getLayawayPaymentKey,
  getLayawayRemainingBalance,
  hasLayawayInstallmentPlan,
  type LayawayPayment,
  removeLayawayPayment,
  shouldAskLayawayPaymentAllocation,
  splitInstallmentAmount,
  type TransferAccount,
} from "./layawayPayments";

/** A credit or its order, as stored by any version. */
export interface CreditRecord extends LayawayWithStatus, ScheduledLayaway {
  id: string;
  storeId?: string;
  installments?: unknown;
  [field: string]: unknown;
}

/** A credit and the order that represents it in the list of orders. */
export interface Credit {
  layaway: CreditRecord;
  relatedOrder: CreditRecord | null;
}

/** What payments need of the application around the page. */
export interface CreditPaymentShell {
  /** The name of who is at the till. */
  receivedBy: string;
  /** The id of their open turn; empty when there is none. */
  shiftId?: string;
  transferAccount: TransferAccount;
  /** Returns the current records, since somebody may have paid after the page was drawn. */
  findCredit: (layaway: CreditRecord) => Credit;
  /** All that the customer who has this credit still owes, the oldest first. */
  listDebts: (layaway: CreditRecord) => readonly CreditRecord[];
  canReachCloud: () => boolean;
  onCloudRecordsWritten: (collection: "layaways" | "orders", records: readonly CreditRecord[], reason?: string) => void;
  onSaveLocalLayawayPayment: (change: Credit & { payment: LayawayPayment; mayBeInCloud?: boolean }) => Promise<unknown>;
  onSaveLocalLayawayPaymentRemoval: (
    change: Credit & { removedPayment: LayawayPayment; paymentKey: string; orderStatus?: string },
  ) => Promise<unknown>;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

export interface PaymentDraft {
  amount: number;
  type: NonNullable<LayawayPayment["type"]>;
  note: string;
  /** Cash unless somebody says otherwise. */
  paymentMethod?: SplitPaymentMethod;
  /** The turn whose drawer has the cash, or an empty text for none. It is one's own unless somebody says otherwise. */
  shiftId?: string;
}

interface TakenPayment {
  credit: Credit;
  payment: LayawayPayment;
  /** What whoever took it is told. */
  notice: string;
}

/** How a payment was made, and who took it. */
export type ChosenManner = Pick<PaymentDraft, "paymentMethod" | "shiftId">;

/** Decides what a typed amount is for. Null when only the customer can tell. */
export function readPaymentDraft(layaway: CreditRecord, amount: number): PaymentDraft | null {
  if (shouldAskLayawayPaymentAllocation(layaway, amount)) return null;
  return hasLayawayInstallmentPlan(layaway)
    ? { amount, type: "installment", note: "Abono a cuotas" }
    : { amount, type: "capital", note: "Abono libre" };
}

const UNDO_MS = 12_000;

export type PaymentActions = ReturnType<typeof createPaymentActions>;

interface PaymentView {
  /** Shows the credit as it will be while the change is on its way, and is called with null afterwards. */
  showExpected: (layaway: CreditRecord | null) => void;
  /** Clears what was typed for the credit. */
  onTaken: (layaway: CreditRecord) => void;
}

/** The change that is on its way, and the credits that were paid a moment ago. A page that is opened anew knows them too. */
let running: { layawayId: string; end: Promise<boolean> } | null = null;
const justPaid = createJustPaid();

/** Runs one payment at a time. A second tap on the same credit means the same payment, whichever card it lands on. */
export function createPaymentActions(getShell: () => CreditPaymentShell, { showExpected, onTaken }: PaymentView) {
  /**
   * Payments that were sent without getting an answer, and that the device couldn't keep either. Pressing again sends
   * the same payment.
   */
  const unanswered = new Map<string, LayawayPayment>();

  /** Returns false, after telling the person, when it failed. */
  function run(expected: CreditRecord, failure: string, work: () => Promise<void>): Promise<boolean> {
    const end = settle(expected, failure, work);
    running = { layawayId: expected.id, end };
    return end;
  }

  async function settle(expected: CreditRecord, failure: string, work: () => Promise<void>): Promise<boolean> {
    showExpected(expected);
    try {
      await work();
      return true;
    } catch (error) {
      console.error(`${failure}:`, error);
      getShell().showNotification(failure, "error");
      return false;
    } finally {
      running = null;
      showExpected(null);
    }
  }

  async function registerLayawayPayment(shown: CreditRecord, typed: PaymentDraft): Promise<boolean> {
    const taken = await take(shown, typed);
    if (taken) tellTaken(taken.notice, [taken]);
    return taken !== null;
  }

  /** Resolves to null, after telling the person, when it wasn't taken. */
  async function take(shown: CreditRecord, typed: PaymentDraft): Promise<TakenPayment | null> {
    const shell = getShell();
    const { findCredit, showNotification } = shell;
    if (!(Number.isFinite(typed.amount) && typed.amount > 0)) {
      showNotification("Ingresa un abono válido", "error");
      return null;
    }
    // Another credit waits its turn: its customer has paid too.
    while (running && running.layawayId !== shown.id) await running.end;
    if (running || justPaid.has(shown.id)) return null;
    const credit = findCredit(shown);
    const { layaway } = credit;
    const balance = getLayawayRemainingBalance(layaway);
    const draft = { ...typed, amount: matchShownAmount(typed.amount, balance) };
    const { amount, type } = draft;
    if (amount > balance) {
      askToShareOut(layaway, draft);
      return null;
    }
    const attempt = [layaway.id, balance, amount, type, draft.paymentMethod, draft.shiftId].join(":");
    const payment = unanswered.get(attempt) ?? buildPayment(layaway, draft, shell);
    const expected = { ...layaway, ...addLayawayPayment(layaway, payment, payment.date) };
    let notice = "";
    const isTaken = await run(expected, "No se pudo registrar el abono", async () => {
      unanswered.set(attempt, payment);
      try {
        notice = await savePayment(credit, payment);
        unanswered.delete(attempt);
        justPaid.add(layaway.id);
        onTaken(layaway);
      } catch (error) {
        if (error instanceof PaymentRefused) unanswered.delete(attempt);
        throw error;
      }
    });
    return isTaken ? { credit, payment, notice } : null;
  }

  /** Returns what the person hears of it. */
  async function savePayment(credit: Credit, payment: LayawayPayment): Promise<string> {
    const shell = getShell();
    const landed = await changeInCloud(shell, credit, { paymentKey: payment.clientMutationId, payment });
    if (typeof landed !== "string") {
      return getLayawayRemainingBalance(landed.layaway) === 0 ? "Fiado pagado" : "Abono registrado";
    }
    await shell.onSaveLocalLayawayPayment({ ...credit, payment, mayBeInCloud: landed === "unanswered" });
    return "Abono guardado localmente. Se sincronizara al volver la conexion.";
  }

  function tellTaken(notice: string, payments: readonly TakenPayment[], type: "success" | "warning" = "success"): void {
    const onClick = () => undoPayments(payments);
    getShell().showNotification(notice, type, { label: "DESHACER", durationMs: UNDO_MS, onClick });
  }

  /** Whoever takes something on credit each day brings one sum for all of it. */
  function askToShareOut(layaway: CreditRecord, draft: PaymentDraft) {
    const { listDebts, showNotification, setConfirmDialog } = getShell();
    const debts = listDebts(layaway);
    const owed = sum(debts.map(getLayawayRemainingBalance));
    const amount = matchShownAmount(draft.amount, owed);
    if (amount > owed) {
      const limit = debts.length > 1 ? `lo que debe en total: ${formatMoney(owed)}` : "el saldo pendiente";
      return showNotification(`El abono no puede superar ${limit}.`, "error");
    }
    const customerName = firstText(layaway.customerName) || "Este cliente";
    setConfirmDialog({
      title: "Repartir el abono",
      msg: `${customerName} debe ${formatMoney(getLayawayRemainingBalance(layaway))} de este fiado y ${formatMoney(owed)} en total. ¿Repartir ${formatMoney(amount)} entre sus ${debts.length} fiados, del más antiguo al más nuevo?`,
      danger: false,
      async action() {
        if (await shareOut(debts, { ...draft, amount })) onTaken(layaway);
      },
    });
  }

  /** Returns false, after telling the person, when nothing was taken. */
  async function shareOut(debts: readonly CreditRecord[], { amount, paymentMethod, shiftId }: PaymentDraft) {
    const taken: TakenPayment[] = [];
    let rest = amount;
    for (const shown of debts) {
      // Somebody may have paid there since the question.
      const debt = getShell().findCredit(shown).layaway;
      const part = Math.min(rest, getLayawayRemainingBalance(debt));
      if (part === 0) continue;
      const draft = readPaymentDraft(debt, part) ?? { amount: part, type: "installment", note: "Abono a cuotas" };
      const payment = await take(debt, { ...draft, paymentMethod, shiftId });
      if (!payment) break;
      taken.push(payment);
      rest = subtractAmount(rest, part);
    }
    if (taken.length === 0) return false;
    const notice = `Abono repartido: ${formatMoney(subtractAmount(amount, rest))}`;
    if (rest === 0) tellTaken(notice, taken);
    else tellTaken(`${notice}. Falta registrar ${formatMoney(rest)}.`, taken, "warning");
    return true;
  }

  /** Returns false, after telling the person, when some of it stays. */
  async function undoPayments(payments: readonly TakenPayment[]): Promise<boolean> {
    const { showNotification } = getShell();
    for (const [place, taken] of payments.entries()) {
      if (await undoLayawayPayment(taken)) continue;
      const left = formatMoney(sum(payments.slice(place).map(({ payment }) => payment.amount)));
      if (place > 0) showNotification(`Solo se deshizo una parte del abono. Siguen registrados ${left}.`, "error");
      return false;
    }
    showNotification("Abono deshecho.");
    return true;
  }

  /** Removes the payment and restores the order's earlier state. */
  async function undoLayawayPayment({ credit: { layaway, relatedOrder }, payment }: TakenPayment): Promise<boolean> {
    // The next customer may be paying already. Their notice replaces the button, so it can't be pressed twice.
    while (running) await running.end;
    const shell = getShell();
    const { clientMutationId: paymentKey } = payment;
    const expected = withoutPayment(shell.findCredit(layaway).layaway, paymentKey);
    return run(expected, "No se pudo deshacer el abono", async () => {
      await removePayment(shell, layaway, payment, { paymentKey, orderStatus: toText(relatedOrder?.status) });
    });
  }

  async function deleteLayawayPayment(shown: CreditRecord, payment: LayawayPayment, paymentKey: string) {
    if (running || !shown.id) return false;
    const shell = getShell();
    const expected = withoutPayment(shell.findCredit(shown).layaway, paymentKey);
    return run(expected, "No se pudo eliminar el pago.", async () => {
      const removed = await removePayment(shell, shown, payment, { paymentKey });
      if (removed === "gone") throw new PaymentRefused("layaway-payment-already-removed");
      shell.showNotification(
        removed === "queued"
          ? "Pago eliminado. La sincronización quedó en cola."
          : "Pago eliminado y saldo actualizado.",
      );
    });
  }

  return {
    registerLayawayPayment,
    requestFullLayawayPayment(layaway: CreditRecord, manner: ChosenManner) {
      const amount = getLayawayRemainingBalance(layaway);
      if (amount === 0) return;
      const customerName = firstText(layaway.customerName) || "este cliente";
      getShell().setConfirmDialog({
        title: "Marcar fiado como pagado",
        msg: `Registrar pago total restánte por ${formatMoney(amount)} para ${customerName}?`,
        danger: false,
        action: () => registerLayawayPayment(layaway, { amount, type: "full", note: "Pago total", ...manner }),
      });
    },
    confirmDeleteLayawayPayment(layaway: CreditRecord, index: number) {
      const payment = listPayments(layaway)[index];
      if (!payment) return;
      const { setConfirmDialog, showNotification } = getShell();
      const amount = toAmount(payment.amount);
      if (amount === 0) {
        showNotification("No se pudo identificar el pago para eliminarlo.", "error");
        return;
      }
      // The list can change while somebody is thinking, so the payment is found by its key.
      const paymentKey = getLayawayPaymentKey(payment, index);
      setConfirmDialog({
        title: "Eliminar pago o abono",
        msg: `Se devolverán ${formatMoney(amount)} al saldo pendiente. Esta acción actualizará también el estado del pedido relacionado.`,
        action: () => deleteLayawayPayment(layaway, payment, paymentKey),
      });
    },
  };
}

const listPayments = ({ payments }: CreditRecord) => asArray(payments) as LayawayPayment[];

function withoutPayment(layaway: CreditRecord, paymentKey: string): CreditRecord {
  const position = findLayawayPayment(layaway, paymentKey);
  return { ...layaway, ...removeLayawayPayment(layaway, position, new Date().toISOString()) };
}

function buildPayment(
  layaway: CreditRecord,
  { amount, type, note, paymentMethod = "Efectivo", ...draft }: PaymentDraft,
  { receivedBy, transferAccount, ...shell }: CreditPaymentShell,
): LayawayPayment {
  const date = new Date().toISOString();
  const shiftId = draft.shiftId ?? shell.shiftId;
  return {
    clientMutationId: ["layaway-payment", layaway.id, digitsOnly(date), listPayments(layaway).length].join("-"),
    amount,
    date,
    type,
    note,
    receivedBy,
    ...describePaymentManner(paymentMethod, transferAccount),
    ...(shiftId && { shiftId }),
    installmentsCovered: type === "installment" ? splitInstallmentAmount(layaway, amount) : null,
  };
}

/** Refused by the cloud or by a rule: trying again would change nothing. */
class PaymentRefused extends Error {}

/**
 * Changes the payments in the cloud. Returns "unreachable" when the cloud certainly doesn't know of it, and
 * "unanswered" when it may. Pending changes are sent first, because the cloud's copy would otherwise replace payments
 * that it doesn't know.
 */
async function changeInCloud(
  shell: CreditPaymentShell,
  { layaway, relatedOrder }: Credit,
  change: Omit<PaymentChange, "layawayId" | "orderId">,
): Promise<LandedPayment | "unreachable" | "unanswered"> {
  if (isLayawayVoided(layaway.status, relatedOrder?.status)) throw new PaymentRefused("layaway-canceled");
  const isWaiting = [layaway, relatedOrder].some((record) => record && isLocallyDirtyRecord(record));
  if (isWaiting || !shell.canReachCloud()) return "unreachable";
  const landing = await changePaymentNow({
    layawayId: layaway.id,
    orderId: relatedOrder?.id ?? "",
    ...change,
  }).catch((error) => {
    if (isNetworkError(error)) return "unanswered" as const;
    throw error;
  });
  if (landing === "unanswered") return landing;
  if ("code" in landing) throw new PaymentRefused(landing.code);
  const { storeId } = layaway;
  shell.onCloudRecordsWritten("layaways", [{ storeId, ...landing.layaway, id: layaway.id }], "layaway-payment");
  if (landing.order) shell.onCloudRecordsWritten("orders", [{ storeId, ...landing.order, id: landing.orderId }]);
  return landing;
}

/** Removes the payment by its key, so that later payments by others stay. */
async function removePayment(
  shell: CreditPaymentShell,
  shown: CreditRecord,
  removedPayment: LayawayPayment,
  change: Pick<PaymentChange, "orderStatus" | "paymentKey">,
): Promise<"removed" | "gone" | "queued"> {
  const credit = shell.findCredit(shown);
  const landed = await changeInCloud(shell, credit, change);
  if (typeof landed !== "string") return landed.deduplicated ? "gone" : "removed";
  await shell.onSaveLocalLayawayPaymentRemoval({ ...credit, ...change, removedPayment });
  return "queued";
}
