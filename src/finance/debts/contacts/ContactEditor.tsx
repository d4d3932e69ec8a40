import { useState } from "react";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { DebtContactFields, DebtPanel } from "../debtPanel";
import { saveDebtContact } from "../operations/saveDebtContact";
import { ContactFields } from "./ContactFields";
import { CONTACT_LAYER } from "./contactTexts";

interface ContactEditorProps {
  panel: DebtPanel;
  contact: DebtContactFields;
  onClose: () => void;
}

/** Edits a contact in all of their debts at once. */
export function ContactEditor({ panel, contact, onClose }: ContactEditorProps) {
  const [opened] = useState(contact);
  const [typed, setTyped] = useState(opened);
  return (
    <FormDialog
      tellsFaults
      {...CONTACT_LAYER}
      title="Editar contacto"
      maxWidth="sm:max-w-md"
      submitLabel="Guardar contacto"
      onSubmit={() => {
        if (saveDebtContact(panel, typed, opened)) onClose();
      }}
      onClose={onClose}
    >
      <ContactFields title="Datos del contacto" contact={typed} onChange={setTyped} />
    </FormDialog>
  );
}
