import { Plus } from "lucide-react";
import { useState } from "react";
import { type CustomerFormConfig, serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { useTouchReorder } from "../../ui/gestures/useTouchReorder";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import {
  addCustomerFormField,
  closeCustomerFormDraft,
  moveCustomerFormField,
  openCustomerFormDraft,
  removeCustomerFormField,
  updateCustomerFormField,
} from "./customerFormDraft";
import { FormFieldCard } from "./FormFieldCard";

interface CustomerFormEditorProps {
  /** The form from the store's record. */
  stored: unknown;
  /** Saves the form. Returns false if that failed, after telling the person why. */
  save: (form: CustomerFormConfig, before: CustomerFormConfig) => Promise<boolean>;
  onClose: () => void;
}

const FIELD_LIST = "public-customer-form-fields";

/** The editor for the form in which buyers enter their data. Changes take effect when they are saved. */
export default function CustomerFormEditor({ stored, save, onClose }: CustomerFormEditorProps) {
  // The form is kept as it was when the editor opened, because somebody else may save it meanwhile.
  const [before] = useState(() => serializePublicCustomerFormConfig(stored));
  const [draft, setDraft] = useState(() => openCustomerFormDraft(before));
  const [addedId, setAddedId] = useState("");
  const [openId, setOpenId] = useState("");
  const { getItemProps, getHandleProps } = useTouchReorder({
    listId: FIELD_LIST,
    axis: "y",
    onMove: (id, target) => setDraft((current) => moveCustomerFormField(current, id, target)),
  });
  const addField = () => {
    const added = addCustomerFormField(draft);
    setDraft(added);
    const id = added.fields.at(-1)?.id ?? "";
    setAddedId(id);
    setOpenId(id);
  };
  return (
    <SavingFormDialog
      title="Editar formulario publico"
      maxWidth="sm:max-w-3xl"
      mobileFull
      backLayerId="catalog:customer-form"
      submitLabel="Guardar formulario"
      savingLabel="Guardando..."
      save={async () => {
        if (await save(closeCustomerFormDraft(draft), before)) onClose();
      }}
      onClose={onClose}
    >
      <p className="rounded-control bg-surface-2 px-3 py-2 text-muted text-small">
        Nombre y telefono siempre quedan visibles. Los demas campos predeterminados pueden ocultarse, pero no editarse
        ni borrarse. Los campos personalizados aceptan espacios, comas, signos y opciones tipo checklist.
      </p>
      <QuorviSwitch
        label="Selector de productos en formulario"
        description="Permite que el cliente seleccione productos disponibles antes de enviar sus datos. Los precios y existencias se validan al cargarlo en caja."
        checked={draft.productSelectorEnabled}
        onChange={({ target }) => setDraft({ ...draft, productSelectorEnabled: target.checked })}
      />
      <ul data-quorvi-reorder-scroll={FIELD_LIST} className="flex flex-col gap-2">
        {draft.fields.map((field) => (
          <li
            key={field.id}
            {...getItemProps(field.id)}
            className="rounded-card border border-line bg-surface data-quorvi-reorder-overlay:h-auto!"
          >
            <FormFieldCard
              field={field}
              isNew={field.id === addedId}
              isOpen={field.id === openId}
              toggle={() => setOpenId(field.id === openId ? "" : field.id)}
              handleProps={getHandleProps(field.id)}
              change={(patch) => setDraft((current) => updateCustomerFormField(current, field.id, patch))}
              remove={() => setDraft((current) => removeCustomerFormField(current, field.id))}
            />
          </li>
        ))}
      </ul>
      <QuorviSecondaryButton icon={Plus} onClick={addField}>
        Crear campo
      </QuorviSecondaryButton>
    </SavingFormDialog>
  );
}
