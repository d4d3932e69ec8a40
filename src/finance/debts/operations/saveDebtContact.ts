import { generateShortId } from "../../../core/rules/codes";
import { firstText } from "../../../core/rules/text";
import type { DebtContactFields, DebtPanel } from "../debtPanel";
import { pickDebtContactFields } from "../records/debtForms";
import { createRevision } from "./bookedDebts";

/**
 * Returns the contact as it was saved, or null while it has no name or the device has no room. A new contact is stored
 * once a debt is saved with it; an edited one changes in all of its debts.
 */
export function saveDebtContact(
  { shell, book }: Pick<DebtPanel, "shell" | "book">,
  typed: DebtContactFields,
  mode: "create" | "edit",
): DebtContactFields | null {
  const fields = pickDebtContactFields({
    contactId: firstText(typed.id, `debt-contact-${generateShortId()}`),
    contactName: typed.name,
    contactPhone: typed.phone,
    contactEmail: typed.email,
    contactDocument: typed.document,
  });
  if (!fields.contactName) {
    shell.showNotification("Escribe el nombre del contacto.", "error");
    return null;
  }
  if (mode === "edit") {
    const records = book
      .getRecords()
      .map((record) =>
        record.contactId === fields.contactId ? { ...record, ...fields, ...createRevision() } : record,
      );
    if (!book.commit(records)) return null;
    shell.showNotification("Contacto actualizado en todos sus creditos.");
  }
  return {
    id: fields.contactId,
    name: fields.contactName,
    phone: fields.contactPhone,
    email: fields.contactEmail,
    document: fields.contactDocument,
  };
}
