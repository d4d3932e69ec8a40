import { Finding } from "../reviewEditor/InvoiceFindings";
import type { InvoiceScannerPanelProps } from "../scannerPanel";
import type { InvoiceScannerPanelTexts } from "../scannerTexts";
import { type ApplicationField, findOpenPoint, type InvoiceToApply, isSupplierOnItsWay } from "./applyInvoice";
import type { OpenQuestion } from "./lineAssociation";

/** The ids of the elements where each open question is answered. */
export const getAssociationCardId = (index: number) => `invoice-association-${index}`;
export const APPLICATION_FIELDS_ID = "invoice-application";

interface OpenPointProps {
  invoice: InvoiceToApply;
  shell: InvoiceScannerPanelProps;
  texts: InvoiceScannerPanelTexts;
}

/** Tells what is still missing and links to it, since it may be a hundred products further up. */
export function OpenPoint({ invoice, shell, texts }: OpenPointProps) {
  const open = findOpenPoint(invoice, shell.inventory);
  const look = { severity: "warning", className: "col-span-2" } as const;
  if (!open) {
    return isSupplierOnItsWay(invoice, shell.suppliers) && <Finding {...look} message="Guardando el proveedor..." />;
  }
  if ("field" in open) {
    const messages: Record<ApplicationField, string> = {
      supplierId: "Elige un proveedor.",
      dueDate: "Escribe la fecha de vencimiento de la deuda.",
      reconcileTargetId: `Falta el ${texts.targetIdLabel}.`,
    };
    return <Finding {...look} message={messages[open.field]} fieldId={APPLICATION_FIELDS_ID} />;
  }
  const { index, question } = open;
  const messages: Record<OpenQuestion, string> = {
    product: texts.itemPickerPlaceholder,
    part: "Confirma la variante",
    association: "Confirmar asociacion",
    codes: texts.exactCodeConfirmation,
  };
  const name = invoice.reviewed.lines[index]?.description || texts.itemFallback(index + 1);
  return <Finding {...look} message={`${name}: ${messages[question]}`} fieldId={getAssociationCardId(index)} />;
}
