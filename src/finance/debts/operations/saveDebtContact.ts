import { generateShortId } from "../../../core/rules/codes";
import { firstText } from "../../../core/rules/text";
import type { DebtContactFields, DebtPanel } from "../debtPanel";
import { pickDebtContactFields } from "../records/debtForms";
import { groupDebtsByContact } from "../records/debtSummaries";
import { createRevision } from "./bookedDebts";

/**
 * Returns the contact as it was saved, or null while it has no name or the device has no room. A new contact is stored
 * once a debt is saved with it; one that was opened to be edited changes in all of its debts.
 */
export function saveDebtContact(
  { shell, book }: Pick<DebtPanel, "shell" | "book">,
  typed: DebtContactFields,
  opened?: DebtContactFields,
): DebtContactFields | null {
  const contact = opened ? { ...typed, ...readCorrections(book, typed, opened) } : typed;
  const fields = pickDebtContactFields({
    contactId: firstText(contact.id, `debt-contact-${generateShortId()}`),
    contactName: contact.name,
    contactPhone: contact.phone,
    contactEmail: contact.email,
    contactDocument: contact.document,
  });
  if (!fields.contactName) {
    shell.showNotification("Escribe el nombre del contacto.", "error");
    return null;
  }
  if (opened) {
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

/** What another device may have corrected since: the fields that nobody has touched here, as they are by now. */
function readCorrections(
  book: DebtPanel["book"],
  typed: DebtContactFields,
  opened: DebtContactFields,
): Partial<DebtContactFields> {
  const present = groupDebtsByContact(book.getRecords()).find(({ id }) => id === opened.id);
  const untouched = DETAILS.filter((field) => typed[field] === opened[field]);
  return present ? Object.fromEntries(untouched.map((field) => [field, present[field]])) : {};
}

const DETAILS = ["name", "phone", "email", "document"] as const;
