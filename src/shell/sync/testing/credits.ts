import type { SplitPaymentMethod } from "../../../core/rules/methodNames";
import { createPaymentActions, type PaymentDraft } from "../../../customers/credit/paymentActions";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import type { Notification } from "../../../ui/feedback/notification";
import { getCreditPaymentShell } from "../../actions/creditPayments";
import { useCollections } from "../../state/collections";
import { findTurn } from "./counter";

/** What whoever stands before the page of store credit hears, is asked, and can take back. */
interface Page {
  notice: string;
  question?: ConfirmRequest;
  undo?: Notification["action"];
  lastPaymentId: string;
  /** The account that the till uses for transfers. */
  transferTo: string;
}

const page: Page = { notice: "", lastPaymentId: "", transferTo: "" };

const actions = createPaymentActions(
  () => ({
    ...getCreditPaymentShell(),
    shiftId: findTurn()?.id,
    transferAccount: { id: page.transferTo, name: page.transferTo },
    canReachCloud: () => navigator.onLine,
    showNotification(text, _type, undo) {
      Object.assign(page, { notice: text, undo });
    },
    setConfirmDialog(question) {
      page.question = question;
    },
  }),
  { showExpected() {}, onTaken() {} },
);

/** What became of a payment, in the words that the person hears. */
export interface PaymentAnswer {
  notice: string;
  paymentId: string;
}

const findLayaway = (layawayId: string) => useCollections.getState().layaways.find(({ id }) => id === layawayId);

const listPaymentIds = (layawayId: string) =>
  ((findLayaway(layawayId)?.payments ?? []) as { clientMutationId: string }[]).map(
    (payment) => payment.clientMutationId,
  );

/** How money comes into an account. In cash, where none is named. */
export function findMethodOf(account: string): SplitPaymentMethod {
  if (account === "card") return "Tarjeta";
  return account ? "Transferencia" : "Efectivo";
}

/** Takes a payment in cash, or into that account. */
export async function registerPayment(layawayId: string, draft: PaymentDraft, account = ""): Promise<PaymentAnswer> {
  const layaway = findLayaway(layawayId);
  page.transferTo = account;
  const paymentMethod = findMethodOf(account);
  page.notice = "";
  const isTaken = layaway && (await actions.registerLayawayPayment(layaway, { ...draft, paymentMethod }));
  const paymentId = isTaken ? (listPaymentIds(layawayId).at(-1) ?? "") : "";
  // Whoever is only asked whether to share it out still has the last payment's notice before them.
  if (paymentId) page.lastPaymentId = paymentId;
  return { notice: page.notice, paymentId };
}

/** Presses the button beside the last notice, where there is one. */
export async function undoLastPayment(): Promise<PaymentAnswer> {
  const { undo, lastPaymentId: paymentId } = page;
  if (!undo) return { notice: "", paymentId: "" };
  await undo.onClick();
  return { notice: page.notice, paymentId };
}

export async function deletePayment(layawayId: string, index: number): Promise<PaymentAnswer> {
  const layaway = findLayaway(layawayId);
  const paymentId = listPaymentIds(layawayId)[index] ?? "";
  if (!layaway || !paymentId) return { notice: "", paymentId };
  actions.confirmDeleteLayawayPayment(layaway, index);
  await page.question?.action?.();
  return { notice: page.notice, paymentId };
}
