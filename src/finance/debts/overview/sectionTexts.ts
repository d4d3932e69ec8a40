/*
 * Holds the Spanish wording of the debts screens in two groups with the same keys, so that a
 * caller can pick a group by section and read it without asking which one it got. A function
 * beside the texts lists the two sections as options for a chooser, with labels that depend on the
 * shell's mode.
 */
import type { DebtSection, DebtShell } from "../debtPanel";
import { debtSections } from "../records/debtOptions";

/** The texts for what the store owes, and for what it is owed. */
export const debtSectionTexts = {
  debts: {
    total: "Total adeudado",
    next: "Proxima cuota",
    createFirst: "Crea una deuda",
    create: "Crear deuda",
    upcoming: "Proximas a pagar",
    balance: "Saldo capital",
    pay: "Pagar",
    payPart: "Realizar abono",
    none: "No hay deudas registradas.",
    simple: "Deuda simple",
    free: "Deuda libre",
    list: "Ver deudas",
    settled: "Pagada",
    reading: "Cargando deudas...",
  },
  charges: {
    total: "Total por cobrar",
    next: "Proximo cobro",
    createFirst: "Crea un cobro",
    create: "Crear cobro",
    upcoming: "Proximas a cobrar",
    balance: "Saldo por cobrar",
    pay: "Recibir",
    payPart: "Recibir abono",
    none: "No hay cobros registrados.",
    simple: "Cobro simple",
    free: "Cobro libre",
    list: "Ver cobros",
    settled: "Recibido",
    reading: "Cargando cobros...",
  },
};

export function listSectionOptions({ restaurantMode }: DebtShell): { value: DebtSection; label: string }[] {
  // Either source must offer both a debts and a charges label, because the list below reads the
  // two keys from whichever was picked.
  const labels = restaurantMode ? { debts: "Deudas del negocio", charges: "Cuentas por cobrar" } : debtSections;
  return [
    { value: "debts", label: labels.debts },
    { value: "charges", label: labels.charges },
  ];
}
