import type { DebtForm } from "../records/debtForms";

/** Handed to every part of the form. */
export interface DebtFormPart {
  form: DebtForm;
  change: (fields: Partial<DebtForm>) => void;
}

/** The labels of the same fields, for what the store owes and for what it is owed. */
export const debtFormTexts = {
  debt: {
    create: "Crear deuda",
    edit: "Editar deuda",
    save: "Guardar deuda",
    name: "Nombre de la deuda",
    simplePrincipal: "Valor restante",
    dueDate: "Fecha de pago",
    paid: "Cuotas pagas",
    alreadyPaid: "Cuotas ya pagas",
    affectsFinance: "Esta deuda debe afectar finanzas de Quorvi",
    affectsFinanceHelp: "Si lo apagas, Quorvi solo lleva el control de pagos y no descontara capital ni ganancias.",
    application: "Los pagos se descontaran de",
  },
  charge: {
    create: "Crear cobro",
    edit: "Editar cobro",
    save: "Guardar cobro",
    name: "Nombre del cobro",
    simplePrincipal: "Valor por cobrar",
    dueDate: "Fecha de cobro",
    paid: "Cuotas cobradas",
    alreadyPaid: "Cuotas ya cobradas",
    affectsFinance: "Este cobro debe entrar a finanzas de Quorvi",
    affectsFinanceHelp:
      "Si lo apagas, Quorvi solo lleva el control de cuotas recibidas y no preguntara destino financiero.",
    application: "Los cobros entraran a",
  },
};
