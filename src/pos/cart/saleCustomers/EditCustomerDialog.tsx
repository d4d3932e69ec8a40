import { useState } from "react";
import { useCustomerForm } from "../../../customers/customerEdit/useCustomerForm";
import { isPublicFormRecord } from "../../../sales/inbox/catalogInbox";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { mayApproveDiscounts } from "../../sale/posDerived";
import { usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { findLoadedBuyer } from "./buyerEdit";
import { findCustomerToEdit, submitCustomerEdit } from "./customerEdit";

/** Corrects the customer of the sale, without leaving it. */
export function EditCustomerDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const mayIdentify = usePosShell(({ settings }) => mayApproveDiscounts(settings));
  const [buyer] = useState(() => findLoadedBuyer(stores.sale.getState(), stores.shell.getState()));
  const { fill, submit, close, isSaving } = useCustomerForm({
    idPrefix: "pos-client",
    restaurantMode,
    onClose,
    findCustomer: () => findCustomerToEdit(stores),
    save: (edit) => submitCustomerEdit(stores, edit),
  });
  const needsNumbers = !restaurantMode && !buyer;
  const optional = needsNumbers ? "" : " (opcional)";
  const who = restaurantMode ? "comensal" : "cliente";
  const title = buyer
    ? `Editar datos del ${isPublicFormRecord(buyer) ? "formulario" : "pedido"}`
    : `Editar ${who} desde caja`;
  return (
    <FormDialog
      title={title}
      backLayerId="pos:client-edit"
      backLayerLabel={title}
      backLayerPriority={900}
      mobileFull
      keyboardAware
      isSaving={isSaving}
      onSubmit={submit}
      onClose={close}
    >
      <QuorviTextField label="Nombre" required autoFocus {...fill("name")} />
      <div className="grid grid-cols-2 gap-3">
        <QuorviTextField label={`Teléfono${optional}`} type="tel" required={needsNumbers} {...fill("phone")} />
        <QuorviTextField
          label={`Cédula${optional}`}
          inputMode="numeric"
          required={needsNumbers}
          {...fill("document")}
        />
      </div>
      <QuorviTextField label="Correo" type="email" {...fill("email")} />
      <QuorviTextField label="Dirección completa" {...fill("address")} />
      <div className="grid grid-cols-2 gap-3 sm:grid-cols-3">
        <QuorviTextField label="Barrio" className="max-sm:col-span-2" {...fill("neighborhood")} />
        <QuorviTextField label="Ciudad" {...fill("city")} />
        <QuorviTextField label="Departamento" {...fill("department")} />
      </div>
      {buyer && (
        <p className="rounded-control bg-surface-2 px-3 py-2 text-muted text-small">
          Estos cambios se guardan únicamente en este dispositivo para el formulario o pedido cargado. No se creará ni
          modificará un cliente.
        </p>
      )}
      {!buyer && !mayIdentify && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
          Si intentas cambiar nombre, cédula o teléfono de{" "}
          {restaurantMode ? "un comensal existente" : "un cliente antiguo"}, se enviará autorización al administrador.
        </p>
      )}
    </FormDialog>
  );
}
