/*
 * Shows the edit form for one stored customer and leaves its state to `useCustomerForm`. The hook
 * supplies the value bindings through `fill`, and `submit` leads to `saveCustomerEdit` with the
 * shell that was passed in. Restaurant mode goes to the hook and also decides here which fields
 * are required.
 */
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import type { CustomerWords } from "../screen/customerWords";
import { saveCustomerEdit } from "./saveCustomerEdit";
import { useCustomerForm } from "./useCustomerForm";

interface CustomerEditDialogProps {
  shell: CustomersShell;
  words: CustomerWords;
  /** The stored record. */
  customer: CustomerRecord;
  onClose: () => void;
}

export function CustomerEditDialog({ shell, words, customer, onClose }: CustomerEditDialogProps) {
  // In restaurants a guest may give neither phone nor document, so both labels say optional and
  // `required` is dropped. Elsewhere the form asks for both.
  const { restaurantMode } = shell;
  const { fill, submit, close, isSaving } = useCustomerForm({
    idPrefix: "crm-customer",
    restaurantMode,
    onClose,
    // The record is already at hand as a prop, so there is nothing to look up.
    findCustomer: () => customer,
    save: (edit) => saveCustomerEdit(shell, edit),
  });
  // Closing the modal goes through the hook's `close`, which was given `onClose`, and not straight
  // to the caller.
  return (
    <QuorviModal isOpen title={`Editar ${words.one}`} backLayerPriority={910} mobileFull keyboardAware onClose={close}>
      <CheckedForm onSubmit={submit} className="flex flex-col gap-4">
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
      </CheckedForm>
    </QuorviModal>
  );
}
