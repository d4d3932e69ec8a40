import { useState } from "react";
import { generateShortId } from "../../core/rules/codes";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import type { CustomerWords } from "../screen/customerWords";
import { type CustomerForm, customerFormats, readCustomerForm } from "./customerForm";
import { saveCustomerEdit } from "./saveCustomerEdit";

interface CustomerEditDialogProps {
  shell: CustomersShell;
  words: CustomerWords;
  /** As it is stored. */
  customer: CustomerRecord;
  onClose: () => void;
}

export function CustomerEditDialog({ shell, words, customer, onClose }: CustomerEditDialogProps) {
  const { restaurantMode } = shell;
  // What somebody else corrects meanwhile isn't changed back.
  const [shown] = useState(customer);
  const [form, setForm] = useState(() => readCustomerForm(shown, restaurantMode));
  const [requestId] = useState(generateShortId);
  const [isSaving, setIsSaving] = useState(false);
  const submit = async () => {
    if (isSaving) return;
    setIsSaving(true);
    const edit = { shown, typed: form, requestId };
    const isDone = await saveCustomerEdit(shell, edit).finally(() => setIsSaving(false));
    if (isDone) onClose();
  };
  const fill = (id: keyof CustomerForm) => ({
    id: `crm-customer-${id}`,
    value: form[id],
    autoComplete: "off",
    onChange: ({ target }: { target: { value: string } }) =>
      setForm({ ...form, [id]: customerFormats[id]?.(target.value) ?? target.value }),
  });
  return (
    <QuorviModal
      isOpen
      title={`Editar ${words.one}`}
      backLayerPriority={910}
      mobileFull
      keyboardAware
      onClose={onClose}
    >
      <form
        data-quorvi-update-block="true"
        onSubmit={(event) => {
          event.preventDefault();
          void submit();
        }}
        className="flex flex-col gap-4"
      >
        <QuorviTextField label="Nombre" required {...fill("name")} />
        <div className="grid gap-3 sm:grid-cols-2">
          <QuorviTextField
            label={restaurantMode ? "Teléfono (opcional)" : "Teléfono"}
            type="tel"
            required={!restaurantMode}
            {...fill("phone")}
          />
          <QuorviTextField
            label={restaurantMode ? "Documento (opcional)" : "Cédula"}
            inputMode="numeric"
            required={!restaurantMode}
            {...fill("document")}
          />
        </div>
        <QuorviTextField label="Correo" type="email" {...fill("email")} />
        <QuorviTextField label="Dirección completa" {...fill("address")} />
        <QuorviTextField label="Barrio" {...fill("neighborhood")} />
        <div className="grid gap-3 sm:grid-cols-2">
          <QuorviTextField label="Ciudad" {...fill("city")} />
          <QuorviTextField label="Departamento" {...fill("department")} />
        </div>
        <QuorviPrimaryButton type="submit" loading={isSaving} className="w-full">
          Guardar Cambios
        </QuorviPrimaryButton>
      </form>
    </QuorviModal>
  );
}
