import { useMemo, useState } from "react";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { DebtContactFields, DebtPanel } from "../debtPanel";
import { saveDebtContact } from "../operations/saveDebtContact";
import { emptyDebtContact } from "../records/debtForms";
import { groupDebtsByContact } from "../records/debtSummaries";
import { ContactFields } from "./ContactFields";
import { CONTACT_LAYER, countCredits } from "./contactTexts";

interface ContactPickerProps {
  panel: DebtPanel;
  /** Receives empty fields when the person chooses nobody. */
  onChoose: (contact: DebtContactFields) => void;
  onClose: () => void;
}

/** Chooses a contact of another debt, or adds a new one. The store's customers are a separate list. */
export function ContactPicker({ panel, onChoose, onClose }: ContactPickerProps) {
  const known = useMemo(() => groupDebtsByContact(panel.records), [panel.records]);
  const [typed, setTyped] = useState(emptyDebtContact);
  const choose = (contact: DebtContactFields | null) => {
    if (!contact) return;
    onChoose(contact);
    onClose();
  };
  return (
    <FormDialog
      tellsFaults
      {...CONTACT_LAYER}
      title="Asignar contacto"
      maxWidth="sm:max-w-md"
      cancelLabel="Sin contacto"
      submitLabel="Crear y asignar"
      onCancel={() => choose(emptyDebtContact)}
      onSubmit={() => choose(saveDebtContact(panel, typed))}
      onClose={onClose}
    >
      {known.length > 0 && (
        <section aria-label="Contactos existentes">
          <h3 className="mb-2 font-semibold">Contactos existentes</h3>
          <ul className="-mx-1 max-h-60 overflow-y-auto px-1">
            {known.map((contact) => (
              <li key={contact.id} className="border-line border-b">
                <button
                  type="button"
                  onClick={() => choose(contact)}
                  className="min-h-14 w-full px-2 py-1.5 text-left hover:bg-surface-2"
                >
                  <span className="block font-medium">{contact.name}</span>
                  <span className="block text-muted text-small">
                    {contact.phone || countCredits(contact.records.length)}
                  </span>
                </button>
              </li>
            ))}
          </ul>
        </section>
      )}
      <ContactFields title="Crear nuevo contacto" contact={typed} onChange={setTyped} />
    </FormDialog>
  );
}
