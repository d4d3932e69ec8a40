/*
 * Decides what saving the debt form means. A new debt is checked, built and put in front of the
 * book's records. For an existing one, an unchanged snapshot leads to changeContact, which touches
 * only the contact and keeps the payments; any other change builds a fresh record and asks for
 * confirmation before persistDebtReset replaces the old one. Each successful save ends in finish,
 * which closes the form and opens the debt's detail.
 */
import type { DebtPanel } from "../debtPanel";
import { toDebtAmount, toDebtCount } from "../records/debtAmounts";
import { type DebtForm, hasDebtContactChanged, pickDebtContactFields } from "../records/debtForms";
import { debtFinanceApplications } from "../records/debtOptions";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { createRevision, findDebt, replaceDebt } from "./bookedDebts";
import { takeEditSnapshot } from "./openDebtEditor";
import { listDebtFinances } from "./paymentFinances";
import { persistDebtReset } from "./persistDebtReset";

/** Creates a debt or changes one. A changed contact is saved at once; changed conditions begin the debt anew. */
export function submitDebtForm(panel: DebtPanel, form: DebtForm, editSnapshot = ""): void {
  const { shell, book } = panel;
  const existing = form.id ? findDebt(book, form.id) : undefined;
  // Comes before the checks of the form, so a contact can be saved without judging the conditions
  // again.
  if (existing && editSnapshot === takeEditSnapshot(form)) {
    changeContact(panel, existing, form);
    return;
  }
  const refusal = findRefusal(form);
  if (refusal) {
    shell.showNotification(refusal, "error");
    return;
  }
  const record = buildDebt(form, existing, shell.activeStoreId);
  // Nothing is stored yet at this point: the new record only waits in the dialog's action, and
  // cancelling leaves the debt as it was.
  if (existing) askToReset(panel, existing, record);
  else if (book.commit([record, ...book.getRecords()])) {
    finish(panel, record, record.direction === "charge" ? "Cobro creado." : "Deuda creada.");
  }
}

function finish({ shell, show }: DebtPanel, { id }: FinanceDebtRecord, message: string): void {
  show({ form: "", detailId: id });
  shell.showNotification(message);
}

function changeContact(panel: DebtPanel, existing: FinanceDebtRecord, form: DebtForm): void {
  if (!hasDebtContactChanged(existing, form)) {
    panel.show({ form: "" });
    panel.shell.showNotification("No hay cambios por guardar.");
    return;
  }
  // The contact's fields are laid over the existing record, so its balance, payments and increases
  // stay. The new revision marks the record as changed.
  if (!replaceDebt(panel.book, { ...existing, ...pickDebtContactFields(form), ...createRevision() })) return;
  const kind = existing.direction === "charge" ? "cobro" : "credito";
  finish(panel, existing, `Contacto asignado sin reiniciar el ${kind}.`);
}

/** The number of installments, and how many of them were paid before the debt was recorded here. */
function countInstallments({ id, mode, installmentsEnabled, ...typed }: DebtForm): { total: number; paid: number } {
  // Paid installments count only for a new debt with interest, and never exceed the total: 12 in
  // total and 15 paid gives 12 paid. A debt that has an id begins anew with none paid.
  if (mode === "credit") {
    const total = Math.max(1, toDebtCount(typed.totalInstallments));
    return { total, paid: id ? 0 : Math.min(total, toDebtCount(typed.paidInstallments)) };
  }
  return { total: installmentsEnabled ? Math.max(1, toDebtCount(typed.remainingInstallments)) : 0, paid: 0 };
}

/**
 * Returns the first reason against saving, or undefined when the form can be saved. Terms come
 * first, then insurance, then finances.
 */
