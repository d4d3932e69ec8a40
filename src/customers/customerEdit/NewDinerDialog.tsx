/*
 * Collects a name and optional contact data for a new diner and passes them to `registerDiner`,
 * which checks, looks for a known diner and saves. The typed values, the id and the saving flag
 * live in this component. A diner that comes back goes to `onRegistered`; after a null the dialog
 * stays as it is, with the values still in place for another try.
 */
import { useState } from "react";
import { generateShortId } from "../../core/rules/codes";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { FormDialog } from "../../ui/modal/FormDialog";
import type { QuorviModalProps } from "../../ui/modal/QuorviModal";
import { type CustomerContact, createEmptyCustomerContact } from "../customerList";
import type { CustomerRecord } from "../customerRecord";
import { customerFormats } from "./customerForm";
import { type DinerShell, registerDiner } from "./registerDiner";

/**
 * These settings are spread after the dialog's own, so a `backLayerPriority` given by the caller
 * replaces 920.
 */
interface NewDinerDialogProps extends Pick<QuorviModalProps, "zIndex" | "backLayerPriority"> {
  shell: DinerShell;
  /** Also called with a diner who was known already. */
  onRegistered: (diner: CustomerRecord) => void;
  onClose: () => void;
}

/** Registers somebody who sits at a table. */
export function NewDinerDialog({ shell, onRegistered, onClose, ...layer }: NewDinerDialogProps) {
  const [form, setForm] = useState(createEmptyCustomerContact);
  // The initializer runs once per mount, so a retry sends the same id. Calling `generateShortId`
  // in the body would make a new one on each render.
  const [id] = useState(generateShortId);
  const [isSaving, setIsSaving] = useState(false);
  const submit = async () => {
    if (isSaving) return;
    setIsSaving(true);
    // `finally` frees the form whether a diner, null or an error comes back. Until then closing is
    // refused too.
    const diner = await registerDiner(shell, form, id).finally(() => setIsSaving(false));
    // Null means that the person has already been told why. After a success, `onClose` isn't
    // called here, so closing is up to the caller.
    if (diner) onRegistered(diner);
  };
  const fill = (field: keyof CustomerContact) => ({
    id: `crm-new-diner-${field}`,
    value: form[field],
    autoComplete: "off",
    // `??` keeps an empty result of a format: a phone typed as "a" becomes "" and doesn't fall
    // back to the raw text.
    onChange: ({ target }: { target: { value: string } }) =>
      setForm({ ...form, [field]: customerFormats[field]?.(target.value) ?? target.value }),
  });
  return (
    <FormDialog
      tellsFaults
      title="Nuevo comensal"
      submitLabel="Registrar comensal"
      canSubmit={form.name.trim() !== ""}
      isSaving={isSaving}
      hideCloseButton={isSaving}
      closeOnBackdrop={!isSaving}
      backLayerId="crm:new-diner"
      backLayerLabel="Nuevo comensal"
      backLayerPriority={920}
      {...layer}
      mobileFull
      keyboardAware
      onSubmit={submit}
      onClose={() => !isSaving && onClose()}
    >
      <div className="rounded-control bg-surface-2 px-3 py-2">
        <p className="font-medium">Crea una ficha útil desde el primer servicio.</p>
        <p className="text-muted text-small">
          Solo el nombre es obligatorio. Agrega teléfono, documento o correo cuando el comensal quiera compartirlos.
        </p>
      </div>
      <QuorviTextField
        label="Nombre completo"
        required
        autoFocus
        maxLength={100}
        placeholder="Laura Gómez"
        {...fill("name")}
      />
      <QuorviTextField
        label="Teléfono (opcional)"
        type="tel"
        maxLength={40}
        placeholder="Número de contacto"
        {...fill("phone")}
      />
      <QuorviTextField
        label="Documento (opcional)"
        inputMode="numeric"
        maxLength={80}
        placeholder="Cédula o identificación"
        {...fill("document")}
      />
      <QuorviTextField
        label="Correo (opcional)"
        type="email"
        maxLength={160}
        placeholder="laura@correo.co"
        {...fill("email")}
      />
    </FormDialog>
  );
}