function findRefusal(form: DebtForm): string | undefined {
  const hasInstallments = form.mode === "credit" || form.installmentsEnabled;
  // In a loan with interest, the installment follows from the other conditions.
  const isInstallmentMissing = form.mode === "simple" && hasInstallments && !toDebtAmount(form.installmentAmount);
  // Can be true for a simple debt without installments too, which is why it only counts together
  // with hasInstallments.
  const isCountMissing = !toDebtCount(form.mode === "credit" ? form.totalInstallments : form.remainingInstallments);
  const lacksTerms = isInstallmentMissing || (hasInstallments && isCountMissing);
  if (!toDebtAmount(form.principal) || !form.name.trim() || lacksTerms) {
    return hasInstallments ? "Completa nombre, valor y cuotas." : "Completa nombre y valor.";
  }
  const insuranceRate = toDebtAmount(form.insuranceRate);
  // The rate matters only in this mode. 0 is refused, while 100 is still accepted.
  if (form.insuranceMode === "balance_percent" && (insuranceRate <= 0 || insuranceRate > 100)) {
    return "El porcentaje del seguro debe ser mayor que 0 y maximo 100.";
  }
  // Looks at own keys only, so a name that every object inherits, such as "toString", doesn't pass
  // as an option.
  if (form.affectsFinance && !Object.hasOwn(debtFinanceApplications, form.financeApplication)) {
    return "Selecciona como debe afectar finanzas.";
  }
  return undefined;
}

function buildDebt(form: DebtForm, existing: FinanceDebtRecord | undefined, storeId: string): FinanceDebtRecord {
  // Taken once, so that the creation, update and reset times of the record are the same moment.
  const revision = createRevision();
  const principal = toDebtAmount(form.principal);
  const { total, paid } = countInstallments(form);
  return normalizeFinanceDebt(
    {
      ...form,
      principal,
      initialBalance: principal,
      currentBalance: principal,
      // The same values from which the form has drawn its preview.
      totalInstallments: total,
      paidInstallments: paid,
      remainingInstallments: Math.max(0, total - paid),
      startDate: toNoon(form.startDate),
      nextDueDate: toNoon(form.nextDueDate),
      ...revision,
      createdAt: revision.updatedAt,
      resetCount: existing ? existing.resetCount + 1 : 0,
      lastResetAt: existing ? revision.updatedAt : "",
    },
    storeId,
  );
}

/** Noon of the chosen day, so that no time zone turns it into another day. */
const toNoon = (date: string): string => (date ? new Date(`${date}T12:00:00`) : new Date()).toISOString();

/**
 * Tells the person how many payments, increases and finance records the reset removes, and resets
 * only after confirmation.
 */
function askToReset(panel: DebtPanel, existing: FinanceDebtRecord, record: FinanceDebtRecord): void {
  const { shell } = panel;
  const kind = record.direction === "charge" ? "cobro" : "credito";
  const title = kind === "cobro" ? "Cobro" : "Credito";
  const finances = listDebtFinances(shell.storeFinances, existing.id).length;
  shell.setConfirmDialog({
    title: `Reiniciar ${kind}`,
    msg:
      `Para aplicar estos cambios Quorvi debe crear nuevamente el ${kind} con las condiciones nuevas. ` +
      `Se eliminaran ${existing.payments.length} pago(s) aplicado(s), ` +
      `${existing.balanceAdjustments.length} aumento(s) de saldo y ${finances} movimiento(s) financiero(s) ` +
      "relacionado(s). El saldo y las cuotas empezaran de cero.",
    confirmText: "Reiniciar y guardar",
    cancelText: "Seguir editando",
    waitSeconds: 2,
    keepOpenWhileRunning: true,
    action: async () => {
      try {
        await persistDebtReset(panel, record);
        finish(panel, record, `${title} reiniciado con las nuevas condiciones.`);
      } catch (error) {
        // Reached when the book rejects the reset. A rejection while the device's finance records
        // are updated doesn't get here, because persistDebtReset only logs it and the reset counts
        // as done. The form isn't closed on failure, so the typed conditions remain for another
        // try.
        console.error("No se pudo reiniciar deuda/cobro:", error);
        shell.showNotification("No se pudo reiniciar el registro. No se aplicaron cambios.", "error");
      }
    },
  });
}
